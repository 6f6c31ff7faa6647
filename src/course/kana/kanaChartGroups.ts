/*
 * Derives the katakana and romaji of each hiragana once, when the module loads, and keeps the
 * groups, rows and their order as the table has them.
 */
import { toKatakana, toRomaji } from 'wanakana'
import { hiraganaTable } from './hiraganaTable'
import type { KanaGroupId } from './hiraganaTable'

/** All three texts are empty in a gap. */
export type KanaChartCell = {
  /**
   * Repeats the id of the enclosing group, so a cell that is passed on alone still tells which
   * group it belongs to.
   */
  readonly group: KanaGroupId
  readonly hiragana: string
  readonly katakana: string
  readonly romaji: string
}

export type KanaChartGroup = {
  readonly id: KanaGroupId
  readonly title: string
  readonly rows: readonly (readonly KanaChartCell[])[]
}

export const kanaChartGroups: readonly KanaChartGroup[] = hiraganaTable.groups.map(
  ({ id, title, rows }) => ({
    id,
    title,
    rows: rows.map((row) =>
      row.map((hiragana) => ({
        group: id,
        hiragana,
        katakana: toKatakana(hiragana),
        romaji: toRomaji(hiragana),
      })),
    ),
  }),
)
