import { requireOptionalNativeModule } from 'expo'
import type { ClipPreparation, MediaHeaders } from './contract'
import { phonePreparation } from './phone/phonePreparation'

type OptionalMember = Extract<keyof ClipPreparation, `${string}Course${string}`>
type PlaybackModule = Omit<
  ClipPreparation,
  OptionalMember | 'courseFeedbackOffered' | 'waveform' | 'frames'
> &
  Partial<Pick<ClipPreparation, OptionalMember>> & {
    waveform(uri: string, headers: MediaHeaders): Promise<number[] | null>
    frames(uri: string, headers: MediaHeaders): Promise<string[]>
  }

const linkedPreparation = (playback: PlaybackModule): ClipPreparation => ({
  prepare: async (uri, startMs, endMs, headers, startup = false) =>
    playback.prepare(uri, startMs, endMs, headers, startup),
  cancelPreparation: async (key) => playback.cancelPreparation(key),
  preloadMedia: async (uris, options) => playback.preloadMedia(uris, options),
  downloadMedia: async (id, uri, headers) => playback.downloadMedia(id, uri, headers),
  cancelMediaDownload: async (id) => playback.cancelMediaDownload(id),
  mediaCacheUsage: async () => playback.mediaCacheUsage(),
  clearMediaBytes: async () => playback.clearMediaBytes(),
  waveform: async (uri, headers) => (await playback.waveform(uri, headers)) ?? [],
  frames: async (uri, headers) =>
    (await playback.frames(uri, headers)).map((address) => ({ uri: address })),
  previewWindow: async (startMs, endMs, fromMs) => playback.previewWindow(startMs, endMs, fromMs),
  playFeedback: async (owner, correct) => playback.playFeedback(owner, correct),
  stopFeedback: async (owner) => playback.stopFeedback(owner),
  courseFeedbackOffered: playback.prepareCourseFeedback !== undefined,
  supportsCourseSoundSet: () => playback.supportsCourseSoundSet?.() === true,
  supportsCourseCompletionVideo: playback.supportsCourseCompletionVideo === true,
  prepareCourseFeedback: async (owner) => playback.prepareCourseFeedback?.(owner) ?? false,
  playCourseFeedback: async (owner, cue) => playback.playCourseFeedback?.(owner, cue),
  stopCourseFeedback: async (owner) => playback.stopCourseFeedback?.(owner),
  releaseCourseFeedback: async (owner) => playback.releaseCourseFeedback?.(owner),
})

const playback = requireOptionalNativeModule<PlaybackModule>('PeltoPlayback')

export const clipPreparation: ClipPreparation = playback
  ? linkedPreparation(playback)
  : phonePreparation
