import { appEnvironment } from '@/config/appEnvironment'
import { preparePlaybackSource } from '@/lib/http/playbackSource'
import { debugLog } from '@/lib/telemetry/debugLog'
import { clipPreparation } from '@/platform/clip-preparation'
import type { Picture } from '@/platform/image/contract'

/** One amplitude for every 30 ms. */
export async function loadClipWaveform(address: string): Promise<readonly number[]> {
  const { uri, headers } = await authorised(address)
  const samples = await clipPreparation.waveform(uri, headers)
  if (samples.length === 0) debugLog('media', 'waveform empty', { file: uri.startsWith('file:') })
  return samples
}

/** One picture for every second. */
export async function loadClipFrames(address: string): Promise<readonly Picture[]> {
  const { uri, headers } = await authorised(address)
  return clipPreparation.frames(uri, headers)
}

/** The learner's token goes to our own media worker only, whatever another address looks like. */
async function authorised(address: string) {
  const [, base, digest] = /^(.+)\/v1\/media\/([0-9a-f]{64})$/.exec(address) ?? []
  if (!digest || base !== appEnvironment.mediaWorkerBaseUrl) return { uri: address, headers: {} }
  return preparePlaybackSource(base, digest, new AbortController().signal)
}
