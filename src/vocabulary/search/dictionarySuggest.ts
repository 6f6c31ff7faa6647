import { inJapaneseForms } from '@/dictionary/text/japaneseForms'
import { TEXT_REFERENCE } from '@/dictionary/store/wordLookup'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { unstudied } from '@/learning/study/reads/unstudied'
import { AppApiError } from '@/lib/errors/requestErrors'
import { queryGuard, queryOwner } from '@/lib/query/accountSession'
import { suggestDictionarySearchV2 } from './dictionarySearchV2'
import type { AiLinkedToken, DictionarySuggestHit, DictionarySuggestResult } from './searchResults'

const SUGGESTIONS = 25
const STALE_MS = 30_000
const MAX_TEXT_LENGTH = 200
const UNAVAILABLE_STATUSES = [404, 501, 503]

export function dictionarySuggestV2Query(
  typed: string,
  supportLanguage: string,
  targetLanguage = 'ja',
) {
  const text = typed.trim()
  return {
    queryKey: ['dictionary-suggest-v2', ...queryOwner(), targetLanguage, supportLanguage, text],
    staleTime: STALE_MS,
    retry: false,
    enabled: text !== '' && text.length <= MAX_TEXT_LENGTH,
    async queryFn({ signal }: { signal: AbortSignal }) {
      const guard = queryGuard(signal)
      guard()
      const request = { text, supportLanguage, targetLanguage, count: SUGGESTIONS, offset: 0 }
      const result = await suggestDictionarySearchV2(request, signal)
      guard()
      const inJapanese = inJapaneseForms(text)
      if (result.hits.length > 0 || inJapanese === text) return result
      const found = await suggestDictionarySearchV2({ ...request, text: inJapanese }, signal)
      guard()
      if (found.hits.length === 0) return result
      return { ...found, queryBanner: { from: text, to: found.queryBanner?.to ?? inJapanese } }
    },
  }
}

/** The server has no suggestions to give, as against having failed to give them. */
export const isSuggestUnavailable = (error: unknown): boolean =>
  error instanceof AppApiError &&
  (error.code === 'LEXICON_SEARCH_NOT_CONFIGURED' || UNAVAILABLE_STATUSES.includes(error.status))

export function shouldRecommendDeepSearch(
  result: DictionarySuggestResult | null | undefined,
  text: string,
): boolean {
  if (!result || text.trim() === '') return false
  const { deepSearchRecommended, intent, hits, canDeepSearch } = result
  return (
    deepSearchRecommended ||
    ['sentence', 'question'].includes(intent) ||
    (hits.length === 0 && canDeepSearch)
  )
}

export function hitToLookupId({
  id,
  authorityKey,
}: Pick<DictionarySuggestHit, 'id' | 'authorityKey'>): string {
  const key = (id || authorityKey).trim()
  if (key.startsWith('idn_')) return key
  const digits = key.replaceAll('-', '').toLowerCase()
  return `idn_${/^[0-9a-f]{32}$/.test(digits) ? digits : key}`
}

export function wordOfHit(hit: DictionarySuggestHit): StudyWord {
  const { headword: word, reading, primaryGloss: meaning, pos } = hit
  return { ...unstudied({ id: hitToLookupId(hit), word, reading, meaning }), pos: pos.join(' · ') }
}

export function wordOfToken(token: AiLinkedToken): StudyWord {
  const { identityId, reading = '', primaryGloss: meaning = '', pos = '' } = token
  const word = token.headword ?? token.lemma ?? token.surface
  const id = identityId ? identityId.replace(/^(idn_)?/, 'idn_') : TEXT_REFERENCE + word
  return { ...unstudied({ id, word, reading, meaning }), pos }
}
