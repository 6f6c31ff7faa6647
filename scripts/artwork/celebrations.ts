// What the feed plays when something has succeeded. Each runs once and ends as its poster shows it.
import { palette, sharedColors } from '../../src/ui/theme/colors.ts'
import type { Animation, Keyframe, Part, Tracks } from './animationFile.ts'
import { around, svgParts } from './svgParts.ts'

const white = palette['--palette-white']
const known = palette['--palette-known']
const gold = sharedColors['--color-onboarding-gold']
const saved = sharedColors['--color-clip-saved']

/** The icons' artboard: the icon stands in its middle, with room to burst all around. */
const SIDE = 140
const MIDDLE = SIDE / 2

export const SAVED_STAR = `<path fill="${saved}" stroke="${saved}" stroke-width="7" stroke-linejoin="round" d="M70 45 L77.6 61.3 L95.5 63.5 L82.4 75.8 L85.8 93.5 L70 84.8 L54.2 93.5 L57.6 75.8 L44.5 63.5 L62.4 61.3 Z"/>`

export const MASTERY_MARK = {
  disc: `<circle fill="${known}" cx="70" cy="70" r="26"/>`,
  check: `<path fill="none" stroke="${white}" stroke-width="5.5" stroke-linecap="round" stroke-linejoin="round" d="M58.5 71 L66.5 79 L82 62.5"/>`,
}

/** Pairs of a frame and its value. */
const keys = (...pairs: (readonly [number, number])[]): Keyframe[] =>
  pairs.map(([frame, value]) => ({ frame, value }))

const scaling = (track: Keyframe[]): Tracks => ({ scaleX: track, scaleY: track })

/** A ring that widens and fades, and dots that fly out ahead of it. */
function burst(colors: readonly string[], { from, to }: { from: number; to: number }): Part[] {
  const fading = keys([0, 0], [from, 0], [from + 2, 1], [to - 6, 1], [to, 0])
  const ring = `<circle fill="none" stroke="${colors[0]}" stroke-width="3" cx="70" cy="70" r="46"/>`
  const dots = Array.from({ length: 8 }, (_, index): Part => {
    const color = colors[index % colors.length]
    const dot = svgParts(`<circle fill="${color}" r="${index % 2 ? 3.5 : 5}"/>`)
    const tracks = {
      y: keys([from, -24], [from + 7, index % 2 ? -48 : -56], [to, index % 2 ? -52 : -62]),
      opacity: fading,
      ...scaling(keys([from + 6, 1], [to, 0.3])),
    }
    const flying = { opacity: 0, tracks, children: dot }
    return { x: MIDDLE, y: MIDDLE, rotation: index * 45 + 22.5, children: [flying] }
  })
  const widening = around(MIDDLE, MIDDLE, svgParts(ring), {
    ...scaling(keys([from, 0.4], [from + 9, 1])),
    opacity: keys([0, 0], [from, 0], [from + 1, 0.7], [from + 9, 0]),
  })
  return [{ ...widening, opacity: 0 }, ...dots]
}

const once = { framesPerSecond: 30, loop: false }

export const clipSaveStar: Animation = {
  ...once,
  width: SIDE,
  height: SIDE,
  frames: 36,
  parts: [
    ...burst([saved, palette['--palette-brand']], { from: 3, to: 24 }),
    around(MIDDLE, 72, svgParts(SAVED_STAR), {
      ...scaling(keys([0, 1], [3, 0.6], [9, 1.35], [15, 0.92], [20, 1.04], [26, 1])),
      rotation: keys([0, 0], [3, -16], [10, 10], [17, -4], [24, 0]),
    }),
  ],
}

export const masterySuccess: Animation = {
  ...once,
  width: SIDE,
  height: SIDE,
  frames: 22,
  parts: [
    ...burst([known, gold], { from: 5, to: 21 }),
    around(
      MIDDLE,
      MIDDLE,
      svgParts(MASTERY_MARK.disc),
      scaling(keys([0, 1], [3, 0.75], [8, 1.28], [13, 0.95], [18, 1])),
    ),
    around(67, 76, svgParts(MASTERY_MARK.check), {
      ...scaling(keys([0, 1], [2, 0], [5, 0], [10, 1.35], [16, 1])),
      rotation: keys([2, -35], [11, 6], [16, 0]),
    }),
  ],
}

/** From the outside in. All three stand on the same foot. */
export const FLAMES = [
  `<path fill="#ff7a1f" d="M70 128 C42 128 26 110 26 87 C26 72 30 58 32 46 Q33 40 39 43 L49 49 C54 36 61 24 68 15 Q72 11 76 15 C92 36 114 58 114 87 C114 110 98 128 70 128 Z"/>`,
  `<path fill="#ffb42e" d="M70 121 C53 121 43 110 43 96 C43 80 58 68 67 53 Q70 49 73 53 C82 68 97 80 97 96 C97 110 87 121 70 121 Z"/>`,
  `<path fill="#fff1c2" d="M70 116 C62 116 57 111 57 104 C57 96 64 91 68 84 Q70 81 72 84 C76 91 83 96 83 104 C83 111 78 116 70 116 Z"/>`,
]

