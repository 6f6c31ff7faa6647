/*
 * Finds the sound to play for one kana. The packaged recording is used unless the index at hand
 * names another digest; then the newer file is fetched, with the packaged one to fall back on. The
 * index lives in the session's query client, is first filled from a file and is refreshed in the
 * background, so a request never waits for the manifest.
 */
import { appEnvironment } from '@/config/appEnvironment'
import { contentApi } from '@/lib/app-api/appApi'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { readJsonFile } from '@/lib/readJsonFile'
import { asRecord } from '@/lib/valueChecks'
import { audio } from '@/platform/audio'
import type { FilePath } from '@/platform/files/contract'
import { isKanaManifest, type KanaManifest } from './kanaManifest'
import { packagedKana } from './packagedKana.generated'
import { directory, retainSpeech, saveIndexFile } from './speechCache'
import { speechFile } from './speechFile'

const KANA_INDEX_PATH = '/v1/tts/kana'
const KANA_INDEX_MAX_BYTES = 32_768
/** How long the manifest is fresh, and how long nobody asks again after a failure. */
const KANA_INDEX_TTL_MS = 60_000
// Both are short, because the packaged recording is always there.
const MANIFEST_BUDGET_MS = 4000
const RECORDING_BUDGET_MS = 2000

type KanaIndex = { manifest: KanaManifest; etag?: string }

/** With a `release` while a newer recording is on its way. Its `uri` never rejects. */
export type PreparedKana = { uri: string | Promise<string>; release?: () => void }

const origin = appEnvironment.mediaWorkerBaseUrl
const indexFile = (): FilePath => `${directory()}/kana-index.json`

export const bundledKana: readonly string[] = Object.keys(packagedKana)

export function bundledKanaUri(kana: string): string {
  // Looks at own keys only, so that a text like 'constructor' does not find an inherited property.
  const packaged = Object.hasOwn(packagedKana, kana) ? packagedKana[kana] : undefined
  if (!packaged) throw new Error(`No recorded kana audio: ${kana}`)
  return audio.packagedUri(packaged.asset)
}

/** The sound of a kana: the packaged one, unless a newer one is known at this moment. */
export function prepareKana(kana: string): PreparedKana {
  // Throws for a kana that is not packaged, before anything is retained or fetched.
  const packagedUri = bundledKanaUri(kana)
  const recording = knownIndex()?.manifest.recordings[kana]
  if (!recording || recording.digest === packagedKana[kana]?.digest) return { uri: packagedUri }
  // Retained before the download begins, so that clearing the cache spares the file. Whoever gets
  // `release` has to call it.
  const release = retainSpeech(recording)
  const url = `${origin}${KANA_INDEX_PATH}/${recording.digest}`
  const file = speechFile(recording, { extension: 'wav', url, budgetMs: RECORDING_BUDGET_MS })
  return { uri: file.catch(() => packagedUri), release }
}

/** Also refreshes it, for the next time. */
function knownIndex(): KanaIndex | undefined {
  const client = getSessionQueryClient()
  const queryKey = ['kana-recordings', origin]
  if (!client.getQueryState(queryKey)) {
    // The file holds the origin and the etag beside the manifest, hence the 1024 bytes on top.
    const file = readJsonFile(indexFile(), { maxBytes: KANA_INDEX_MAX_BYTES + 1024 })
    // The age of the file counts as the age of the data: an index saved 20 seconds ago stays fresh
    // for 40 more.
    client.setQueryData(queryKey, storedIndex(file?.value), { updatedAt: file?.modifiedAt ?? 0 })
  }
  const state = client.getQueryState<KanaIndex>(queryKey)
  // Data that is missing or stale would be fetched again right after an error. A failure 10
  // seconds ago therefore blocks the next try for another 50; without a failure the time is 0 and
  // nothing is blocked.
  if (Date.now() - (state?.errorUpdatedAt ?? 0) >= KANA_INDEX_TTL_MS) {
    void client.prefetchQuery({
      queryKey,
      queryFn: ({ signal }) => fetchIndex(state?.data, signal),
      staleTime: KANA_INDEX_TTL_MS,
      retry: false,
    })
  }
  // This is the state from before the refresh, which is not awaited.
  return state?.data
}

async function fetchIndex(known: KanaIndex | undefined, signal: AbortSignal): Promise<KanaIndex> {
  const url = origin + KANA_INDEX_PATH
  const response = await contentApi.audioIndex(url, MANIFEST_BUDGET_MS, signal, known?.etag)
  // A 304 has no body, so it is of use only with the index whose etag was sent.
  if (response.status === 304 && known?.etag) return known
  if (!response.ok) throw new Error('Kana audio manifest unavailable')
  const body = await response.text()
  if (body.length > KANA_INDEX_MAX_BYTES) throw new Error('Kana audio manifest too large')
  const manifest: unknown = JSON.parse(body)
  if (!isKanaManifest(manifest, bundledKana)) throw new Error('Invalid kana audio manifest')
  // An aborted fetch must not overwrite the saved index.
  signal.throwIfAborted()
  const index = { manifest, etag: response.headers.get('etag') ?? undefined }
  // The origin goes along so that `storedIndex` can refuse an index saved from another one.
  saveIndexFile(indexFile(), JSON.stringify({ origin, ...index }))
  return index
}

function storedIndex(value: unknown): KanaIndex | undefined {
  const { manifest, etag, ...stored } = asRecord(value)
  // An index saved for another set of kana is refused as well.
  if (stored.origin !== origin || !isKanaManifest(manifest, bundledKana)) return undefined
  return { manifest, etag: typeof etag === 'string' ? etag : undefined }
}
