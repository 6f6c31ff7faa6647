/*
 * Shows the headline of a closing page: an eyebrow, a large figure that counts up from 0, its unit
 * and a subtitle. The text is centred unless the screen is compact, where it is aligned to the
 * start. Only the counting has state, and it lives in a child of its own, so the frames of the
 * count don't render the rest again.
 */
import { useEffect, useState } from 'react'
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { useFeedScreenTier } from '@/feed/controls/screenTier'
import { easeOutCubic } from '@/lib/interpolation'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { LEARN_BATCH_BOUNDARY_LAYOUT as LAYOUT } from './learnBatchBoundaryLayout'

type ClosingHeadlineProps = {
  /** Stands before the eyebrow. */
  marker: ReactNode
  eyebrow: string
  /**
   * Just the value counts up; prefix and suffix stand still around it.
   */
  figure: { prefix: string; value: number; suffix?: string; tone: keyof typeof TONES }
  /**
   * The caller picks the size of the figure. The three belong together, as a larger size needs its
   * own line height and tracking.
   */
  figureType: { heroMetricSize: number; heroMetricLineHeight: number; heroMetricTracking: number }
  unit: string
  subtitle: string
  /**
   * Part of the key of the counter, as is the value. A change of either mounts a new one, which
   * starts again from 0.
   */
  replayNonce: number
  figureTestID: string
  subtitleTestID?: string
}

const TONES = { action: 'text-action', known: 'text-known', ink: 'text-ink' }

export function ClosingHeadline(props: ClosingHeadlineProps) {
  const { figure, figureType } = props
  const beside = useFeedScreenTier() === 'compact' // the fox stands to its left
  return (
    <View className={cn('gap-1', !beside && 'items-center')}>
      <View className="flex-row items-center gap-1.5">
        {props.marker}
        <Text
          role="heading"
          typography="caption"
          weight="semibold"
          className="shrink text-ink-secondary"
        >
          {props.eyebrow}
        </Text>
      </View>
      <View
        className={cn('flex-row flex-wrap items-baseline gap-x-2', !beside && 'justify-center')}
      >
        <Text
          testID={props.figureTestID}
          typography="display"
          weight="bold"
          className={cn('tabular-nums', TONES[figure.tone])}
          style={{
            fontSize: figureType.heroMetricSize,
            lineHeight: figureType.heroMetricLineHeight,
            letterSpacing: figureType.heroMetricTracking,
          }}
        >
          {figure.prefix}
          <CountUp key={`${figure.value}:${props.replayNonce}`} target={figure.value} />
          {figure.suffix}
        </Text>
        <Text typography="subheading" weight="bold">
          {props.unit}
        </Text>
      </View>
      <Text
        testID={props.subtitleTestID}
        typography="footnote"
        className={cn('text-ink-tertiary web:break-keep', !beside && 'text-center')}
      >
        {props.subtitle}
      </Text>
    </View>
  )
}

/**
 * Returns a bare number, so it can stand inside the Text of the figure and take on its type.
 */
function CountUp({ target }: { target: number }) {
  const [shown, setShown] = useState(0)
  useEffect(() => {
    let request: number | undefined
    let start: number | undefined
    const count = (now: number) => {
      // The clock starts with the first frame and not with the timer, so the wait before it isn't
      // counted and progress begins at 0.
      start ??= now
      const progress = (now - start) / LAYOUT.countUpDurationMs
      // Rounded, as the figure is a whole number: with a target of 10, an eased value of 0.875
      // gives 8.75 and shows 9.
      setShown(Math.round(target * easeOutCubic(progress)))
      if (progress < 1) request = requestAnimationFrame(count)
    }
    const timer = setTimeout(() => (request = requestAnimationFrame(count)), LAYOUT.headlineDelayMs)
    // The page may go away during the delay or during the count. Before the timer fires there is
    // no request yet; after it, request holds the latest frame, and cancelling that one ends the
    // chain.
    return () => {
      clearTimeout(timer)
      if (request !== undefined) cancelAnimationFrame(request)
    }
  }, [target])
  return shown
}