const FIRE_FRAMES = 104

/** Leans to one side and the other, less and less. */
const flicker = (rest: number, by: number, beat: number): Keyframe[] =>
  Array.from({ length: Math.floor((FIRE_FRAMES - 24) / beat) + 1 }, (_, step) => ({
    frame: 24 + step * beat,
    value: step === 0 ? rest : rest + by * (-1) ** step * (1 - (step * beat) / (FIRE_FRAMES - 24)),
  }))

function ember(index: number): Part {
  const [start, side] = [14 + index * 9, index % 2 ? 1 : -1]
  const end = start + 26
  return {
    opacity: 0,
    children: svgParts(`<circle fill="${index % 3 ? gold : '#ff7a1f'}" r="${2 + (index % 3)}"/>`),
    tracks: {
      x: keys([start, MIDDLE + side * 20], [end, MIDDLE + side * (28 + (index % 4) * 7)]),
      y: keys([start, 66], [end, 8 + (index % 3) * 8]),
      opacity: keys([0, 0], [start, 0], [start + 5, 1], [end, 0]),
    },
  }
}

/** Ducks, flares up, and flickers until it has calmed down. */
export const streakFire: Animation = {
  ...once,
  width: SIDE,
  height: SIDE,
  frames: FIRE_FRAMES,
  parts: [
    ...burst([gold, '#ff7a1f'], { from: 10, to: 34 }),
    ...Array.from({ length: 7 }, (_, index) => ember(index)),
    ...FLAMES.map((flame, depth) =>
      around(MIDDLE, 128, svgParts(flame), {
        scaleX: keys([0, 1], [8, 1.08], [15, 0.92], [24, 1]),
        scaleY: [...keys([0, 1], [8, 0.55], [15, 1.1]), ...flicker(1, 0.06 + depth * 0.04, 8)],
        rotation: flicker(0, 4 + depth * 2, depth % 2 ? 8 : 10),
      }),
    ),
  ],
}

const CONFETTI = { width: 400, height: 320, frames: 92, pieces: 84 }
const CONFETTI_COLORS = [
  palette['--palette-brand'],
  gold,
  known,
  sharedColors['--color-blue-500'],
  sharedColors['--color-pink-500'],
  sharedColors['--color-launch-surface'],
]
const CONFETTI_SHAPES = [
  'rect x="-7" y="-4" width="14" height="8" rx="1.5"',
  'circle r="4.5"',
  'rect x="-9" y="-2.5" width="18" height="5" rx="2.5"',
  'path d="M0 -9 Q1.6 -1.6 9 0 Q1.6 1.6 0 9 Q-1.6 1.6 -9 0 Q-1.6 -1.6 0 -9 Z"',
]

/** Thrown up from the middle, slowed by the air, and gone before it reaches an edge. */
function confettiPiece(index: number): Part {
  // Looks like chance, and is the same file each time it is drawn.
  const chance = (salt: number) => Math.abs(Math.sin(index * 12.9898 + salt * 78.233) * 43758.5) % 1
  const start = Math.round(chance(1) * 8)
  const end = CONFETTI.frames - Math.round(chance(2) * 22)
  const [across, up] = [(chance(3) * 2 - 1) * 180, 50 + chance(4) * 150]
  const fall = 35 + chance(5) * 25
  const sampled = (at: (seconds: number) => number): Keyframe[] =>
    Array.from({ length: Math.ceil((end - start) / 3) + 1 }, (_, step) => ({
      frame: start + step * 3,
      value: at((step * 3) / once.framesPerSecond),
      ease: 'linear',
    }))
  const thrown = (seconds: number) => 1 - Math.exp(-seconds * 5)
  const color = CONFETTI_COLORS[index % CONFETTI_COLORS.length]
  const shape = CONFETTI_SHAPES[Math.floor(chance(6) * CONFETTI_SHAPES.length)]
  return {
    opacity: 0,
    children: svgParts(`<${shape} fill="${color}"/>`),
    tracks: {
      x: sampled((s) => CONFETTI.width / 2 + across * thrown(s) + Math.sin(s * 4 + index) * 8),
      y: sampled((s) => 185 - up * thrown(s) + fall * s),
      rotation: sampled((s) => index * 40 + (chance(7) * 2 - 1) * 320 * s),
      scaleY: sampled((s) => Math.cos(s * (4 + chance(8) * 5))),
      opacity: keys([0, 0], [start + 1, 0], [start + 2, 1], [end - 16, 1], [end, 0]),
    },
  }
}

export const goalConfetti: Animation = {
  ...once,
  width: CONFETTI.width,
  height: CONFETTI.height,
  frames: CONFETTI.frames,
  parts: Array.from({ length: CONFETTI.pieces }, (_, index) => confettiPiece(index)),
}
