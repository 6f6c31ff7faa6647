import { previewOnActivePlayer } from '../clip-surface/browser/activePlayers'
import { playCue, stopCue } from './browser/cueSounds'
import { readFrames, readWaveform } from './browser/inspectMedia'
import { clearStoredMedia, storedMediaBytes } from './browser/mediaCache'
import { holdMedia, withMedia } from './browser/holdMedia'
import type { HeldMedia } from './browser/holdMedia'
import type { ClipPreparation } from './contract'

const preparations = new Map<string, HeldMedia>()
const downloads = new Map<string, HeldMedia>()
let preloads: HeldMedia[] = []
let preparationCount = 0
const soundOwners = new Set<string>()

export const clipPreparation: ClipPreparation = {
  available: true,
  async prepare(uri, _startMs, _endMs, headers) {
    const key = `preparation-${++preparationCount}`
    preparations.set(key, holdMedia(uri, headers))
    return key
  },
  async cancelPreparation(key) {
    preparations.get(key)?.release()
    preparations.delete(key)
  },
  async preloadMedia(uris) {
    // The new ones first: what is in both lists goes on downloading.
    const previous = preloads
    preloads = uris.map((uri) => holdMedia(uri, {}, 'low'))
    for (const media of previous) media.release()
  },
  async downloadMedia(requestId, uri, headers) {
    const media = holdMedia(uri, headers)
    downloads.set(requestId, media)
    try {
      await media.bytes
    } finally {
      downloads.delete(requestId)
      media.release()
    }
  },
  cancelMediaDownload: async (requestId) => downloads.get(requestId)?.release(),
  async mediaCacheUsage() {
    // What is playing lives in memory, so all that is stored can go.
    const bytes = await storedMediaBytes()
    return { bytes, reclaimableBytes: bytes }
  },
  clearMediaBytes: clearStoredMedia,
  waveform: (uri, headers) => withMedia(uri, headers, readWaveform),
  frames: (uri, headers) => withMedia(uri, headers, readFrames),
  previewWindow: async (startMs, endMs, fromMs) =>
    previewOnActivePlayer({ startMs, endMs }, fromMs),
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
