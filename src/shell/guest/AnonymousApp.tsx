import { useIsFocused } from 'expo-router'
import { useCallback, useState } from 'react'
import { SignInWindow } from '@/account/SignInWindow'
import { GuestFeedController } from '@/feed/guest/GuestFeedController'
import type { LearningTab } from '@/learning/app/LearningNavigation'
import { useVideoWait, VideoEntryWaitContext } from '@/learning/session/videoWait'
import { LearningShell } from '@/shell/tabs/LearningShell'
import { useGuestPages } from './useGuestPages'
import { useSignInSheet } from './useSignInSheet'

export type AnonymousAppProps = {
  supportLanguage: string
  /** Opens the sign-in sheet at once. */
  initialAuthentication?: boolean
}

/** The application for somebody without an account: the same five pages, and a sheet to sign in. */
export function AnonymousApp({
  supportLanguage,
  initialAuthentication = false,
}: AnonymousAppProps) {
  const [activeTab, setActiveTab] = useState<LearningTab>('home')
  const [firstVisualReady, setFirstVisualReady] = useState(false)
  const reportFirstVisual = useCallback(() => setFirstVisualReady(true), [])
  const { isSheetOpen, requireAccount, closeSheet } = useSignInSheet(initialAuthentication)
  const isShown = useIsFocused() && !isSheetOpen
  const isFeedVisible = activeTab === 'home' && isShown
  const entryWait = useVideoWait(isFeedVisible, 'guest')
  const changeTab = (tab: LearningTab) => {
    // The wait begins at the press, not when the page has been drawn.
    if (tab === 'home' && activeTab !== 'home' && !isSheetOpen) entryWait.start('entry')
    setActiveTab(tab)
  }
  const otherContent = useGuestPages({
    activeTab,
    isShown,
    supportLanguage,
    onTabChange: changeTab,
    requireAccount,
  })
  return (
    <>
      <LearningShell
        activeTab={activeTab}
        onTabChange={changeTab}
        focused={isShown}
        starting={activeTab === 'home' && !firstVisualReady}
        showNavigation
        navigationDisabled={false}
        learningContent={
          <VideoEntryWaitContext value={entryWait}>
            <GuestFeedController
              supportLanguage={supportLanguage}
              visible={isFeedVisible}
              onSignIn={requireAccount}
              onVisualReady={reportFirstVisual}
            />
          </VideoEntryWaitContext>
        }
        otherContent={otherContent}
      />
      <SignInWindow visible={isSheetOpen} onAuthenticated={closeSheet} onClose={closeSheet} />
    </>
  )
}
