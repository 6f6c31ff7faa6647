import type { DictionaryEntry } from '../../../src/dictionary/store/dictionaryEntry.ts'
import { createSearchIndex } from '../dictionary/searchIndex.ts'
import type { Shelf } from '../dictionary/Shelf.ts'

const SYLLABLES = 'カキクケコサシスセソタチツテトナニヌネノ'
const ID_PREFIX = '00000000-0000-4000-8000-'

export const madeUpWordId = (row: number) => ID_PREFIX + String(row).padStart(12, '0')

/** Words that mean nothing, for a history that is longer than our content. */
export function createMadeUpShelf() {
  let size = 0
  const index = createSearchIndex(() => [])

  const shelf: Shelf = {
    rowOf: (id) =>
      id.startsWith(ID_PREFIX) && Number(id.slice(-12)) < size ? Number(id.slice(-12)) : undefined,
    entry,
    index: () => index,
  }
  return {
    shelf,
    growTo(count: number): void {
      for (; size < count; size += 1) index.add(size, [wordOf(size)], [glossOf(size)])
    },
  }
}

function entry(row: number): DictionaryEntry {
  return {
    id: madeUpWordId(row),
    word: wordOf(row),
    reading: wordOf(row),
    gloss: glossOf(row),
    senses: [{ parts_of_speech: ['n'], gloss: [glossOf(row)], examples: null }],
    authorityKey: `made-up:${row}`,
    definitionSource: 'made up',
  }
}

function wordOf(row: number): string {
  const base = SYLLABLES.length
  return Array.from(
    row.toString(base).padStart(4, '0'),
    (digit) => SYLLABLES[parseInt(digit, base)],
  ).join('')
}

const glossOf = (row: number) => `made-up word ${row + 1}`
