import { useEffect, useRef, useState } from 'react'
import type { ReactNode } from 'react'
import { View } from 'react-native'
import type { GestureResponderEvent } from 'react-native'
import type { CueFeedback } from '@/feed/pager/CueFeedback'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { BookProgress, ReviewForecast, WatchedWords, watchedCells } from './closing/batchOutcomes'
import { BoundaryDock } from './closing/BoundaryDock'
import { ClosingHeadline } from './closing/ClosingHeadline'
import { ClosingPage } from './closing/ClosingPage'
import { CompletionMascotStage } from './closing/CompletionMascotStage'
import { LEARN_BATCH_BOUNDARY_LAYOUT as LAYOUT } from './closing/learnBatchBoundaryLayout'
import { OutcomeCard } from './closing/outcomeParts'
import { useCueOnce } from './closing/useCueOnce'
import { useOverscrollBounce } from './closing/useOverscrollBounce'
import { learnBatchPage } from './learnBatchPage'
import type { LearnBatchPageActionId, LearnBatchPageInput } from './learnBatchPage'

export type LearnBatchBoundaryCardProps = {
  input: LearnBatchPageInput
  headerLeading?: ReactNode
  onAction: (id: LearnBatchPageActionId) => void
  onCueFeedback?: (cue: CueFeedback) => void
  /** Off while the page is only kept ready beside the one that is seen. */
  playEntryCue?: boolean
  /** Off beside the selected page, and while the feed is hidden. */
  onScreen?: boolean
  /** A new one plays the whole entrance again. */
  replayNonce?: number
  /** A new one above 0 plays the bounce. */
  overscrollBounceNonce?: number
}

const sparkSize = nativeVisualTokens.iconSize.expandTrigger
const KINDS = {
  goal_complete: {
    mood: 'celebrate',
    marker: <BrandIcon name="stat.spark" size={sparkSize} className="text-action" aria-hidden />,
    Outcome: BookProgress,
  },
  high_load: {
    mood: 'calm',
    marker: <View className="size-1.5 rounded-full bg-ink-tertiary" />,
    Outcome: ReviewForecast,
  },
  incomplete_skipped: {
    mood: 'curious',
    marker: <View className="size-1.5 rounded-full bg-action" />,
    Outcome: WatchedWords,
  },
} as const

/** The last page of a batch of new words. Nothing comes after it but what its buttons ask for. */
export function LearnBatchBoundaryCard(props: LearnBatchBoundaryCardProps) {
  useTranslation()
  const { input, onCueFeedback, playEntryCue = true, replayNonce = 0 } = props
  const decision = learnBatchPage(input, t)
  const { kind, celebrate, forecastDays } = decision
  const { Outcome } = KINDS[kind]
  const { mood, marker } = KINDS[kind === 'goal_complete' && !celebrate ? 'high_load' : kind]
  const runKey = `${kind}:${replayNonce}`

  const cueKey = [kind, input.todayNewCount, input.batchSkippedCount, replayNonce].join(':')
  useCueOnce(playEntryCue ? cueKey : null, () => onCueFeedback?.(decision.entryFeedback))

  const { offset, showsHint, bounce } = useOverscrollBounce(props.overscrollBounceNonce ?? 0)
  const refuseToGoOn = () => {
    bounce()
    onCueFeedback?.({ sound: 'choice', haptic: 'reject' })
  }
  const swipe = useSwipeUp(refuseToGoOn)
  const isCounting = useCounting(playEntryCue && input.reviewsKnown === false)

  return (
    <ClosingPage
      testID={`learn-boundary-${kind}`}
      {...swipe}
      entranceKey={[runKey, watchedCells(input).watched, forecastDays.length].join(':')}
      confettiKey={celebrate ? runKey : null}
      offset={offset}
      header={props.headerLeading}
      mascot={(size) => (
        <CompletionMascotStage
          mood={mood}
          size={size}
          replayNonce={replayNonce}
          onScreen={props.onScreen}
          onPress={() =>
            onCueFeedback?.(
              celebrate
                ? { sound: 'correct', haptic: 'success' }
                : { sound: 'choice', haptic: 'selection' },
            )
          }
        />
      )}
      headline={
        <ClosingHeadline
          marker={marker}
          eyebrow={decision.eyebrow}
          figure={{
            prefix: decision.heroPrefix,
            value: decision.heroNumber,
            suffix: decision.heroSuffix,
            tone: celebrate ? 'action' : decision.heroTone,
          }}
          figureType={LAYOUT}
          unit={decision.heroUnit}
          subtitle={decision.subtitle}
          replayNonce={replayNonce}
          figureTestID="learn-boundary-headline"
          subtitleTestID="learn-boundary-subtitle"
        />
      }
      card={
        <OutcomeCard testID="learn-boundary-card-1" radius={LAYOUT.cardRadius}>
          <Outcome key={runKey} input={input} forecastDays={forecastDays} />
        </OutcomeCard>
      }
      dock={
        <BoundaryDock
          decision={decision}
          disabled={isCounting}
          showsHint={showsHint}
          onAction={props.onAction}
          onFooterPress={refuseToGoOn}
        />
      }
    />
  )
}

const LONGEST_COUNT_MS = 3000

/**
 * The buttons move when the reviews become known, and a press could hit the wrong one. Without a
 * connection that may never be, so they don't wait for long.
 */
function useCounting(areReviewsAwaited: boolean): boolean {
  const [hasWaited, setWaited] = useState(false)
  useEffect(() => {
    if (!areReviewsAwaited) return
    const timer = setTimeout(() => setWaited(true), LONGEST_COUNT_MS)
    return () => clearTimeout(timer)
  }, [areReviewsAwaited])
  return areReviewsAwaited && !hasWaited
}

const LONGEST_TAP = 28

/** Only watches the touches: the pager and the buttons get them all the same. */
function useSwipeUp(onSwipe: () => void) {
  const startY = useRef<number | null>(null)
  // A browser's touch event has a position only for each of its fingers.
  const pageY = ({ nativeEvent }: GestureResponderEvent) =>
    (nativeEvent.changedTouches[0] ?? nativeEvent).pageY
  return {
    onTouchStart: (event: GestureResponderEvent) => void (startY.current = pageY(event)),
    onTouchEnd(event: GestureResponderEvent) {
      if (startY.current !== null && startY.current - pageY(event) > LONGEST_TAP) onSwipe()
      startY.current = null
    },
  }
}
