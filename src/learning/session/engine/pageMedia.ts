import type { PlaybackGrant } from '@/lib/http/playbackSource'
import type { TargetContract } from '../LearningStep'
import type { StreamEntry } from '../sessionState'
import type { MediaSourceState } from './LearningMedia'

/** A grant holds for the media that it came with, and not for what the page was rebound to. */
export function grantOfPage(
  page: StreamEntry,
  { card }: TargetContract,
): PlaybackGrant | undefined {
  const { material, playback } = card.clip
  return material.mediaDigest === page.material.mediaDigest ? playback : undefined
}

export const mediaKeyOf = (page: StreamEntry, contract: TargetContract): string | undefined =>
  grantOfPage(page, contract)?.view ?? page.material.mediaDigest

/** A page with the state of its source. The same page when that changes nothing. */
export function withMediaState(page: StreamEntry, media: MediaSourceState): StreamEntry {
  const source = media.status === 'ready' && !page.contentUnavailable ? media : undefined
  const flags = {
    mediaStatus: media.status,
    mediaError: media.status === 'error' ? media.error : undefined,
    playbackWindow: source?.window,
    playerReady: page.playerReady && source !== undefined,
    firstFrameReady: page.firstFrameReady && source !== undefined,
  }
  const clip = {
    playbackUri: source?.uri,
    playbackHeaders: source?.headers,
    poster: page.staleResources?.includes('poster') ? undefined : page.material.poster,
  }
  const { step } = page
  if (holds(step.clip, clip)) return holds(page, flags) ? page : { ...page, ...flags }
  return { ...page, ...flags, step: { ...step, clip: { ...step.clip, ...clip } } }
}

const holds = <T extends object>(record: T, fields: Partial<T>) =>
  (Object.keys(fields) as (keyof T)[]).every((field) => record[field] === fields[field])
