import { http, unwrap } from '@/lib/app-api/apiClient'
import { httpFetch, timedFetch } from '@/lib/http/httpFetch'
import { deepSearchReader } from './deepSearchReader'
import {
  decodeSuggestResult,
  type DeepSearchEvent,
  type DictionarySuggestResult,
} from './searchResults'

export type DictionarySearchV2Request = {
  text: string
  supportLanguage: string
  targetLanguage?: string
  count?: number
}

const PATH = '/v2/dictionary/search'
const SUGGEST_BUDGET_MS = 8_000
const DEEP_BUDGET_MS = 120_000

/** Words that fit a text while it is being typed. */
export async function suggestDictionarySearchV2(
  { offset = 0, ...request }: DictionarySearchV2Request & { offset?: number },
  signal?: AbortSignal,
): Promise<DictionarySuggestResult> {
  const body = { ...bodyOf(request), mode: 'suggest', offset }
  const fetch = timedFetch(SUGGEST_BUDGET_MS)
  return decodeSuggestResult(unwrap(await http.POST(PATH, { body, signal, fetch })))
}

/** Reports the stages of a deep search as the server gets to them. Settles when the stream ends. */
export async function streamDeepDictionarySearchV2(
  request: DictionarySearchV2Request,
  onEvent: (event: DeepSearchEvent) => void,
  signal?: AbortSignal,
): Promise<void> {
  const onChunk = deepSearchReader(onEvent)
  const result = await http.POST(PATH, {
    body: { ...bodyOf(request), mode: 'deep' },
    headers: { Accept: 'text/event-stream, application/json' },
    parseAs: 'text',
    signal,
    fetch: (sent) => httpFetch(sent, { timeout: DEEP_BUDGET_MS, onChunk }),
  })
  if (result.response.ok && !result.data) throw new Error('Missing deep search response stream')
  unwrap(result)
}

function bodyOf({
  text,
  supportLanguage,
  targetLanguage = 'ja',
  count = 20,
}: DictionarySearchV2Request) {
  return { targetLanguage, supportLanguage, text, count }
}
