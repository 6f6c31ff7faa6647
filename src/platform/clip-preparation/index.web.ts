import { previewOnActivePlayer } from '../clip-surface/activePlayers'
import { playCue, stopCue } from './browser/cueSounds'
import { holdMedia, withMedia } from './browser/holdMedia'
import { readFrames, readWaveform } from './browser/inspectMedia'
import { clearStoredMedia, storedMediaBytes } from './browser/mediaCache'
import { createPreparation } from './createPreparation'

export const clipPreparation = createPreparation({
  hold: holdMedia,
  playCue,
  stopCue,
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
})
