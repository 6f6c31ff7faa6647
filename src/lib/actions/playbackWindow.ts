import { resourceVersionsOf } from '@/lib/replica/resourceVersions'
import { isRecord } from '@/lib/valueChecks'

/** The part of its media that a clip plays, as the server has confirmed it. */
export type PlaybackWindow = {
  clipId: string
  startMs: number
  endMs: number
  mediaDigest: string
  available: boolean
  notificationRevision: number
  resourceVersions: unknown
}

/** The window was changed on the server since the editor read it. */
export class PlaybackWindowConflictError extends Error {
  readonly current: PlaybackWindow | undefined

  constructor(current?: PlaybackWindow) {
    super('The saved playback window changed.')
    this.name = 'PlaybackWindowConflictError'
    this.current = current
  }
}

/** Throws unless the server has confirmed exactly this window, with all that devices need of it. */
export function validatePlaybackWindow(
  window: unknown,
  clipId: string,
  startMs: number,
  endMs: number,
): asserts window is PlaybackWindow {
  const isConfirmed =
    isRecord(window) &&
    window.clipId === clipId &&
    window.startMs === startMs &&
    window.endMs === endMs &&
    typeof window.mediaDigest === 'string' &&
    /^[0-9a-f]{64}$/.test(window.mediaDigest) &&
    typeof window.available === 'boolean' &&
    Number.isSafeInteger(window.notificationRevision) &&
    (window.notificationRevision as number) >= 1 &&
    (resourceVersionsOf(window.resourceVersions).clip ?? 0) > 0
  if (!isConfirmed) throw new Error('Invalid server-confirmed playback window.')
}
