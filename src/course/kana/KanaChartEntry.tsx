/*
 * Draws a pressable pill with a title and the kana icon, and reports the press to its caller.
 */
import { Pressable, View } from 'react-native'
import { BrandIcon } from '@/ui/BrandIcon'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { KANA_CHART } from './kanaChart'

/** The pill on the path that opens the chart. */
export function KanaChartEntry({ title, onPress }: { title: string; onPress: () => void }) {
  // The hit slop widens the touch area by 6 on each side without moving the neighbours. While
  // pressed, the pill shifts by a transform, which leaves the layout around it alone. The icon is
  // hidden from screen readers because the title is the label.
  return (
    <Pressable
      testID="kana-chart-entry"
      role="button"
      aria-label={title}
      onPress={onPress}
      hitSlop={6}
      className="min-h-8 flex-row items-center gap-1 rounded-full border-[0.5px] border-card-rim bg-canvas pr-2 pl-3 shadow-card active:bg-fill"
      style={({ pressed }) => ({
        transform: [{ translateY: pressed ? KANA_CHART.entry.pressedOffset : 0 }],
      })}
    >
      <Text typography="caption" weight="semibold">
        {title}
      </Text>
      <View aria-hidden className="size-5.5 items-center justify-center">
        <BrandIcon
          name="course.kana"
          size={nativeVisualTokens.settingsCell.iconSize}
          className="text-ink-secondary"
        />
      </View>
    </Pressable>
  )
}
