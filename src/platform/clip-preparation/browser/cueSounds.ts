import type { CourseFeedbackCue } from '../contract'

/** Notes as semitones above the C in the middle of a piano, struck one after another. */
type Cue = { notes: readonly number[]; stepMs: number; ringMs: number; volume?: number }

const CUES: Record<CourseFeedbackCue, Cue> = {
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
const NOTE_GAIN = 0.16
/** A wooden bar: its own tone, and a faint one two octaves above that dies sooner. */
const PARTIALS = [
  { multiple: 1, gain: 1, ring: 1 },
  { multiple: 4, gain: 0.12, ring: 0.3 },
]
const ATTACK_SECONDS = 0.004

let context: AudioContext | undefined
const outputs = new Map<string, GainNode>()

/** Ends what the owner played before. */
export function playCue(owner: string, cue: CourseFeedbackCue): void {
  stopCue(owner)
  // Before the first press the browser would hold the cue back, and play it at the wrong moment.
  if (navigator.userActivation?.hasBeenActive === false) return
  const audio = (context ??= new AudioContext())
  audio.resume().catch(() => {})
  const { notes, stepMs, ringMs, volume = 1 } = CUES[cue]
  const output = new GainNode(audio, { gain: NOTE_GAIN * volume })
  output.connect(audio.destination)
  outputs.set(owner, output)
  notes.forEach((note, index) =>
    strike(output, note, audio.currentTime + (index * stepMs) / 1000, ringMs / 1000),
  )
}

export function stopCue(owner: string): void {
  outputs.get(owner)?.disconnect()
  outputs.delete(owner)
}

function strike(output: GainNode, note: number, at: number, ringSeconds: number): void {
  for (const { multiple, gain, ring } of PARTIALS) {
    const frequency = MIDDLE_C_HZ * 2 ** (note / 12) * multiple
    const end = at + ringSeconds * ring
    const envelope = new GainNode(output.context, { gain: 0 })
    envelope.gain.setValueAtTime(0, at)
    envelope.gain.linearRampToValueAtTime(gain, at + ATTACK_SECONDS)
    envelope.gain.exponentialRampToValueAtTime(0.001, end)
    const tone = new OscillatorNode(output.context, { frequency })
    tone.connect(envelope).connect(output)
    tone.start(at)
    tone.stop(end)
  }
}
