import { DICTIONARY_SEARCH_REVISION, dictionaryQuery } from '@/dictionary/text/dictionarySearch'
import { contentApi } from '@/lib/app-api/appApi'
import { asRecord } from '@/lib/valueChecks'
import { soundEntries, type DictionaryEntry } from './dictionaryEntry'

export type DictionarySearchRequest = {
  text: string
  supportLanguage: string
  count: number
  cursor?: string
}

export type DictionarySearchHit = {
  entry: DictionaryEntry
  /** How the entry matched. `text` is the gloss that did, if one did. */
  match: Readonly<{ text?: string | null; [detail: string]: unknown }>
}

export type DictionarySearchResponse = {
  text: string
  supportLanguage: string
  revision: number
  hits: readonly DictionarySearchHit[]
  total: number
  nextCursor: string | null
  previousCursor: string | null
}

const EXACT_SEARCH_COUNT = 15

/** The server searches, but for the spellings and dictionary forms that are worked out here. */
export async function searchDictionaryContent(
  request: DictionarySearchRequest,
  signal?: AbortSignal,
): Promise<DictionarySearchResponse> {
  const { variants, deconjugations } = dictionaryQuery(request.text)
  const body = { ...request, revision: DICTIONARY_SEARCH_REVISION, variants, deconjugations }
  const answer = asRecord(await contentApi.searchDictionary(body, signal))
  signal?.throwIfAborted()
  const entryOf = (hit: unknown) => asRecord(hit).entry
  const entries = distinctEntries(Array.isArray(answer.hits) && answer.hits.map(entryOf))
  const isEcho =
    answer.text === request.text &&
    answer.supportLanguage === request.supportLanguage &&
    answer.revision === DICTIONARY_SEARCH_REVISION
  if (!isEcho || !entries) throw new Error('Invalid dictionary search response.')
  const response = answer as DictionarySearchResponse
  const sound = new Set<unknown>(soundEntries(entries))
  return { ...response, hits: response.hits.filter((hit) => sound.has(entryOf(hit))) }
}

/** The entries of these words. Those that the server doesn't know are left out. */
export async function readDictionaryContent(
  identityIds: readonly string[],
  supportLanguage: string,
  signal?: AbortSignal,
): Promise<DictionaryEntry[]> {
  const answer = asRecord(await contentApi.entries(identityIds, supportLanguage, signal))
  signal?.throwIfAborted()
  const entries = distinctEntries(answer.entries)
  const wanted = new Set<unknown>(identityIds)
  const wereWanted = entries?.every((entry) => wanted.has(asRecord(entry).id))
  if (answer.supportLanguage !== supportLanguage || !entries || !wereWanted) {
    throw new Error('Invalid dictionary response.')
  }
  return soundEntries(entries)
}

/** The one word that is written or read exactly so. Null when there is none, or more than one. */
export async function findExactDictionaryIdentity(
  text: string,
  supportLanguage: string,
  signal?: AbortSignal,
): Promise<string | null> {
  const request = { text, supportLanguage, count: EXACT_SEARCH_COUNT }
  const { hits } = await searchDictionaryContent(request, signal)
  const exact = hits.filter(({ entry }) => entry.word === text || entry.reading === text)
  return exact.length === 1 ? exact[0]!.entry.id : null
}

/** Null for what is no list, or names an entry twice. */
function distinctEntries(entries: unknown): unknown[] | null {
  if (!Array.isArray(entries)) return null
  const ids = new Set(entries.map((entry) => asRecord(entry).id))
  return ids.size === entries.length ? entries : null
}
