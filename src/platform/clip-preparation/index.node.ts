import { fetch } from '../fetch'
import type { ClipPreparation, CourseFeedbackCue } from './contract'

/** What the player has been asked for. Tests read it, and empty it with `resetPlayer`. */
export const player = {
  /** By key, until they are cancelled. */
  preparations: new Map<
    string,
    { uri: string; startMs: number; endMs: number; startup: boolean }
  >(),
  preloaded: [] as readonly string[],
  /** The sizes of what was downloaded, by address. */
  cached: new Map<string, number>(),
  previews: [] as { startMs: number; endMs: number; fromMs: number }[],
  /** The owners that have prepared the course sounds. */
  soundOwners: new Set<string>(),
  sounds: [] as CourseFeedbackCue[],
}

export function resetPlayer(): void {
  player.preparations.clear()
  player.cached.clear()
  player.soundOwners.clear()
  Object.assign(player, { preloaded: [], previews: [], sounds: [] })
}

const downloads = new Map<string, AbortController>()
let preparationCount = 0

export const clipPreparation: ClipPreparation = {
  async prepare(uri, startMs, endMs, _headers, startup = false) {
    const key = `preparation-${++preparationCount}`
    player.preparations.set(key, { uri, startMs, endMs, startup })
    return key
  },
  cancelPreparation: async (key) => void player.preparations.delete(key),
  preloadMedia: async (uris) => void (player.preloaded = uris),
  async downloadMedia(requestId, uri, headers) {
    const download = new AbortController()
    downloads.set(requestId, download)
    try {
      const response = await fetch(uri, { headers, signal: download.signal })
      if (!response.ok) throw new Error(`The media request was answered with ${response.status}.`)
      player.cached.set(uri, (await response.arrayBuffer()).byteLength)
    } finally {
      downloads.delete(requestId)
    }
  },
  cancelMediaDownload: async (requestId) => downloads.get(requestId)?.abort(),
  async mediaCacheUsage() {
    const bytes = [...player.cached.values()].reduce((sum, size) => sum + size, 0)
    return { bytes, reclaimableBytes: bytes }
  },
  clearMediaBytes: async () => player.cached.clear(),
  // Node.js decodes neither sound nor pictures.
  waveform: async () => [],
  frames: async () => [],
  previewWindow: async (startMs, endMs, fromMs) =>
    void player.previews.push({ startMs, endMs, fromMs }),
  playFeedback: async (_owner, correct) =>
    void player.sounds.push(correct ? 'correct' : 'incorrect'),
  stopFeedback: async () => {},
  courseFeedbackOffered: true,
  supportsCourseSoundSet: () => true,
  supportsCourseCompletionVideo: true,
  async prepareCourseFeedback(owner) {
    player.soundOwners.add(owner)
    return true
  },
  async playCourseFeedback(owner, cue) {
    if (player.soundOwners.has(owner)) player.sounds.push(cue)
  },
  stopCourseFeedback: async () => {},
  releaseCourseFeedback: async (owner) => void player.soundOwners.delete(owner),
}
