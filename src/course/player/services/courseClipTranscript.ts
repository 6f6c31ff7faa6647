/*
 * Loads the transcript of a clip in a lesson from the device's cached materials, after making sure
 * that the clip's content is there. The result passes several gates in turn: the media must be the
 * lesson's, its resources must not be stale, and there must be readable text. Failing one of these
 * gives null, whereas a malformed clip id throws.
 */
import { queryOptions } from '@tanstack/react-query'
import { interfaceLanguage } from '@/i18n/translator'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { ensureClipContent } from '@/learning/content/ensureClipContent'
import { loadCachedClipMaterials } from '@/learning/content/loadCachedClipMaterials'
import { materialDigest, projectClipProjection } from '@/learning/content/projectClipMaterial'
import {
  mediaResourcesStale,
  readableTranscript,
  staleClipResources,
} from '@/learning/content/staleClipResources'
import { asPublicId } from '@/lib/ids/publicIds'
import { queryGuard } from '@/lib/query/accountSession'
import type { ClipPronunciation } from '@/media/speech/speechRequest'

export type CourseClipTranscript = ClipTranscript & {
  /** Where the clip's window begins. The timings of its words count from the same zero. */
  playbackStartMs?: number
  pronunciation?: ClipPronunciation
}

/** `view` is the digest of an excerpt that is played in place of the whole media. */
type CourseClip = { clipId: string; digest: string; view?: string }

/**
 * The interface language is part of the key, so each language has its own cached transcript.
 */
export function courseClipTranscriptQuery(spaceId: string, clip: CourseClip) {
  return queryOptions({
    queryKey: [
      'course-clip-transcript',
      spaceId,
      clip.clipId,
      clip.view ?? clip.digest,
      interfaceLanguage(),
    ],
    queryFn: ({ signal }) => loadCourseClipTranscript(spaceId, clip, signal),
  })
}

/** Null when the device has no words that surely belong to the very video that the lesson shows. */
export async function loadCourseClipTranscript(
  spaceId: string,
  { clipId, digest, view = digest }: CourseClip,
  signal: AbortSignal,
): Promise<CourseClipTranscript | null> {
  // Called after each wait, before what was loaded is used.
  const guard = queryGuard(signal)
  const publicId = asPublicId('clp_', clipId)
  if (!publicId) throw new Error('Invalid course Clip reference.')
  await ensureClipContent(spaceId, [publicId], signal)
  guard()
  const { bodies, heads } = await loadCachedClipMaterials(spaceId, [publicId])
  guard()

  const [material, head] = [bodies.get(publicId), heads.get(publicId)]
  const held = materialDigest(material)
  // Digests decide whether this is the lesson's media: either the whole or the excerpt will do.
  // Without a `view` both names hold the same digest. A clip with no head is not refused here;
  // only an explicit 0 is.
  if (!material || head?.available === 0 || (held !== digest && held !== view)) return null
  const projection = projectClipProjection(publicId, material)
  const stale = staleClipResources(material.resourceVersions, head?.resources)
  if (!projection?.transcript.targetText || mediaResourcesStale(stale)) return null
  const transcript = readableTranscript(projection.transcript, stale)
  if (!transcript) return null

  // The key's last part is the subtitle's id: `subtitle:target:abc` gives `abc`. With no such key
  // the empty array leaves both names undefined, and the transcript is returned without
  // `pronunciation`.
  const [name, resourceVersion] =
    Object.entries(projection.resourceVersions ?? {}).find(([key]) =>
      key.startsWith('subtitle:target:'),
    ) ?? []
  const subtitleId = name?.split(':').at(-1)
  // The version is compared with undefined so that 0 still counts. `mediaDigest` is the lesson's
  // `digest` even where the excerpt was the one held.
  return {
    ...transcript,
    playbackStartMs: projection.playbackStartMs,
    ...(subtitleId &&
      resourceVersion !== undefined && {
        pronunciation: { clipId, mediaDigest: digest, subtitleId, resourceVersion },
      }),
  }
}
