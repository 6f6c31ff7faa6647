import { loadWordLookupFromSync } from '@/dictionary/store/wordLookup'
import type { WordLookupResult } from '@/dictionary/store/WordLookupResult'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { replicaQuery } from '@/lib/query/reads'
import { publicWordId } from './wordLayers'

type Word = { id: string; word: string }

/** All screens that show a word share this query, so what one has loaded the next shows at once. */
export function wordDetailQuery(
  spaceId: string | undefined,
  { id, word }: Word,
  load: () => Promise<WordLookupResult | null>,
) {
  const query = replicaQuery(
    ['word-detail', spaceId, publicWordId(id), word],
    ['account_preferences', 'learning_spaces', 'vocabulary_saves'],
    load,
  )
  const study = spaceId ? { space: spaceId, detailId: id } : undefined
  return { ...query, gcTime: cachePolicy.study.unusedMs, meta: { ...query.meta, study } }
}

/** The entry as it is cached. The loader is made here: one made in a page would keep that page alive. */
export const cachedWordDetailQuery = (spaceId: string, word: Word) =>
  wordDetailQuery(spaceId, word, () => loadWordLookupFromSync(spaceId, word.id, word.word, true))

/** A loader for the sheet: the cached entry at once, and a newer one when the server has it. */
export const revalidatingLookup = (spaceId: string) => (word: Word) =>
  loadWordLookupFromSync(spaceId, word.id, word.word, true, { revalidate: true })
