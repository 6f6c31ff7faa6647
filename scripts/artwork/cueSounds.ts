// The short sounds of onboarding, put together from struck wood and sliding paper.
const SAMPLE_RATE = 44_100
const FADE_OUT_SECONDS = 0.012
const [F5, A5, C6] = [698.46, 880, 1046.5]

/** The air's pressure at a moment, in seconds from the sound's start. */
type Voice = (time: number) => number

/** A wooden bar: its own tone, and a faint one two octaves above that dies sooner. */
const bar =
  (at: number, hertz: number, { ring, gain = 1 }: { ring: number; gain?: number }): Voice =>
  (time) => {
    const age = time - at
    if (age < 0) return 0
    const partial = (multiple: number) =>
      Math.sin(2 * Math.PI * hertz * multiple * age) * Math.exp((-age * multiple) / ring)
    return gain * Math.min(1, age / 0.002) * (partial(1) + 0.16 * partial(4))
  }

/** Noise that swells and dies. `brightness`, from 0 to 1, lets more of its highs through. */
function paper(at: number, length: number, { brightness = 0.35, gain = 1 } = {}): Voice {
  let seed = 1 + Math.round(at * 1000) // the same bytes on every run
  let [low, rumble] = [0, 0]
  return (time) => {
    const share = (time - at) / length
    if (share < 0 || share > 1) return 0
    seed = (seed * 48_271) % 2_147_483_647
    low += brightness * (seed / 1_073_741_823.5 - 1 - low)
    rumble += 0.08 * (low - rumble)
    return gain * (low - rumble) * Math.sin(Math.PI * Math.sqrt(share)) ** 2
  }
}

const knock = (at: number, hertz: number, gain = 1): Voice[] => [
  bar(at, hertz, { ring: 0.014, gain }),
  paper(at, 0.012, { brightness: 0.6, gain: gain * 0.8 }),
]

const sound = (name: string, durationMs: number, peakDb: number, voices: Voice[]) => ({
  file: `onboarding-audio/onboarding_${name}.wav`,
  bytes: wave(mix(voices, durationMs / 1000), 10 ** (peakDb / 20)),
})

export const CUE_SOUND_FILES = [
  sound('select', 135, -14.2, [bar(0, A5, { ring: 0.028 })]),
  sound('commit', 78, -13, [...knock(0, 420), ...knock(0.022, 630, 0.4)]),
  sound('card_flick', 106, -13.5, [paper(0, 0.09), ...knock(0.055, 260, 0.2)]),
  sound(
    'card_fan',
    253,
    -14.2,
    [0, 1, 2, 3].map((card) => paper(card * 0.05, 0.1, { brightness: 0.2 + card * 0.07 })),
  ),
  sound('card_gather', 168, -13, [...knock(0, 230, 0.8), ...knock(0.072, 190)]),
  sound('aha_unlock', 460, -9.8, [bar(0, F5, { ring: 0.07 }), bar(0.085, C6, { ring: 0.1 })]),
  sound(
    'deck_confirm',
    615,
    -10.8,
    [F5, A5, C6].map((note, index) => bar(index * 0.092, note, { ring: 0.07 + index * 0.025 })),
  ),
]

function mix(voices: readonly Voice[], seconds: number): number[] {
  return Array.from({ length: Math.round(seconds * SAMPLE_RATE) }, (_, index) => {
    const time = index / SAMPLE_RATE
    const fade = Math.min(1, (seconds - time) / FADE_OUT_SECONDS)
    return fade * voices.reduce((sum, voice) => sum + voice(time), 0)
  })
}

/** One channel of 16 bits, with its loudest sample at `peak`. */
function wave(samples: readonly number[], peak: number): Uint8Array {
  const scale = (32_767 * peak) / Math.max(...samples.map(Math.abs))
  const size = samples.length * 2
  const bytes = Buffer.alloc(44 + size)
  bytes.write('RIFF', 0)
  bytes.writeUInt32LE(36 + size, 4)
  bytes.write('WAVEfmt ', 8)
  bytes.writeUInt32LE(16, 16)
  bytes.writeUInt16LE(1, 20) // not compressed
  bytes.writeUInt16LE(1, 22) // channels
  bytes.writeUInt32LE(SAMPLE_RATE, 24)
  bytes.writeUInt32LE(SAMPLE_RATE * 2, 28)
  bytes.writeUInt16LE(2, 32)
  bytes.writeUInt16LE(16, 34)
  bytes.write('data', 36)
  bytes.writeUInt32LE(size, 40)
  samples.forEach((sample, index) => bytes.writeInt16LE(Math.round(sample * scale), 44 + index * 2))
  return bytes
}
