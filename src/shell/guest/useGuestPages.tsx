import { useRouter } from 'expo-router'
import { useState } from 'react'
import { YoutubeImmersionController } from '@/immersion/YoutubeImmersionController'
import type { LearningTab } from '@/learning/app/LearningNavigation'
import { loadNotificationsModule } from '@/platform/notifications'
import type { WordStatus } from '@/vocabulary/home/LearningCenterHomeProps'
import { LearningCenterHome, LearningPathController, MyLearning } from '@/shell/lazy/lazyScreens'
import type { LearningShellProps } from '@/shell/tabs/LearningShell'

type GuestPagesOptions = {
  activeTab: LearningTab
  /** The guest sees the pages, and nothing over them. */
  isShown: boolean
  supportLanguage: string
  onTabChange: (tab: LearningTab) => void
  requireAccount: () => void
}

const NO_WORDS = { todo: 0, learning: 0, known: 0 }

/** The pages beside the home page. Whatever needs an account asks for one. */
export function useGuestPages(options: GuestPagesOptions): LearningShellProps['otherContent'] {
  const { activeTab, isShown, supportLanguage, onTabChange, requireAccount } = options
  const router = useRouter()
  const [wordStatus, setWordStatus] = useState<WordStatus>('todo')
  return {
    path: (
      <LearningPathController
        active={activeTab === 'path' && isShown}
        onEnter={() => onTabChange('home')}
        onRequireAccount={requireAccount}
      />
    ),
    center: (
      <LearningCenterHome
        guest
        active={activeTab === 'center' && isShown}
        tab={wordStatus}
        onTab={setWordStatus}
        words={[]}
        counts={NO_WORDS}
        books={[]}
        onRetry={requireAccount}
        onManage={requireAccount}
        onRequireAccount={requireAccount}
        onWord={requireAccount}
        onPlay={requireAccount}
      />
    ),
    immersion: (slots) => (
      <YoutubeImmersionController
        {...slots}
        guest
        active={activeTab === 'immersion' && isShown}
        supportLanguage={supportLanguage}
        onRequireAccount={requireAccount}
      />
    ),
    account: (
      <MyLearning
        active={activeTab === 'account'}
        name=""
        studyTime={null}
        mastered={null}
        streakCount={null}
        streak={null}
        saved={[]}
        onStreak={requireAccount}
        onOpenClip={requireAccount}
        onSettings={requireAccount}
        onSignIn={requireAccount}
        onReminders={loadNotificationsModule() && (() => router.push('/preferences/reminders'))}
      />
    ),
  }
}
