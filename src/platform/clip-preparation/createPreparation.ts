import type { ClipPreparation, CourseFeedbackCue, MediaHeaders } from './contract'
import type { Held } from './shareLoads'

/** How high the pictures are that stand for the seconds of a clip. */
export const FRAME_HEIGHT = 96

/** What a player in script code stands on. */
type Parts = {
  hold(uri: string, headers: MediaHeaders, priority?: RequestPriority): Held<unknown>
  /** Ends what the owner played before. */
  playCue(owner: string, cue: CourseFeedbackCue): void
  stopCue(owner: string): void
} & Pick<
  ClipPreparation,
  'mediaCacheUsage' | 'clearMediaBytes' | 'waveform' | 'frames' | 'previewWindow'
>

export function createPreparation({ hold, playCue, stopCue, ...rest }: Parts): ClipPreparation {
  const preparations = new Map<string, Held<unknown>>()
  const downloads = new Map<string, Held<unknown>>()
  let preloads: Held<unknown>[] = []
  let preparationCount = 0
  const soundOwners = new Set<string>()

  return {
    ...rest,
    async prepare(uri, _startMs, _endMs, headers) {
      const key = `preparation-${++preparationCount}`
      preparations.set(key, hold(uri, headers))
      return key
    },
    async cancelPreparation(key) {
      preparations.get(key)?.release()
      preparations.delete(key)
    },
    async preloadMedia(uris) {
      // The new ones first: what is in both lists goes on downloading.
      const previous = preloads
      preloads = uris.map((uri) => hold(uri, {}, 'low'))
      for (const media of previous) media.release()
    },
    async downloadMedia(requestId, uri, headers) {
      const media = hold(uri, headers)
      downloads.set(requestId, media)
      try {
        await media.content
      } finally {
        downloads.delete(requestId)
        media.release()
      }
    },
    cancelMediaDownload: async (requestId) => downloads.get(requestId)?.release(),
    playFeedback: async (owner, correct) => playCue(owner, correct ? 'correct' : 'incorrect'),
    stopFeedback: async (owner) => stopCue(owner),
    courseFeedbackOffered: true,
    supportsCourseSoundSet: () => true,
    supportsCourseCompletionVideo: true,
    async prepareCourseFeedback(owner) {
      soundOwners.add(owner)
      return true
    },
    async playCourseFeedback(owner, cue) {
      if (soundOwners.has(owner)) playCue(owner, cue)
    },
    stopCourseFeedback: async (owner) => stopCue(owner),
    async releaseCourseFeedback(owner) {
      soundOwners.delete(owner)
      stopCue(owner)
    },
  }
}
