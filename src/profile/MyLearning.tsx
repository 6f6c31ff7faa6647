import { useState, type ReactNode } from 'react'
import { ScrollView, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { LearningGrowthSnapshot } from '@/learning/growth/LearningGrowthSnapshot'
import type { StreakProjection } from '@/learning/progress/projectStreak'
import type { StudyTimeSummary } from '@/learning/progress/studyTime'
import { ProductAnalyticsPreference } from '@/settings/AnalyticsConsentRow'
import { InlineNotice } from '@/ui/notices/notices'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { SettingsRow } from '@/ui/settings-kit/SettingsRow'
import { LearningGrowthDashboard } from './growth/LearningGrowthDashboard'
import { GuestPanel } from '@/ui/GuestPanel'
import { ProfileFigures } from './ProfileFigures'
import { ProfileHeader } from './ProfileHeader'
import { ProfileTabs, type ProfileTab } from './ProfileTabs'
import type { ProfileClipItem } from './saved/profileClipsQuery'
import { SavedGrid } from './saved/SavedGrid'
import { ProfileWeek } from './time/ProfileWeek'

export type MyLearningProps = {
  active?: boolean
  /** What the learner is called; empty when nobody knows. */
  name: string
  avatarUrl?: string | null
  studyTime: StudyTimeSummary | null
  growth?: LearningGrowthSnapshot | null
  /** The study time or the growth couldn't be read. Refreshing tries both again. */
  studyTimeError?: boolean
  onRefreshStudyTime?: () => void
  mastered: number | null
  masteredToday?: number | null
  streakCount: number | null
  streak: StreakProjection | null
  saved: readonly ProfileClipItem[]
  savedLoading?: boolean
  savedError?: boolean
  /** Changes whenever the saved clips have been loaded again. */
  savedRevision?: number
  onRefreshSaved?: () => void
  onSettings: () => void
  onStreak: () => void
  onOpenClip: (clipId: string) => void
  onStartLearning?: () => void
  /** Its presence says that a guest is looking. */
  onSignIn?: () => void
  /** For a guest, to whom the settings are closed. */
  onReminders?: () => void
}

/** The account tab: who the learner is, how far they have come, and the clips they saved. */
export function MyLearning(props: MyLearningProps) {
  useTranslation()
  const { active = true, onRefreshSaved, onSignIn } = props
  const guest = onSignIn !== undefined
  const [tab, setTab] = useState<ProfileTab>('week')
  const [savedVisited, setSavedVisited] = useState(false)
  const [viewportHeight, setViewportHeight] = useState(0)

  const changeTab = (next: ProfileTab) => {
    if (next === tab) return
    setTab(next)
    if (next !== 'saved') return
    setSavedVisited(true)
    if (!guest) onRefreshSaved?.()
  }
  return (
    <SafeAreaView edges={['left', 'right']} className="flex-1 overflow-hidden bg-sheet">
      <ScrollView
        alwaysBounceVertical
        showsVerticalScrollIndicator={false}
        contentInsetAdjustmentBehavior="never"
        contentContainerClassName="pb-section"
        onLayout={({ nativeEvent }) => setViewportHeight(nativeEvent.layout.height)}
      >
        <ProfileHeader {...props} active={active} viewportHeight={viewportHeight} />
        {guest && <ProductAnalyticsPreference />}
        {props.onReminders && <SettingsRow label={t('学习提醒')} onPress={props.onReminders} />}
        <ProfileFigures {...props} />
        <ProfileTabs tab={tab} onTab={changeTab} />
        <Panel shown={tab === 'week'}>
          {guest ? <GuestPanel onSignIn={onSignIn} /> : <Growth {...props} />}
        </Panel>
        {savedVisited && (
          <Panel shown={tab === 'saved'}>
            <SavedGrid
              active={active && tab === 'saved'}
              items={props.saved}
              loading={props.savedLoading ?? false}
              error={props.savedError ?? false}
              revision={props.savedRevision ?? 0}
              empty={t('还没有收藏 Clip。')}
              guest={guest}
              onRetry={onRefreshSaved}
              onOpen={props.onOpenClip}
              onSignIn={onSignIn}
            />
          </Panel>
        )}
      </ScrollView>
    </SafeAreaView>
  )
}

/** Hidden and not removed, so that a chosen day and loaded posters are still there on return. */
const Panel = ({ shown, children }: { shown: boolean; children: ReactNode }) => (
  <View role="tabpanel" aria-hidden={!shown} style={{ display: shown ? 'flex' : 'none' }}>
    {children}
  </View>
)

function Growth(props: MyLearningProps) {
  const { studyTime, studyTimeError, onRefreshStudyTime: retry, growth, streak } = props
  const chart = studyTime && (
    <ProfileWeek studyTime={studyTime} streak={streak} embedded={!!growth} />
  )
  return (
    <View className="gap-stack px-page pt-page">
      {studyTimeError && (
        <InlineNotice action={retry && { label: t('重试'), onPress: retry }}>
          {t('无法同步学习副本。')}
        </InlineNotice>
      )}
      {chart && growth ? (
        <LearningGrowthDashboard
          growth={growth}
          weeklyChart={chart}
          onStartLearning={props.onStartLearning}
        />
      ) : (
        chart
      )}
    </View>
  )
}
