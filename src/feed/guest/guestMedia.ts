import { appEnvironment } from '@/config/appEnvironment'
import { playbackSourceFromGrant } from '@/lib/http/playbackSource'
import type { PlaybackSource } from '@/lib/http/playbackSource'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { isDigest } from '@/lib/valueChecks'
import { clipPreparation } from '@/platform/clip-preparation'
import { crypto } from '@/platform/crypto'
import type { GuestClip } from './guestFeedState'
import { GUEST_FRESH_MS, guestLoadError } from './guestReads'

type ClipMedia = Pick<GuestClip, 'mediaDigest' | 'playback'>

/** A view can only be played with its grant. Any other clip also plays with the guest's token. */
export function guestMediaSource(token: string, clip: ClipMedia): PlaybackSource | undefined {
  const { mediaWorkerBaseUrl } = appEnvironment
  const { mediaDigest, playback } = clip
  const granted = playbackSourceFromGrant(mediaWorkerBaseUrl, mediaDigest, playback)
  if (granted || playback?.view) return granted
  // With anything but a digest in its path, the address could lead the token elsewhere.
  if (!isDigest(mediaDigest)) return undefined
  return {
    uri: `${mediaWorkerBaseUrl}/v1/media/${mediaDigest}`,
    headers: { Authorization: `Bearer ${token}` },
  }
}

/** Resolves when the clip's media is in the player's cache. */
export async function prepareGuestMedia(token: string, clip: ClipMedia): Promise<void> {
  await getSessionQueryClient().fetchQuery({
    queryKey: ['guest-media-ready', token, clip.playback?.view ?? clip.mediaDigest],
    staleTime: GUEST_FRESH_MS,
    retry: false,
    async queryFn({ signal }) {
      const source = guestMediaSource(token, clip)
      if (!source) throw guestLoadError()
      const requestId = crypto.randomUuid()
      signal.addEventListener('abort', () => {
        clipPreparation.cancelMediaDownload(requestId).catch(() => {})
      })
      await clipPreparation.downloadMedia(requestId, source.uri, source.headers)
      return true
    },
  })
}
