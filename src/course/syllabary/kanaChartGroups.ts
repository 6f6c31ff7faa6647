import type { SourceText } from '@/i18n/translator'
import { toKatakana, toRomaji } from 'wanakana'
import { hiraganaTable } from './hiraganaTable'
import type { KanaGroupId } from './hiraganaTable'

/** All three texts are empty in a gap. */
export type KanaChartCell = {
  readonly group: KanaGroupId
  readonly hiragana: string
  readonly katakana: string
  readonly romaji: string
}

export type KanaChartGroup = {
  readonly id: KanaGroupId
  readonly title: SourceText
  readonly rows: readonly (readonly KanaChartCell[])[]
}

export const kanaChartGroups: readonly KanaChartGroup[] = hiraganaTable.groups.map(
  ({ id, title, rows }) => {
    let cells: KanaChartGroup['rows'] | undefined
    return {
      id,
      title,
      // The converter takes a moment to prepare itself, and the application starts without a chart.
      get rows() {
        cells ??= rows.map((row) => row.map((hiragana) => cellOf(id, hiragana)))
        return cells
      },
    }
  },
)

function cellOf(group: KanaGroupId, hiragana: string): KanaChartCell {
  return { group, hiragana, katakana: toKatakana(hiragana), romaji: toRomaji(hiragana) }
}
