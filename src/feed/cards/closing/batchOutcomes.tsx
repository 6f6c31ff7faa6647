import { useEffect, useLayoutEffect, useState } from 'react'
import { Animated, View } from 'react-native'
import { t, translateKnown } from '@/i18n/translator'
import { cn } from '@/ui/classNames'
import { Hairline } from '@/ui/Hairline'
import { Text } from '@/ui/Text'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { play, springTo, timeTo, useAnimatedNumber } from '../motion'
import type { LearnBatchPageInput } from '../learnBatchPage'
import type { ForecastDay } from '../resolveLearnBatchBoundary'
import { LEARN_BATCH_BOUNDARY_LAYOUT as LAYOUT } from './learnBatchBoundaryLayout'
import { LadderBar, OutcomeRow } from './outcomeParts'
import { schedule } from './schedule'

type OutcomeProps = { input: LearnBatchPageInput; forecastDays: readonly ForecastDay[] }

export function BookProgress({ input }: OutcomeProps) {
  const { book, batchEnrolledCount: enrolled, dueReviewCount: due, reviewsKnown = true } = input
  const { masteredCount: mastered, solidCount: solid, consolidatingCount: consolidating } = book
  const older = mastered + solid + consolidating
  // They have moved up already, and were new in this batch all the same.
  const reviewedSince = Math.max(0, enrolled - book.initialAfter)
  return (
    <>
      <OutcomeRow
        isTitle
        label={book.bookTitle}
        value={t('已学 {{before}} → {{after}} / {{total}}', {
          before: Math.max(0, older - reviewedSince) + book.initialBefore,
          after: older + book.initialAfter,
          total: (book.isTotalKnown ?? true) ? book.totalWords : '—',
        })}
      />
      <LadderBar
        counts={{ mastered, solid, consolidating, fresh: book.initialAfter }}
        totalWords={book.totalWords}
        newlyFresh={enrolled - reviewedSince}
      />
      <Hairline />
      <OutcomeRow
        label={
          enrolled > 0 && enrolled <= due
            ? t('当前待复习 · 含刚学的 {{count}} 词', { count: enrolled })
            : t('当前待复习')
        }
        value={reviewsKnown ? t('{{count}} 词', { count: due }) : '—'}
      />
    </>
  )
}

export function ReviewForecast({ input, forecastDays }: OutcomeProps) {
  const { todayNewCount: done, dailyNewGoal: goal } = input
  const maxVal = Math.max(1, ...forecastDays.map((day) => day.count))
  const visible = useWave(forecastDays.length, LAYOUT.card1DelayMs, LAYOUT.rowStaggerStepMs)
  return (
    <>
      <OutcomeRow
        isTitle
        label={t('近 3 天复习节奏预估')}
        value={t('待复习 {{count}} 词', { count: input.dueReviewCount })}
      />
      <View className="flex-row items-end">
        {forecastDays.map((day, index) => (
          <AnimatedForecastColumn key={index} day={day} maxVal={maxVal} visible={index < visible} />
        ))}
      </View>
      <Hairline />
      <OutcomeRow
        label={t('今日新学进度')}
        tone="ink"
        value={
          done > goal
            ? t('{{done}} / {{goal}} 词（超目标 +{{extra}}）', { done, goal, extra: done - goal })
            : t('{{done}} / {{total}} 词', { done, total: goal })
        }
      />
    </>
  )
}

export function WatchedWords({ input }: OutcomeProps) {
  const { cells, watched } = watchedCells(input)
  const filled = useWave(watched, LAYOUT.cellWaveStartMs, LAYOUT.cellWaveStepMs)
  return (
    <>
      <OutcomeRow
        isTitle
        label={t('本组新词观看进度')}
        value={t('剩 {{count}} 词未看完', { count: input.batchSkippedCount })}
      />
      <View testID="learn-boundary-cells" className="flex-row gap-1">
        {Array.from({ length: cells }, (_, index) => (
          <View
            key={index}
            className={cn('flex-1 rounded-full', index < filled ? 'bg-action' : 'bg-fill')}
            style={{ height: LAYOUT.microCellHeight }}
          />
        ))}
      </View>
      <Hairline />
      <OutcomeRow
        label={t('已计入今日新学')}
        tone="ink"
        value={t('{{done}} / {{total}} 词', {
          done: input.learnedToday ?? input.batchEnrolledCount,
          total: input.batchSize,
        })}
      />
    </>
  )
}

const MOST_CELLS = 10

/** One cell a word, or for a larger batch its tenths. */
export function watchedCells({ batchSize, batchCompletedCount }: LearnBatchPageInput) {
  const size = Math.max(1, batchSize)
  const cells = Math.min(MOST_CELLS, size)
  return { cells, watched: Math.min(cells, Math.round((batchCompletedCount / size) * cells)) }
}

/** Counts from 0 up to the target, one step at a time. */
function useWave(target: number, startMs: number, stepMs: number): number {
  const [count, setCount] = useState(0)
  useEffect(() => {
    const steps = Array.from({ length: target }, (_, index) => index + 1)
    return schedule(steps.map((step) => [startMs + stepMs * step, () => setCount(step)]))
  }, [target, startMs, stepMs])
  return count
}

const SHORTEST_BAR = 8
const SQUEEZED = 0.15

function AnimatedForecastColumn(props: { day: ForecastDay; maxVal: number; visible: boolean }) {
  const { day, maxVal, visible } = props
  const reduced = useReducedMotion({ assumed: false })
  const opacity = useAnimatedNumber(0)
  const scaleY = useAnimatedNumber(SQUEEZED)
  useLayoutEffect(() => {
    if (visible && !reduced) {
      return play(
        timeTo(opacity, 1, { duration: LAYOUT.rowFadeMs }),
        springTo(scaleY, 1, LAYOUT.settleSpring),
      )
    }
    opacity.setValue(visible ? 1 : 0)
    scaleY.setValue(visible ? 1 : SQUEEZED)
  }, [visible, reduced, opacity, scaleY])

  const height = Math.round((day.count / maxVal) * LAYOUT.forecastMaxBarHeight)
  return (
    <Animated.View style={{ flex: 1, alignItems: 'center', gap: 4, opacity }}>
      <Text typography="footnote" weight="bold" className={cn(day.highlight && 'text-action-text')}>
        {day.count}
      </Text>
      <View className="justify-end" style={{ height: LAYOUT.forecastMaxBarHeight }}>
        <Animated.View style={{ transformOrigin: 'bottom', transform: [{ scaleY }] }}>
          <View
            className={cn(
              'w-10 rounded-tag',
              day.highlight ? 'bg-action' : 'bg-memory-consolidating',
            )}
            style={{ height: Math.max(SHORTEST_BAR, height) }}
          />
        </Animated.View>
      </View>
      <Text typography="caption" className="text-ink-tertiary">
        {translateKnown(day.label)}
      </Text>
    </Animated.View>
  )
}
