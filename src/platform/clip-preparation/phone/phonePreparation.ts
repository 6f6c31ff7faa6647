import { previewOnActivePlayer } from '../../clip-surface/activePlayers'
import type { ClipPreparation } from '../contract'
import { createPreparation } from '../createPreparation'
import { playCue, stopCue } from './cueSounds'
import { holdMedia, removeStored, usage } from './holdMedia'

export const phonePreparation: ClipPreparation = createPreparation({
  hold: holdMedia,
  playCue,
  stopCue,
  mediaCacheUsage: usage,
  clearMediaBytes: async () => removeStored(),
  waveform: async () => [],
  frames: async () => [],
  previewWindow: async (startMs, endMs, fromMs) =>
    previewOnActivePlayer({ startMs, endMs }, fromMs),
})
