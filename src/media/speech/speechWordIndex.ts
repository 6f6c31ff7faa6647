/*
 * Finds a word's recording through JSON indexes, one for each shard of word ids, looking in
 * memory, then in a file, then on the media server. `cachedRemoteAsset` answers at once from what
 * is saved, while `remoteAsset` may wait for the network. Whatever the source, `recordingIn`
 * decides whether an entry serves the request.
 */
import { appEnvironment } from '@/config/appEnvironment'
import { httpFetch } from '@/lib/http/httpFetch'
import { parseJson } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { requestQuery } from '@/lib/query/requestQuery'
import { readJsonFile } from '@/lib/readJsonFile'
import { asRecord, isRecord } from '@/lib/valueChecks'
import type { FilePath } from '@/platform/files/contract'
import { directory, saveIndexFile } from './speechCache'
import { speechKey } from './speechKeys'
import { isSpeechRecording, type SpeechRecording } from './speechRecording'
import { SPEECH_LANGUAGE, type SpeechRequest } from './speechRequest'

const REQUEST_BUDGET_MS = 10_000
const FRESH_MS = 60_000
const MOST_SHARDS = 16

/** The recordings of the words whose ids begin alike. */
type SpeechWordIndex = { words: Record<string, unknown>; freshUntil: number }

const origin = appEnvironment.mediaWorkerBaseUrl
const shards = new Map<string, SpeechWordIndex>()

/** The recording of a word by its identity, from what is on the device. */
export function cachedRemoteAsset(request: SpeechRequest): SpeechRecording | undefined {
  const shard = shardOf(request)
  const saved = shard ? savedIndex(shard) : undefined
  const recording = saved && recordingIn(saved, request)
  // The stale recording is still returned, and the refresh serves later calls. Without `force`,
  // `remoteAsset` would find the same saved recording and fetch nothing.
  if (recording && isStale(saved)) remoteAsset(request, { force: true }).catch(() => {})
  return recording
}

export async function remoteAsset(
  request: SpeechRequest,
  { force = false } = {},
): Promise<SpeechRecording | undefined> {
  const shard = shardOf(request)
  if (!shard) return undefined
  const queryKey = ['speech-word-index', origin, shard]
  const saved = savedIndex(shard)
  if (saved && !force && getSessionQueryClient().isFetching({ queryKey }) === 0) {
    const recording = recordingIn(saved, request)
    // A stale index may still supply a recording, but only a fresh one is believed when it has
    // none.
    if (recording || !isStale(saved)) return recording
  }
  return recordingIn(await requestQuery(queryKey, (signal) => fetchIndex(shard, signal)), request)
}

function shardOf({ identityId, language }: SpeechRequest): string | undefined {
  if ((language || SPEECH_LANGUAGE) !== SPEECH_LANGUAGE) return undefined
  // The shard is the first three hex digits: an id that starts with 'idn_a3f' belongs to 'a3f'.
  // Uppercase digits or another length give no shard.
  return /^idn_([\da-f]{3})[\da-f]{29}$/.exec(identityId ?? '')?.[1]
}

function recordingIn({ words }: SpeechWordIndex, request: SpeechRequest) {
  const { text, readings } = asRecord(words[request.identityId ?? ''])
  const record = asRecord(asRecord(readings)[request.reading || request.text])
  // An entry whose text or key differs from the request counts as missing.
  const serves = text === request.text && record.key === speechKey(request)
  return serves && isSpeechRecording(record) ? record : undefined
}

function savedIndex(shard: string): SpeechWordIndex | undefined {
  if (shards.has(shard)) return shards.get(shard)
  const file = readJsonFile(fileOf(shard))
  const { words } = asRecord(file?.value)
  if (!isRecord(words)) return undefined
  // Freshness counts from when the file was written, so a restart does not renew it. Without a
  // file time the index is stale at once.
  return remember(shard, { words, freshUntil: (file?.modifiedAt ?? 0) + FRESH_MS })
}

async function fetchIndex(shard: string, signal: AbortSignal): Promise<SpeechWordIndex> {
  const url = `${origin}/v1/tts/words/${shard}`
  const response = await httpFetch(url, { timeout: REQUEST_BUDGET_MS, signal })
  const body = response.ok ? parseJson(await response.text()) : undefined
  // A 404 is saved as an empty index, so the absence is remembered too. Other failures throw
  // before the saved index is touched.
  const words = response.status === 404 ? {} : asRecord(body).words
  if (!isRecord(words)) throw new Error('Speech index unavailable')
  saveIndexFile(fileOf(shard), JSON.stringify({ words }))
  return remember(shard, { words, freshUntil: Date.now() + FRESH_MS })
}

function remember(shard: string, index: SpeechWordIndex): SpeechWordIndex {
  shards.set(shard, index)
  // With 17 shards the slice holds the first key; with 16 or fewer it is empty. Files stay on the
  // device.
  for (const oldest of [...shards.keys()].slice(0, -MOST_SHARDS)) shards.delete(oldest)
  return index
}

const isStale = ({ freshUntil }: SpeechWordIndex) => Date.now() >= freshUntil
const fileOf = (shard: string): FilePath => `${directory()}/index-${shard}.json`
