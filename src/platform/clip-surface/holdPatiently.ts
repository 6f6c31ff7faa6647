import type { MediaHeaders } from '../clip-preparation/contract'
import type { Held } from '../clip-preparation/shareLoads'
import type { ClipSurfaceConfiguration } from './contract'
import { requestFailure } from './playbackFailure'

const RETRY_DELAY_MS = 3000

/**
 * Holds what a surface plays. A lost connection is a failure only for a learner who has seen the whole
 * attempt: the download for a page that is still to come begins again, or that page would open with
 * a failure long after the line is back.
 */
export function holdPatiently<Content>(
  hold: (uri: string, headers: MediaHeaders) => Held<Content>,
  { uri, headers = {} }: ClipSurfaceConfiguration,
  isActive: () => boolean,
): Held<Content> {
  let media = hold(uri, headers)
  let isReleased = false

  async function load(): Promise<Content> {
    await undefined // a surface learns right after it was opened whether it is active
    const wasActive = isActive()
    try {
      return await media.content
    } catch (error) {
      if (wasActive || isReleased || requestFailure(error).domain !== 'NetworkError') throw error
    }
    media.release()
    await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS))
    if (!isReleased) media = hold(uri, headers)
    return load()
  }

  return {
    content: load(),
    release() {
      isReleased = true
      media.release()
    },
  }
}
