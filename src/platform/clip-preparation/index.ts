import { requireOptionalNativeModule } from 'expo'
import type { ClipPreparation, MediaHeaders } from './contract'

type OptionalMember = Extract<keyof ClipPreparation, `${string}Course${string}`>
type PlaybackModule = Omit<ClipPreparation, OptionalMember | 'courseFeedbackOffered' | 'waveform'> &
  Partial<Pick<ClipPreparation, OptionalMember>> & {
    waveform(uri: string, headers: MediaHeaders): Promise<number[] | null>
  }

const optional = requireOptionalNativeModule<PlaybackModule>('PeltoPlayback')

function playback(): PlaybackModule {
  if (!optional) throw new Error('This installation has no playback module.')
  return optional
}

export const clipPreparation: ClipPreparation = {
  available: optional !== null,
  prepare: async (uri, startMs, endMs, headers, startup = false) =>
    playback().prepare(uri, startMs, endMs, headers, startup),
  cancelPreparation: async (key) => playback().cancelPreparation(key),
  preloadMedia: async (uris, options) => playback().preloadMedia(uris, options),
  downloadMedia: async (id, uri, headers) => playback().downloadMedia(id, uri, headers),
  cancelMediaDownload: async (id) => playback().cancelMediaDownload(id),
  mediaCacheUsage: async () => playback().mediaCacheUsage(),
  clearMediaBytes: async () => playback().clearMediaBytes(),
  waveform: async (uri, headers) => (await playback().waveform(uri, headers)) ?? [],
  frames: async (uri, headers) => playback().frames(uri, headers),
  previewWindow: async (startMs, endMs, fromMs) => playback().previewWindow(startMs, endMs, fromMs),
  playFeedback: async (owner, correct) => playback().playFeedback(owner, correct),
  stopFeedback: async (owner) => playback().stopFeedback(owner),
  courseFeedbackOffered: optional?.prepareCourseFeedback !== undefined,
  supportsCourseSoundSet: () => optional?.supportsCourseSoundSet?.() === true,
  supportsCourseCompletionVideo: optional?.supportsCourseCompletionVideo === true,
  prepareCourseFeedback: async (owner) => optional?.prepareCourseFeedback?.(owner) ?? false,
  playCourseFeedback: async (owner, cue) => optional?.playCourseFeedback?.(owner, cue),
  stopCourseFeedback: async (owner) => optional?.stopCourseFeedback?.(owner),
  releaseCourseFeedback: async (owner) => optional?.releaseCourseFeedback?.(owner),
}
