/*
 * Draws the row of tabs and a bar that marks the current one. The two follow different sources:
 * `tab` sets the colour, weight and selected state of the labels, while `position` moves the bar
 * along with the pager even before `tab` changes. Each label reports its width after layout, and
 * tabIndicator works out the bar from these widths.
 */
import { useState } from 'react'
import { Pressable, View } from 'react-native'
import Animated, { useAnimatedStyle, type SharedValue } from 'react-native-reanimated'
import { t } from '@/i18n/translator'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { KANA_CHART } from './kanaChart'
import type { KanaChartProps } from './KanaChartProps'
import { tabIndicator } from './tabIndicator'

type KanaTabsProps = Pick<KanaChartProps, 'groups' | 'tab' | 'onTab'> & {
  /**
   * The tabs share the row equally, and the bar assumes each is `pageWidth / count` wide, so the
   * row has to be as wide as a page.
   */
  pageWidth: number
  /** How far the pager is scrolled, in pages. */
  position: SharedValue<number>
}

export function KanaTabs({ groups, tab, onTab, pageWidth, position }: KanaTabsProps) {
  // Keyed by the index of the tab, as tabIndicator expects. Until a label is measured, its bar has
  // the minimum width.
  const [labelWidths, setLabelWidths] = useState<Readonly<Record<number, number>>>({})
  const count = groups.length
  const bar = useAnimatedStyle(() =>
    tabIndicator(position.get(), { count, pageWidth, labelWidths }),
  )
  const backgroundColor = useThemeColor('action')
  // Several labels can report before the next render, so each update builds on the latest record.
  // An unchanged width returns that same record, which spares a render. A label may report again
  // when its weight changes with the selection.
  const measured = (index: number, width: number) =>
    setLabelWidths((now) => (now[index] === width ? now : { ...now, [index]: width }))
  return (
    <View
      role="tablist"
      className="flex-row border-b-[0.5px] border-rule"
      style={{ height: KANA_CHART.tabHeight }}
    >
      {groups.map(({ id, title }, index) => (
        <Pressable
          key={id}
          testID={`kana-tab-${id}`}
          role="tab"
          aria-selected={id === tab}
          onPress={() => onTab(id)}
          className="flex-1 items-center justify-center"
        >
          <Text
            weight={id === tab ? 'semibold' : 'medium'}
            className={cn('text-center', id === tab ? 'text-action' : 'text-ink-secondary')}
            style={KANA_CHART.tab}
            onLayout={({ nativeEvent }) => measured(index, nativeEvent.layout.width)}
          >
            {t(title)}
          </Text>
        </Pressable>
      ))}
      <Animated.View
        testID="kana-tab-indicator"
        style={[
          { position: 'absolute', bottom: 0, height: KANA_CHART.indicator, backgroundColor },
          bar,
        ]}
      />
    </View>
  )
}
