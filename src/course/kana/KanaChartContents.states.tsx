/*
 * Sets up sample states of the kana chart and of the stroke drawing for the component gallery. Two
 * helpers turn a small change or a character into a function that renders the component, with all
 * callbacks doing nothing, so a state shows its props and doesn't react to taps.
 */
import { View } from 'react-native'
import { kanaChartGroups } from '@/course/syllabary/kanaChartGroups'
import { kanaStrokeImage } from '@/course/syllabary/kanaStrokeImage'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { KanaChartContents } from './KanaChartContents'
import type { KanaChartProps } from './KanaChartProps'
import { DEFAULT_KANA_PREFERENCES } from './kanaPreferences'
import { WordStroke } from './WordStroke'

const nothing = () => {}

/**
 * The change is spread last and so wins over the defaults. The fixed height is needed because the
 * chart fills its parent and would have no bounds to scroll in.
 */
const chart = (change: Partial<KanaChartProps>) => () => (
  <View className="-mx-page h-[520px]">
    <KanaChartContents
      groups={kanaChartGroups}
      tab="clear"
      preferences={DEFAULT_KANA_PREFERENCES}
      ready
      loading={false}
      errorKind="audio"
      detail={null}
      onRetry={nothing}
      onTab={nothing}
      onKatakana={nothing}
      onCell={nothing}
      onReplayAudio={nothing}
      onSwitchStroke={nothing}
      onReplayStroke={nothing}
      onCloseDetail={nothing}
      onClose={nothing}
      {...change}
    />
  </View>
)

/**
 * The cell is the first of the first group whatever the character is, so only the character and
 * its image differ between these states.
 */
const strokes = (character: string) => () => (
  <WordStroke
    detail={{
      cell: kanaChartGroups[0]!.rows[0]![0]!,
      character,
      image: kanaStrokeImage(character),
      replay: 0,
    }}
    onSwitch={nothing}
    onReplay={nothing}
  />
)

/**
 * The error state has to set ready to false as well: the chart draws its pages whenever ready is
 * true, with or without an error.
 */
export const kanaChartStates: ComponentStates = {
  name: 'KanaChartContents',
  states: {
    'with katakana and some taps, too long for one screen': chart({
      preferences: { showKatakana: true, showStrokes: true, clicks: { あ: 9, き: 3 } },
    }),
    'preferences that can’t be read': chart({
      ready: false,
      errorKind: 'preferences',
      error: 'unreadable',
    }),
    strokes: strokes('あ'),
    'a kana without strokes': strokes('ゐ'),
  },
}
