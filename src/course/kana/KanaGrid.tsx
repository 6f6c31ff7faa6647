/*
 * Draws one group of the kana table as a scrolling page of rows, where each cell fades in on
 * mount, shows its kana and romaji, and is tinted by how often it was tapped. The page is memoized
 * and gets its tap counts from outside, so it is drawn again only when a prop changes identity.
 * Each cell runs its own fade from a shared value, with a delay that follows its place in reading
 * order.
 */
import { memo, useEffect } from 'react'
import { Pressable, ScrollView, View } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import type { KanaChartCell, KanaChartGroup } from '@/course/syllabary/kanaChartGroups'
import { Text } from '@/ui/Text'
import { KANA_CHART, kanaClickTint } from './kanaChart'

type KanaGridProps = {
  group: KanaChartGroup
  /** Keyboard and screen reader pass over the other pages. */
  selected: boolean
  width: number
  showKatakana: boolean
  /**
   * Keyed by hiragana, also while katakana is shown. A kana without an entry counts as 0.
   */
  clicks: Readonly<Record<string, number>>
  reducedMotion: boolean
  onCell: (cell: KanaChartCell) => void
}

const { side, cellMargin, enterMs, enterDelayMs, enterStepMs, motion } = KANA_CHART
/**
 * Cells and empty slots share this style. An empty slot must take the same width, or the cells
 * after it would slide out of their column.
 */
const COLUMN = { flex: 1, margin: cellMargin }
const FADE_IN = { duration: enterMs, easing: Easing.bezier(...motion.enterCurve) }

/** One page of the chart. A tap draws none of its cells again. */
export const KanaGrid = memo(function KanaGrid(props: KanaGridProps) {
  const { id, rows } = props.group
  // Empty slots are left out of the numbering, so they make no pause in the fade: a row of や, an
  // empty slot and ゆ counts 0 and 1. The cells keep their identity here, which the indexOf below
  // relies on.
  const inReadingOrder = rows.flat().filter(({ hiragana }) => hiragana !== '')
  return (
    <ScrollView
      testID={`kana-grid-${id}`}
      aria-hidden={!props.selected}
      tabIndex={props.selected ? undefined : -1}
      style={{ width: props.width }}
      contentContainerStyle={{
        paddingHorizontal: side,
        paddingBottom: KANA_CHART.bottomSpace[id],
        gap: KANA_CHART.rowGap[id],
      }}
    >
      {rows.map((row, index) => (
        <View key={index} testID={`kana-row-${id}-${index}`} className="flex-row">
          {row.map((cell, column) =>
            cell.hiragana === '' ? (
              <View key={column} testID="kana-empty-slot" style={COLUMN} />
            ) : (
              <Cell key={column} {...props} cell={cell} number={inReadingOrder.indexOf(cell)} />
            ),
          )}
        </View>
      ))}
    </ScrollView>
  )
})

/**
 * The cell gets all the props of its page, so selected also decides whether the keyboard can reach
 * it: cells of the other pages take a tab index of -1.
 */
function Cell(props: KanaGridProps & { cell: KanaChartCell; number: number }) {
  const { cell, number, reducedMotion } = props
  const { hiragana, katakana, romaji } = cell
  // Starts invisible on every mount; the effect below is what makes the cell appear.
  const opacity = useSharedValue(0)
  useEffect(() => {
    // The cell numbered 4 waits enterDelayMs plus four steps. With reduced motion the delay isn't
    // used and the cell is there at once.
    const delay = enterDelayMs + number * enterStepMs
    opacity.set(reducedMotion ? 1 : withDelay(delay, withTiming(1, FADE_IN)))
  }, [opacity, number, reducedMotion])
  const entering = useAnimatedStyle(() => ({ opacity: opacity.get() }))

  return (
    <Animated.View style={[COLUMN, entering]}>
      <Pressable
        testID={`kana-cell-${hiragana}`}
        role="button"
        aria-label={`${hiragana} ${katakana} ${romaji}`}
        tabIndex={props.selected ? 0 : -1}
        onPress={() => props.onCell(cell)}
        className="items-center overflow-hidden border-[0.5px] border-card-rim bg-canvas active:bg-fill"
        style={{ borderRadius: KANA_CHART.cellRadius, paddingVertical: KANA_CHART.cellVertical }}
      >
        <View
          testID={`kana-tint-${hiragana}`}
          className="pointer-events-none absolute inset-0 bg-action-soft"
          style={{ opacity: kanaClickTint(props.clicks[hiragana] ?? 0) }}
        />
        <Text language="ja" weight="bold" style={KANA_CHART.glyph}>
          {hiragana}
        </Text>
        {props.showKatakana && (
          <Text language="ja" className="text-ink-secondary" style={KANA_CHART.katakana}>
            {katakana}
          </Text>
        )}
        <Text className="text-ink-secondary" style={KANA_CHART.romaji}>
          {romaji}
        </Text>
      </Pressable>
    </Animated.View>
  )
}
