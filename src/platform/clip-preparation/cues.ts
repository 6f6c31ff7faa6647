import type { CourseFeedbackCue } from './contract'

/** Notes as semitones above the C in the middle of a piano, struck one after another. */
export type Cue = { notes: readonly number[]; stepMs: number; ringMs: number; volume?: number }

export const CUES: Record<CourseFeedbackCue, Cue> = {
  correct: { notes: [16, 24], stepMs: 90, ringMs: 450 },
  incorrect: { notes: [3, -2], stepMs: 130, ringMs: 350 },
  fifth: { notes: [12, 16, 19, 24], stepMs: 70, ringMs: 500 },
  tenth: { notes: [12, 16, 19, 24, 28, 31], stepMs: 60, ringMs: 600 },
  choice: { notes: [14], stepMs: 0, ringMs: 90, volume: 0.6 },
  retry: { notes: [7, 7], stepMs: 120, ringMs: 160 },
  normal: { notes: [7, 12, 16, 19], stepMs: 120, ringMs: 700 },
  perfect: { notes: [7, 12, 16, 19, 16, 19, 24], stepMs: 105, ringMs: 900 },
  stats: { notes: [19, 21, 24], stepMs: 160, ringMs: 220, volume: 0.7 },
  stats_pair: { notes: [19, 24], stepMs: 160, ringMs: 220, volume: 0.7 },
  opening: { notes: [7, 14, 19], stepMs: 80, ringMs: 500, volume: 0.6 },
  next: { notes: [14, 19], stepMs: 60, ringMs: 200, volume: 0.7 },
  milestone: { notes: [12, 19, 24, 28], stepMs: 110, ringMs: 900 },
  today: { notes: [9, 14, 16, 21], stepMs: 100, ringMs: 800 },
}

const MIDDLE_C_HZ = 261.63
export const NOTE_GAIN = 0.16
/** A wooden bar: its own tone, and a faint one two octaves above that dies sooner. */
export const PARTIALS = [
  { multiple: 1, gain: 1, ring: 1 },
  { multiple: 4, gain: 0.12, ring: 0.3 },
]
export const ATTACK_SECONDS = 0.004
/** Where a tone that dies away can be cut off. */
export const SILENCE = 0.001

export const frequencyOf = (note: number, multiple: number): number =>
  MIDDLE_C_HZ * 2 ** (note / 12) * multiple
