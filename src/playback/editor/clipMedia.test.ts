/*
 * Checks which addresses get the learner's token when a clip's frames are loaded. The plain media
 * address on the configured worker does; one with a query, another host or another scheme goes on
 * unchanged, without headers.
 */
import { expect, it, vi } from 'vitest'
import { appEnvironment } from '@/config/appEnvironment'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { clipPreparation } from '@/platform/clip-preparation'
import { loadClipFrames } from './clipMedia'

/**
 * Sixty-four hex digits, the exact length that the loader's pattern asks of a digest.
 */
const path = `/v1/media/${'a'.repeat(64)}`
const ours = appEnvironment.mediaWorkerBaseUrl + path

it.each([
  { address: ours, headers: { Authorization: 'Bearer token' } },
  { address: `${ours}?playback=ticket`, headers: {} },
  { address: `https://elsewhere.example${path}`, headers: {} },
  { address: ours.replace('https:', 'http:'), headers: {} },
])('opens $address with $headers', async ({ address, headers }) => {
  const signOut = bindAccessTokenProvider(async () => 'token', 'learner', 'session', null)
  const frames = vi.spyOn(clipPreparation, 'frames').mockResolvedValue([])
  await loadClipFrames(address)
  expect(frames).toHaveBeenLastCalledWith(address, headers)
  signOut()
})
