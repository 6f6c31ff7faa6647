import type { CourseFeedbackCue } from '../contract'
import { ATTACK_SECONDS, CUES, frequencyOf, NOTE_GAIN, PARTIALS, SILENCE } from '../cues'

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
    const end = at + ringSeconds * ring
    const envelope = new GainNode(output.context, { gain: 0 })
    envelope.gain.setValueAtTime(0, at)
    envelope.gain.linearRampToValueAtTime(gain, at + ATTACK_SECONDS)
    envelope.gain.exponentialRampToValueAtTime(SILENCE, end)
    const tone = new OscillatorNode(output.context, {
      frequency: frequencyOf(note, multiple),
    })
    tone.connect(envelope).connect(output)
    tone.start(at)
    tone.stop(end)
  }
}
