import type { DictionaryQueryPlan } from '../../../src/dictionary/text/dictionarySearch.ts'

/** The most matches of each loose kind. Nobody pages further, and a search for "a" stays quick. */
const MOST_MATCHES = 300
const SURU = 'する'
const HAN = /\p{Script=Han}/u

/** How a word can match, the best way first. */
export const MATCH_KINDS = [
  'exact',
  'meaning',
  'inflection',
  'prefix',
  'partial-meaning',
  'partial',
] as const

export type Match = {
  row: number
  kind: (typeof MATCH_KINDS)[number]
  /** The inflections that lead from the word to the text. */
  steps?: readonly string[]
}

export type Query = Pick<DictionaryQueryPlan, 'variants' | 'deconjugations'>

/** Width, case and kana script make no difference. Quick enough for half a million words. */
export const fold = (text: string) =>
  text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[ァ-ヶ]/g, (kana) => String.fromCharCode(kana.charCodeAt(0) - 0x60))

/** The words of a meaning between blanks, without remarks in brackets or the "to" of a verb. */
export function meaningKey(text: string): string {
  const plain = text.toLowerCase().replace(/[(（][^)）]*[)）]/g, '')
  const words = plain.replace(/[^\p{L}\p{N}]+/gu, ' ').trim()
  return ` ${words.replace(/^to /, '')} `
}

export type SearchIndex = ReturnType<typeof createSearchIndex>

/**
 * Finds rows by how they are written and by what they mean. Add the more useful rows first: a loose
 * search stops early. `tagsOf` tells a row's conjugation classes.
 */
export function createSearchIndex(tagsOf: (row: number) => readonly string[]) {
  const byKey = new Map<string, number[]>()
  const keys = createLines()
  const meanings = createLines()

  const rowsOf = (kind: Match['kind'], rows: readonly number[]): Match[] =>
    rows.map((row) => ({ row, kind }))

  function exactly({ variants, deconjugations }: Query): Match[] {
    // Dictionaries list 勉強する under its noun.
    const nouns = [...variants.map((key) => ({ key, steps: [] })), ...deconjugations]
      .filter(({ key }) => key.endsWith(SURU))
      .map(({ key, steps }) => ({ key: key.slice(0, -SURU.length), tag: 'vs', steps }))
    const inflected = [...deconjugations, ...nouns].flatMap(({ key, tag, steps }) =>
      (byKey.get(fold(key)) ?? [])
        .filter((row) => tagsOf(row).includes(tag))
        .map((row): Match => ({ row, kind: 'inflection', steps })),
    )
    return [
      ...variants.flatMap((text) => rowsOf('exact', byKey.get(fold(text)) ?? [])),
      ...inflected,
    ]
  }

  function loosely(text: string): Match[] {
    const key = fold(text)
    if (/[*?]/.test(key)) return rowsOf('partial', keys.matching(wildcardPattern(key)))
    const meaning = meaningKey(key)
    const byForm = [
      ...rowsOf('prefix', keys.containing(`\n${key}`)),
      ...rowsOf('partial', keys.containing(key)),
    ]
    if (meaning.trim() === '') return byForm
    // Chinese sets no blanks between its words.
    const part = HAN.test(meaning) ? meaning.trim() : meaning
    return [
      ...byForm,
      ...rowsOf('meaning', meanings.containing(`\n${meaning}\n`)),
      ...rowsOf('partial-meaning', meanings.containing(part)),
    ]
  }

  return {
    add(row: number, forms: readonly string[], glosses: readonly string[]): void {
      for (const key of new Set(forms.map(fold))) {
        const rows = byKey.get(key)
        if (rows) rows.push(row)
        else byKey.set(key, [row])
        keys.add(row, key)
      }
      for (const gloss of glosses) meanings.add(row, meaningKey(gloss))
    },
    exactly,
    /** A row may match in several ways. */
    find: (query: Query) => [...exactly(query), ...query.variants.filter(Boolean).flatMap(loosely)],
  }
}

/** Short texts as the lines of one long one, which the engine scans far faster than a list. */
function createLines() {
  const rows: number[] = []
  const starts: number[] = []
  let text = '\n'

  function rowAt(position: number): number {
    let [low, high] = [0, starts.length - 1]
    while (low < high) {
      const middle = Math.ceil((low + high) / 2)
      if (starts[middle]! <= position) low = middle
      else high = middle - 1
    }
    return rows[low]!
  }

  return {
    add(row: number, line: string): void {
      rows.push(row)
      starts.push(text.length - 1) // the break before a line counts as its beginning
      text += `${line}\n`
    },
    containing(part: string): number[] {
      const found: number[] = []
      let at = text.indexOf(part)
      while (at >= 0 && found.length < MOST_MATCHES) {
        found.push(rowAt(at))
        at = text.indexOf(part, at + 1)
      }
      return found
    },
    matching: (pattern: RegExp): number[] => [
      ...text
        .matchAll(pattern)
        .take(MOST_MATCHES)
        .map(({ index }) => rowAt(index)),
    ],
  }
}

/** `*` stands for any text, `?` for one character. */
function wildcardPattern(key: string): RegExp {
  const [first, ...others] = key
    .split(/\*+/)
    .map((part) => part.split('?').map(RegExp.escape).join('.'))
  const last = others.pop()
  // Each inner part takes its earliest place for good. Trying all places could take for ever.
  const inner = others.map((part, index) => `(?=(.*?${part}))\\${index + 1}`).join('')
  return new RegExp(`\\n(?=.)${first}${inner}${last === undefined ? '' : `.*${last}`}(?=\\n)`, 'gu')
}
