import type { DictionaryEntry } from '../../../src/dictionary/store/dictionaryEntry.ts'
import type { Language } from '../../content/Content.ts'
import { contentShelf } from './contentShelf.ts'
import { loadEdictShelf } from './edictShelf.ts'
import { type Match, MATCH_KINDS, type Query, type SearchIndex } from './searchIndex.ts'
import type { Shelf } from './Shelf.ts'

/** The entry is made when it is wanted: a search finds many more than one page shows. */
export type Hit = Omit<Match, 'row'> & { entry(): DictionaryEntry }

export type Dictionary = ReturnType<typeof createDictionary>

/** Our own words, and behind them those of any larger dictionary that the machine has. */
export function createDictionary(closing: AbortSignal) {
  const shelves: Shelf[] = [contentShelf]
  let loading: Promise<unknown> = Promise.resolve()

  function hits(language: Language, find: (index: SearchIndex) => Match[]): Hit[] {
    const found = shelves.flatMap((shelf) => {
      const best = new Map<number, Match>()
      for (const match of find(shelf.index(language)).sort(byKind)) {
        if (!best.has(match.row)) best.set(match.row, match)
      }
      return [...best.values()].map(({ row, ...how }) => ({
        ...how,
        entry: () => shelf.entry(row, language),
      }))
    })
    return found.sort(byKind)
  }

  return {
    addShelf: (shelf: Shelf) => void shelves.push(shelf),

    /** Takes some seconds, during which the services answer. Settles when the words are there. */
    addEdict(file: string): Promise<void> {
      const added = loadEdictShelf(file, closing).then((shelf) => void shelves.push(shelf))
      loading = Promise.allSettled([loading, added])
      return added
    },
    /** Resolves when all entries are loaded. Until then a missing entry may still exist. */
    whenComplete: () => loading,

    /** Unknown ids are left out. */
    entries: (ids: readonly string[], language: Language): DictionaryEntry[] =>
      ids.flatMap((id) => {
        for (const shelf of shelves) {
          const row = shelf.rowOf(id)
          if (row !== undefined) return [shelf.entry(row, language)]
        }
        return []
      }),

    /** The best first, each word once. */
    search: (query: Query, language: Language) => hits(language, (index) => index.find(query)),
    /** Only the words that the text is a form of. */
    lookUp: (query: Query, language: Language) => hits(language, (index) => index.exactly(query)),
  }
}

const byKind = (a: Pick<Match, 'kind'>, b: Pick<Match, 'kind'>) =>
  MATCH_KINDS.indexOf(a.kind) - MATCH_KINDS.indexOf(b.kind)
