import { ATTACK_SECONDS, frequencyOf, NOTE_GAIN, PARTIALS, SILENCE } from '../cues'
import type { Cue } from '../cues'

/** A whole number of samples in each millisecond: no note begins between two. */
const SAMPLE_RATE = 24_000
const HEADER_BYTES = 44

/** The cue as a WAV file, of one channel with 16 bits. */
export function cueFile({ notes, stepMs, ringMs, volume = 1 }: Cue): Uint8Array<ArrayBuffer> {
  const samplesIn = (ms: number) => (ms * SAMPLE_RATE) / 1000
  const sound = new Float32Array(samplesIn((notes.length - 1) * stepMs + ringMs))
  notes.forEach((note, index) => strike(sound.subarray(samplesIn(index * stepMs)), note, ringMs))

  const bytes = new Uint8Array(HEADER_BYTES + 2 * sound.length)
  const view = new DataView(bytes.buffer)
  const write = (at: number, text: string) =>
    [...text].forEach((letter, index) => (bytes[at + index] = letter.charCodeAt(0)))
  write(0, 'RIFF')
  view.setUint32(4, bytes.length - 8, true)
  write(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true)
  view.setUint16(22, 1, true)
  view.setUint32(24, SAMPLE_RATE, true)
  view.setUint32(28, 2 * SAMPLE_RATE, true)
  view.setUint16(32, 2, true)
  view.setUint16(34, 16, true)
  write(36, 'data')
  view.setUint32(40, 2 * sound.length, true)
  sound.forEach((sample, index) => {
    const level = Math.max(-1, Math.min(1, sample * NOTE_GAIN * volume))
    view.setInt16(HEADER_BYTES + 2 * index, level * 0x7fff, true)
  })
  return bytes
}

function strike(sound: Float32Array, note: number, ringMs: number): void {
  const attack = ATTACK_SECONDS * SAMPLE_RATE
  for (const { multiple, gain, ring } of PARTIALS) {
    const length = (ringMs / 1000) * ring * SAMPLE_RATE
    const turn = (2 * Math.PI * frequencyOf(note, multiple)) / SAMPLE_RATE
    const fade = (SILENCE / gain) ** (1 / (length - attack))
    let level = 0
    for (let at = 0; at < Math.min(length, sound.length); at += 1) {
      level = at < attack ? (gain * at) / attack : level * fade
      sound[at]! += level * Math.sin(turn * at)
    }
  }
}
