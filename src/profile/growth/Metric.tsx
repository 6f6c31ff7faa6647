/*
 * Draws a large number with its unit and, when something was gained, a plus figure, all on one
 * baseline that wraps if the space runs out. The size picks an entry of a constant table, which
 * sets the number's font and the text styles of the two smaller parts.
 */
import { View } from 'react-native'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const sizes = nativeVisualTokens.growthDashboard

/**
 * The keys are the sizes a caller may ask for, so a new entry widens the props by itself. Without
 * "as const", names such as 'footnote' would be plain strings to the typography prop.
 */
const LOOKS = {
  hero: {
    number: {
      fontSize: sizes.heroMetricSize,
      lineHeight: sizes.heroMetricLineHeight,
      letterSpacing: sizes.heroMetricTracking,
    },
    unit: 'footnote',
    gain: 'detail',
  },
  tile: {
    number: {
      fontSize: sizes.tileMetricSize,
      lineHeight: sizes.tileMetricLineHeight,
      letterSpacing: sizes.tileMetricTracking,
    },
    unit: 'caption',
    gain: 'caption',
  },
} as const

type MetricProps = {
  size: keyof typeof LOOKS
  value: string | number
  unit: string
  /** What the last thirty days have added. */
  gain?: number
}

/** The large number of a card. */
export const Metric = ({ size, value, unit, gain = 0 }: MetricProps) => (
  <View className="flex-row flex-wrap items-baseline gap-x-1.5">
    <Text typography="display" weight="bold" className="tabular-nums" style={LOOKS[size].number}>
      {value}
    </Text>
    <Text typography={LOOKS[size].unit} className="text-ink-tertiary">
      {unit}
    </Text>
    {gain > 0 && (
      <Text
        typography={LOOKS[size].gain}
        weight="semibold"
        className="text-known-text tabular-nums"
      >
        +{gain}
      </Text>
    )}
  </View>
)
