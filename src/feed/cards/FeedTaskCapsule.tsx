import { Portal } from 'heroui-native/portal'
import { useId } from 'react'
import { View } from 'react-native'
import { useStableActions } from '@/ui/useStableActions'
import { CapsuleHeader } from './capsule/CapsuleHeader'
import { MasteryPulseChip } from './capsule/MasteryPulseChip'
import { PlanSheet } from './capsule/PlanSheet'
import { taskProgress } from './capsule/taskProgress'
import { usePlanSheetState } from './capsule/usePlanSheetState'

export type FeedMode = 'learn' | 'review'

/** One step of the day's count. It comes together with the new count. */
export type FeedTransition = {
  /** Rises from one step to the next. */
  seq: number
  from: number
  to: number
  kind: 'goal' | 'advance'
  mastered?: boolean
}

export type FeedLessonContext = {
  courseTitle: string
  stageTitle: string
  unitTitle: string
  /** Counted from 1 within the unit. */
  lessonNumber: number
  shortTag: string
  lessonTitle: string
  totalWords: number
}

export type FeedTaskCapsuleProps = {
  /** Names the scope, before the count. */
  label?: string
  activeMode: FeedMode
  scopeSummary?: string
  /** Only inside a lesson. */
  lessonContext?: FeedLessonContext | null
  /** Null while it isn't known, as for the two counts below. */
  current?: number | null
  total?: number
  learnDone?: number | null
  dailyGoal?: number
  /** In the chosen books. There can be fewer than the goal asks for. */
  newWordsLeft?: number
  reviewDone?: number
  /** With the words that were reviewed already. */
  reviewDueTotal?: number | null
  /** Null is no limit. */
  reviewCap?: number | null
  masteredSessionCount?: number
  transition?: FeedTransition | null
  /** Off, a transition counts as seen without being played. */
  animate?: boolean
  /** Off hides the sheet, and on brings it back. */
  visible?: boolean
  /** A new one closes the sheet. */
  resetKey?: number
  /** Raising it opens the sheet. */
  forceOpenNonce?: number
  onSelectMode?: (mode: FeedMode) => void
  onChangeDailyGoal?: (goal: number) => void
  onChangeReviewCap?: (cap: number | null) => void
  onOpenBooks?: () => void
  onOpenPath?: () => void
  onExitLesson?: () => void
  onOverlayVisibilityChange?: (open: boolean) => void
}

/** What is left to do today, above every page of the feed. A tap opens the day's plan. */
export function FeedTaskCapsule(props: FeedTaskCapsuleProps) {
  const { label, transition = null, animate = true } = props
  const name = useId()
  const { isOpen, setOpen } = usePlanSheetState(props)
  const progress = taskProgress(props)
  const { toggle } = useStableActions({ toggle: () => setOpen(!isOpen) })
  return (
    <View className="pointer-events-box-none max-w-full items-center">
      <CapsuleHeader
        label={label}
        {...progress}
        transition={transition}
        animate={animate}
        isOpen={isOpen}
        onPress={toggle}
      />
      <MasteryPulseChip seq={transition?.mastered ? transition.seq : 0} />
      {isOpen && (
        <Portal name={`feed-plan-sheet-${name}`}>
          <PlanSheet task={props} progress={progress} onClose={() => setOpen(false)} />
        </Portal>
      )}
    </View>
  )
}
