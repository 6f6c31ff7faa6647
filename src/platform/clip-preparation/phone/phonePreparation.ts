import { previewOnActivePlayer } from '../../clip-surface/activePlayers'
import type { ClipPreparation } from '../contract'
import { createPreparation } from '../createPreparation'
import { playCue, stopCue } from './cueSounds'
import { holdMedia, removeStored, usage } from './holdMedia'
import { readFrames } from './readFrames'

export const phonePreparation: ClipPreparation = createPreparation({
  hold: holdMedia,
  playCue,
  stopCue,
  mediaCacheUsage: usage,
  clearMediaBytes: async () => removeStored(),
  waveform: async () => [],
  frames: readFrames,
  previewWindow: async (startMs, endMs, fromMs) =>
    previewOnActivePlayer({ startMs, endMs }, fromMs),
})
