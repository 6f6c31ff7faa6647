import { createContext, useEffect, useMemo, useState, type ReactNode } from 'react'
import { useCourses } from '@/course/content/CourseProvider'
import type { FeedReference } from '@/learning/session/FeedEntry'
import type { LearningFlowState } from '@/learning/session/sessionState'
import { useLearningFlow, type LearningFlow } from '@/learning/session/useLearningFlow'
import type { AccountLearning } from '@/learning/study/accountBootstrap'
import { markStartup } from '@/lib/startup/startupMilestones'
import { useNavigationActions } from './LearningNavigation'
import { DailyProgressProvider } from './LearningProgress'
import { useLearningSetup } from './LearningSetup'
import { useRecallRequest, type RecallState } from './useRecallRequest'
import { useRequiredContext } from './useRequiredContext'

/** The two ways into the home feed resolve to false when the learner chose to stay in a lesson. */
export type LearningActions = Pick<LearningFlow, 'refreshPlan' | 'refreshMastery'> & {
  openLearningMode: (
    mode: 'recall' | 'free',
    options?: { reviewCap?: number | null },
  ) => Promise<boolean>
  openFeed: (reference: FeedReference, beforeLeaving?: () => void) => Promise<boolean>
}

/** How far the first clip of a start is from being seen. */
export type LearningPresentation = {
  /** Names one start of the feed. */
  startupSession: string | null
  awaitingFirstClip: boolean
  activeClip: boolean
  firstClipPending: boolean
  setStartupReadySession: (startupSession: string | null) => void
}

const FlowContext = createContext<LearningFlow | null>(null)
const ActionsContext = createContext<LearningActions | null>(null)
const PresentationContext = createContext<LearningPresentation | null>(null)
const RecallContext = createContext<RecallState | null>(null)

export const useLearningPlayer = () => useRequiredContext(FlowContext)
export const useLearningActions = () => useRequiredContext(ActionsContext)
export const useLearningPresentation = () => useRequiredContext(PresentationContext)
export const useLearningRecall = () => useRequiredContext(RecallContext)

type FlowProviderProps = {
  /** Brings the main pages to the front, also when another route was opened in their place. */
  showShell: () => void
  children?: ReactNode
}

/** The home feed, and the ways into it. Made anew for each learner and learning space. */
export function FlowProvider({ showShell, children }: FlowProviderProps) {
  const { session, learning } = useLearningSetup()
  const { activeLessonId, requestExit } = useCourses()
  const { setActiveTab } = useNavigationActions()
  const userId = session?.user.id ?? null
  const spaceId = learning?.scopeId ?? null
  const flow = useLearningFlow(spaceId, userId, {
    enabled: !activeLessonId,
    contentKey: learning ? contentKeyOf(learning) : undefined,
  })
  const { recall, beginRecall } = useRecallRequest(spaceId)
  const presentation = usePresentation(flow.state, `${userId}:${spaceId}`)

  const { start, openFeed, refreshPlan, refreshMastery } = flow
  const endRecall = recall.end
  const actions = useMemo<LearningActions>(
    () => ({
      refreshPlan,
      refreshMastery,
      async openLearningMode(mode, { reviewCap = null } = {}) {
        if (!(await requestExit())) return false
        showShell()
        if (mode === 'recall') beginRecall(reviewCap)
        else endRecall()
        setActiveTab('home')
        if (mode === 'free') await start()
        return true
      },
      async openFeed(reference, beforeLeaving) {
        if (!(await requestExit())) return false
        endRecall()
        beforeLeaving?.()
        showShell()
        setActiveTab('home')
        await openFeed(reference)
        return true
      },
    }),
    [
      refreshPlan,
      refreshMastery,
      requestExit,
      showShell,
      beginRecall,
      endRecall,
      setActiveTab,
      start,
      openFeed,
    ],
  )

  const isActive = flow.state.status === 'active'
  useEffect(() => {
    if (isActive) markStartup('flow_active')
  }, [isActive])

  return (
    <ActionsContext value={actions}>
      <PresentationContext value={presentation}>
        <DailyProgressProvider>
          <RecallContext value={recall}>
            <FlowContext value={flow}>{children}</FlowContext>
          </RecallContext>
        </DailyProgressProvider>
      </PresentationContext>
    </ActionsContext>
  )
}

/** The order of the wordbooks makes no other feed. */
const contentKeyOf = ({ targetLanguage, supportLanguage, activeWordbooks }: AccountLearning) =>
  JSON.stringify([
    targetLanguage,
    supportLanguage,
    activeWordbooks.map(({ wordbookId }) => wordbookId).sort(),
  ])

function usePresentation(state: LearningFlowState, scope: string): LearningPresentation {
  const [readySession, setStartupReadySession] = useState<string | null>(null)
  const active = state.status === 'active' ? state : undefined
  const startupSession = active ? `${scope}:${active.sessionId}` : null
  const awaitingFirstClip = state.status === 'idle' || state.status === 'starting'
  const activeClip = active?.activeClip ?? false
  const saysWhyNot =
    active?.mediaError ?? active?.reviewError ?? active?.feedEmpty ?? active?.transitionError
  const firstClipPending = active !== undefined && startupSession !== readySession && !saysWhyNot
  return useMemo(
    () => ({
      startupSession,
      awaitingFirstClip,
      activeClip,
      firstClipPending,
      setStartupReadySession,
    }),
    [startupSession, awaitingFirstClip, activeClip, firstClipPending],
  )
}
