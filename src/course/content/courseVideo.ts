/*
 * Picks the videos to have ready, finds the grant for each and downloads them. A window ties a
 * video to the card that shows it, because a grant may be held under that card or under the clip.
 * The window list is worked out from the cards alone, while a download also depends on the
 * signed-in owner and an abort signal.
 */
import { cardVideo } from '@/course/model/cardContent'
import type { CourseCard, VideoMaterial } from '@/course/model/CourseCard'
import { accessTokenOwner } from '@/lib/http/accessTokens'
import {
  playbackSourceFromGrant,
  preparePlaybackSource,
  type PlaybackGrant,
  type PlaybackSource,
} from '@/lib/http/playbackSource'
import { clipPreparation } from '@/platform/clip-preparation'
import { crypto } from '@/platform/crypto'
import type { MediaGrants } from './courseDocument'

/** A video, and the card that shows it. */
export type CourseVideoWindow = VideoMaterial & { cardId: string }
export type CourseSourceResolver = (
  window: CourseVideoWindow,
  signal: AbortSignal,
) => Promise<PlaybackSource>

const WINDOWS_AHEAD = 2

/**
 * Two cards with the same file but different spans count as different videos.
 */
export const windowKey = ({ digest, startMs, endMs }: VideoMaterial) =>
  `${digest}:${startMs}:${endMs}`

/** The card's own grant comes before its clip's. */
export function mediaGrantOf(
  { cardId, id, clipId }: VideoMaterial & { cardId?: string },
  grants?: MediaGrants,
): PlaybackGrant | undefined {
  if (!grants) return undefined
  // Looks at own keys alone, so an id such as constructor can't pick up an inherited property.
  const under = (key: string) => (Object.hasOwn(grants, key) ? grants[key] : undefined)
  return (cardId === undefined ? undefined : under(`${cardId}/${id}`)) ?? under(clipId)
}

export function coursePlaybackSource(
  mediaBaseUrl: string,
  material: VideoMaterial & { cardId?: string },
  grants?: MediaGrants,
): PlaybackSource | undefined {
  const grant = mediaGrantOf(material, grants)
  // A grant may name a view, which then takes the place of the digest.
  return playbackSourceFromGrant(mediaBaseUrl, grant?.view ?? material.digest, grant)
}

/** The next different videos from a card on. */
export function courseVideoPreloadWindow(
  cards: readonly CourseCard[],
  start: number,
): CourseVideoWindow[] {
  const windows = new Map<string, CourseVideoWindow>()
  for (const card of cards.slice(start)) {
    const video = cardVideo(card)
    // The first card that shows a video keeps it; a later card with the same key is skipped and
    // doesn't use up a place.
    if (!video || windows.has(windowKey(video))) continue
    windows.set(windowKey(video), { ...video, cardId: card.id })
    if (windows.size === WINDOWS_AHEAD) break
  }
  return [...windows.values()]
}

/** Puts a video into the player's cache. */
export async function downloadCourseVideo(
  mediaBaseUrl: string,
  digest: string,
  { signal, source }: { signal: AbortSignal; source?: PlaybackSource },
): Promise<void> {
  // Remembered before the wait below. If the account changes meanwhile, the headers belong to the
  // former owner and the download is not begun.
  const owner = accessTokenOwner()
  const { uri, headers } = source ?? (await preparePlaybackSource(mediaBaseUrl, digest, signal))
  if (signal.aborted || accessTokenOwner() !== owner) return
  const requestId = crypto.randomUuid()
  const cancel = () => void clipPreparation.cancelMediaDownload(requestId).catch(() => {})
  // Nothing is awaited between the abort check and this line, so an abort can't slip through
  // unnoticed.
  signal.addEventListener('abort', cancel)
  try {
    await clipPreparation.downloadMedia(requestId, uri, headers)
  } catch (error) {
    // An error after an abort is the expected end of a cancelled download, and the call then
    // resolves normally.
    if (!signal.aborted) throw error
  } finally {
    // The signal can outlive this download, and a later abort must not cancel a finished request.
    signal.removeEventListener('abort', cancel)
  }
}
