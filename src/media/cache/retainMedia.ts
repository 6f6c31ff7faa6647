import { createRetainCounts } from '@/lib/retainCounts'
import { isDigest } from '@/lib/valueChecks'

const retained = createRetainCounts()

export const isMediaRetained = retained.has

/** Spares the files of these digests from clearing, until the returned function is called. */
export function retainMedia(digests: readonly string[]): () => void {
  return retained.retain(digests.filter(isDigest))
}

/** The same for the file that a player was given. Other addresses retain nothing. */
export function retainMediaSource(uri: string): () => void {
  const digest = /(?:^|\/)learning-media\/([0-9a-f]{64})\.(?:mp4|jpg)$/.exec(uri)?.[1]
  return retainMedia(digest ? [digest] : [])
}
