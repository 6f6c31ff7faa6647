import { useCallback, useContext, useEffect, useMemo } from 'react'
import { ClipAwaitingCanvas } from '@/feed/pager/ClipAwaitingCanvas'
import { FeedFrame } from '@/feed/pager/FeedFrame'
import { useFeedObservation } from '@/feed/pager/useFeedObservation'
import { translateKnown, useInterfaceLanguage } from '@/i18n/translator'
import {
  useLearningActions,
  useLearningPlayer,
  useLearningPresentation,
  useLearningRecall,
} from '@/learning/app/LearningFlow'
import { useHomeVisible, useNavigationActions } from '@/learning/app/LearningNavigation'
import { useLearningProgress } from '@/learning/app/LearningProgress'
import { useLearningSetup } from '@/learning/app/LearningSetup'
import { feeds } from '@/learning/session/feedObservation'
import { VideoEntryWaitContext } from '@/learning/session/videoWait'
import type { AccountLearning } from '@/learning/study/accountBootstrap'
import { markFirstFrame } from '@/lib/startup/startupMilestones'
import { ServiceErrorScreen } from '@/ui/errors/ServiceErrorScreen'
import { LearningPagerController } from './LearningPagerController'

/** The home page of a signed-in learner. It starts the feed when it comes into view. */
export function LearningFeedController() {
  const { learning, handleSignOut } = useLearningSetup()
  const { state, start, retry, endIfOlderThan } = useLearningPlayer()
  const today = useLearningProgress()?.day
  const { openStudyBooks } = useNavigationActions()
  const visible = useHomeVisible()
  const recalling = useLearningRecall().request !== null
  const wait = useContext(VideoEntryWaitContext)
  const { status } = state
  const showsFeed = visible && !recalling
  const isReady = learning !== null

  useFeedObservation('member', showsFeed)
  useEffect(() => {
    if (isReady && showsFeed && status === 'idle') void start()
  }, [isReady, showsFeed, status, start])
  // A feed without words may have some on another day.
  useEffect(() => {
    if (showsFeed && status === 'error' && today) endIfOlderThan(today)
  }, [showsFeed, status, today, endIfOlderThan])
  useEffect(() => {
    if (recalling) wait?.cancel()
    else if (visible && status === 'error') {
      feeds.member.unavailable('feed_error')
      wait?.finish('unavailable')
    }
  }, [recalling, visible, status, wait])

  if (!learning || (!recalling && (status === 'idle' || status === 'starting'))) {
    return (
      <FeedFrame>
        <ClipAwaitingCanvas active={visible} />
      </FeedFrame>
    )
  }
  if (!recalling && state.status === 'error') {
    return (
      <ServiceErrorScreen
        error={state.error}
        onRetry={() => {
          wait?.start('entry')
          retry()
        }}
        onSignOut={() => void handleSignOut()}
        onChooseBooks={openStudyBooks}
      />
    )
  }
  return <ConnectedPager key={learning.scopeId} learning={learning} />
}

function ConnectedPager({ learning: { scopeId, activeWordbooks } }: { learning: AccountLearning }) {
  const language = useInterfaceLanguage()
  const recall = useLearningRecall()
  const wait = useContext(VideoEntryWaitContext)
  const { openLearningMode } = useLearningActions()
  const { startupSession, setStartupReadySession } = useLearningPresentation()

  const selectedBooks = useMemo(
    () =>
      activeWordbooks.map(({ wordbookId, title }) => ({
        id: wordbookId,
        title: translateKnown(title, language),
      })),
    [activeWordbooks, language],
  )
  const startRecall = useCallback(
    (reviewCap: number | null) => void openLearningMode('recall', { reviewCap }),
    [openLearningMode],
  )
  const markReady = useCallback(() => {
    markFirstFrame()
    setStartupReadySession(startupSession)
  }, [setStartupReadySession, startupSession])

  return (
    <LearningPagerController
      spaceId={scopeId}
      userId={useLearningSetup().session?.user.id ?? null}
      flow={useLearningPlayer()}
      visible={useHomeVisible()}
      dailyProgress={useLearningProgress()}
      selectedBooks={selectedBooks}
      onOpenBooks={useNavigationActions().openStudyBooks}
      recallRequest={recall.request}
      onRecallStart={startRecall}
      onRecallExit={recall.end}
      onRecallCompleted={recall.markCompleted}
      onVisualReady={markReady}
      onVideoStage={wait?.stage}
      onVideoResult={wait?.finish}
    />
  )
}
