/*
 * Composes the fox and the things into still scenes, stage pictures and mascot posters, and builds
 * the mascot animations from the same strings. `GREETING`, `floatingLeaf`, `katakanaCard` and
 * `sparks` are shared by stills and animations, so a change to one shows in both. For an
 * animation, `svgParts` converts a drawing and `around` gives it a pivot and tracks, whose values
 * `through` spreads evenly over the frames. Position tracks hold absolute places that start at the
 * pivot, and looping tracks end on the value they began with, so the loop doesn't jump. `through`
 * needs at least two values, since it divides by their number less one.
 */
import type { Animation, Keyframe } from '../animationFile.ts'
import { fox, FOX_COLORS, foxArms, foxBody, foxHead, foxTail, type FoxPose } from '../fox.ts'
import type { Picture } from '../pictures.ts'
import { around, svgParts } from '../svgParts.ts'
import { at, blob, box, dot, group, line, oval, PAINT, turned, twinkle } from './shapes.ts'
import * as things from './things.ts'

const { white, gold, red, green, blue, sky, ice, pink, brick, sand } = PAINT
/**
 * `as const` keeps the literal types that `FoxPose` asks for when this is spread into a pose;
 * otherwise both would widen to `string`.
 */
const HAPPY = { eyes: 'happy', mouth: 'open' } as const

/** The fox in a square of 100 units, like every other thing. */
const smallFox = (pose: FoxPose) => at(0, 0, 100 / 512, fox(pose))

/** With its tail behind it, so that what it leans to is on its right. */
const facingRight = (pose: FoxPose) => `<g transform="matrix(-1 0 0 1 100 0)">${smallFox(pose)}</g>`

/**
 * Puts the middle of a 100 unit thing at (256, 408) in the fox's own 512 units, whatever its
 * scale. The book at 1.9 starts at (161, 313) and is 190 wide, so its middle is 161 + 95 = 256
 * across.
 */
const held = (thing: string, scale: number) => at(256 - 50 * scale, 408 - 50 * scale, scale, thing)

/**
 * A bar 40 units wide with two bumps, all in one fill so that they merge into a single outline.
 * The bar's radius is half its height, which makes its ends fully round.
 */
const cloud = (x: number, y: number, scale: number, fill = white) =>
  at(x, y, scale, box(0, 10, 40, 13, 6.5, fill), dot(14, 11, 9, fill), dot(26, 10, 7, fill))

const GREETING = {
  parent: at(0, 6, 0.92, smallFox({ ...HAPPY, arms: 'cheer', tilt: 5 })),
  cub: at(74, 52, 0.46, smallFox({ tilt: -8 })),
  heart: at(84, 10, 0.3, things.heart),
}

/** Beside the track, 120 by 100 units each. Those that face a way are listed so in the application. */
const CHAPTER_SCENES: Record<string, string> = {
  'path-preview-greetings-poster.webp': group(GREETING.parent, GREETING.cub, GREETING.heart),
  'side-scenes/swallow-and-lamb.png':
    at(40, 20, 0.78, things.lamb) + at(2, -2, 0.5, things.swallow),
  'side-scenes/route-map.png': group(
    at(-4, 10, 0.88, facingRight({ tilt: -8 })),
    turned(8, 88, 66, at(58, 34, 0.6, things.map)),
  ),
  'side-scenes/blue-train.png': cloud(70, 6, 0.9, ice) + at(6, 2, 1.08, things.train),
  'side-scenes/fox-soccer.png': group(
    turned(6, 44, 92, at(-6, 2, 0.96, facingRight({ ...HAPPY, arms: 'cheer', tilt: -5 }))),
    line('M76 84 L83 80 M80 92 L88 87', sand, 2.5),
    at(84, 52, 0.34, things.football),
  ),
  'side-scenes/capybara-chopsticks.png': group(
    at(26, 4, 0.94, things.capybara),
    at(2, 54, 0.44, things.riceBowl),
    line('M20 70 L66 66 M21 75 L66 71', red, 2.5),
    oval(57, 70, 7, 6, PAINT.bark),
  ),
  'side-scenes/color-swatches.png': at(4, -12, 1.12, things.swatches),
  'side-scenes/tangerine.png': group(
    at(10, 4, 0.84, things.tangerine),
    turned(-14, 92, 76, at(68, 50, 0.48, things.tangerineSlice)),
  ),
  'side-scenes/fox-camera.png': group(
    at(0, 2, 0.96, facingRight({ eyes: 'happy', tilt: -7 })),
    turned(-8, 80, 70, at(56, 48, 0.44, things.camera)),
    twinkle(106, 42, 11),
    twinkle(113, 62, 5),
  ),
  'side-scenes/hill-photo.png': group(
    turned(12, 76, 54, at(40, 12, 0.76, things.photo(things.fuji))),
    turned(-9, 48, 52, at(6, 6, 0.86, things.photo(things.hills))),
  ),
  'side-scenes/rain-umbrella.png': group(
    turned(12, 64, 50, at(22, -4, 0.86, things.umbrella)),
    at(22, 40, 0.6, smallFox({ eyes: 'happy', arms: 'hold' })),
    ...[
      [12, 22],
      [8, 58],
      [112, 24],
      [104, 70],
      [92, 88],
    ].map(([x, y]) => things.drop(x!, y!, 0.8)),
  ),
  'side-scenes/capybara-boots.png': group(
    oval(62, 91, 54, 7, sky),
    at(10, -4, 0.96, things.capybara),
    at(34, 70, 0.24, things.boot),
    at(68.5, 70, 0.24, things.boot),
    things.drop(18, 78, 0.7),
    things.drop(108, 76, 0.7),
  ),
}

/** The fox's journey, 100 by 100 units each. */
const STAGES: Record<string, string> = {
  beginner: group(
    at(-6, 14, 0.88, facingRight({ ...HAPPY, tilt: -5 })),
    at(58, 56, 0.44, things.sprout),
    twinkle(88, 40, 6),
  ),
  basic: group(
    at(42, 14, 0.6, things.house),
    at(-4, 20, 0.82, facingRight({ eyes: 'down', arms: 'hold', held: held(things.openBook, 1.9) })),
  ),
  'intermediate-1': group(
    at(30, 4, 0.7, things.torii),
    at(-5, 26, 0.76, facingRight({ tilt: -5 })),
    at(58, 66, 0.36, things.suitcase),
  ),
  'intermediate-2': group(
    at(-5, 20, 0.82, facingRight({ mouth: 'open', arms: 'hold', held: held(things.teacup, 1.3) })),
    at(62, 6, 0.36, things.bubble('…', blue)),
    at(68, 44, 0.3, things.bubble('!', green)),
  ),
  advanced: group(
    dot(84, 20, 11, red),
    at(30, 14, 0.72, things.fuji),
    at(56, 12, 0.2, things.flag),
    at(-2, 22, 0.8, facingRight({ ...HAPPY, arms: 'cheer' })),
    at(19, 21, 0.38, things.scholarsCap),
    twinkle(84, 86, 6),
  ),
}

/** The companions' cell, in the fox's own units. */
const CELL = 640
/**
 * The fox is 512 units wide, so 64 centres it in the cell: 64 + 512 + 64 = 640. Its square ends at
 * 110 + 512 = 622, and the room above takes the leaf and the sparks. The keys have to stay `x` and
 * `y`, because the animations spread this object into a part.
 */
const FOX_PLACE = { x: 64, y: 110 }

/**
 * In the fox's units, where a negative y is still inside the cell once `FOX_PLACE` is added. The
 * turning point is close to the leaf's middle, and the animation uses the same (440, -10) as its
 * pivot; moving the leaf means changing both.
 */
const floatingLeaf = turned(-20, 440, -10, at(390, -60, 1.05, things.leaf))
/**
 * The character is drawn as strokes because a `label` can't be animated. The paws lie 82 units to
 * either side of the card's middle and come after the box, so they overlap its edges; poses that
 * hold this card ask for `arms: 'none'`, as it brings its own paws.
 */
const katakanaCard = group(
  box(176, 344, 160, 140, 24, blue),
  dot(174, 414, 20, FOX_COLORS.paw),
  dot(338, 414, 20, FOX_COLORS.paw),
  line('M216 378 L298 378 Q290 400 272 410 M254 400 Q256 436 228 452', white, 14),
)
/**
 * Kept apart from the fox so that the animation can fade them in on their own. They come before
 * the fox in the poster and in the animation, and so stay behind it.
 */
const sparks = group(
  twinkle(20, 130, 30),
  twinkle(496, 90, 36),
  blob('M-10 260 L10 250 L6 274 Z', pink, 8),
  dot(520, 200, 10, brick),
  dot(250, 20, 11, gold),
)

/**
 * Draws in the animations' cell and at the fox's place there, so a poster and its animation line
 * up. The hiragana poster's tilt of 6 is also the value at which the animated head starts and
 * ends.
 */
const companion = (name: string, drawing: string): Picture => ({
  file: `mascot/path/path-preview-${name}.webp`,
  width: 384,
  height: 384,
  draw: () =>
    `<svg viewBox="0 0 ${CELL} ${CELL}">${at(FOX_PLACE.x, FOX_PLACE.y, 1, drawing)}</svg>`,
})

/**
 * Drawings are finished strings by now, and `draw` only wraps them in a viewBox. The proportions
 * of width and height follow the viewBox, as otherwise the picture would get empty bands.
 */
export const SCENE_PICTURES: readonly Picture[] = [
  ...Object.entries(CHAPTER_SCENES).map(([file, drawing]) => ({
    file: `mascot/path/${file}`,
    width: 420,
    height: 350,
    // 420 / 120 and 350 / 100 are both 3.5 pixels per unit.
    draw: () => `<svg viewBox="0 0 120 100">${drawing}</svg>`,
  })),
  ...Object.entries(STAGES).map(([name, drawing]) => ({
    file: `course-stages/${name}.png`,
    width: 405,
    height: 405,
    // The foxes' squares end at y 102, for example 14 + 88 in `beginner`, so the box reaches down
    // to 104. The two units more on either side centre the drawing.
    draw: () => `<svg viewBox="-2 0 104 104">${drawing}</svg>`,
  })),
  companion('hiragana-fox-and-leaf-poster', fox({ tilt: 6 }) + floatingLeaf),
  companion('katakana-still', fox({ arms: 'none', held: katakanaCard })),
  companion('katakana-poster', sparks + fox({ ...HAPPY, arms: 'none', held: katakanaCard })),
]

/** Values at even distances over so many frames. */
const through = (frames: number, ...values: number[]): Keyframe[] =>
  values.map((value, index) => ({
    frame: Math.round((frames * index) / (values.length - 1)),
    value,
  }))

/**
 * For the two animations with a single fox; the greeting has its own size of 120 by 100. At 30
 * frames a second the hiragana loop of 120 frames takes four seconds and the katakana hops of 36
 * take 1.2. Seven values over those 36 frames fall on every sixth one.
 */
const cell = { width: CELL, height: CELL, framesPerSecond: 30 }

/** By file below `assets/`. */
export const COMPANION_ANIMATIONS: Record<string, Animation> = {
  // One sways, the other hops, and the heart beats between them.
  'mascot/path/path-preview-greetings.riv': {
    width: 120,
    height: 100,
    framesPerSecond: 30,
    frames: 72,
    loop: true,
    parts: [
      around(46, 94, svgParts(GREETING.parent), { rotation: through(72, 0, 4, -3, 0) }),
      around(97, 96, svgParts(GREETING.cub), { y: through(72, 96, 96, 88, 96, 91, 96, 96) }),
      around(99, 25, svgParts(GREETING.heart), {
        scaleX: through(72, 1, 1.2, 1, 1.2, 1),
        scaleY: through(72, 1, 1.2, 1, 1.2, 1),
      }),
    ],
  },
  // The leaf drifts to and fro, and the head follows it.
  'mascot/path/path-preview-hiragana.riv': {
    ...cell,
    frames: 120,
    loop: true,
    parts: [
      {
        ...FOX_PLACE,
        children: [
          around(330, 440, svgParts(foxTail(FOX_COLORS)), {
            rotation: through(120, 0, -9, 0, -9, 0),
          }),
          ...svgParts(foxBody(FOX_COLORS)),
          around(256, 330, svgParts(foxHead({})), { rotation: through(120, 6, -7, 6) }),
          ...svgParts(foxArms('rest', FOX_COLORS)),
          around(440, -10, svgParts(floatingLeaf), {
            x: through(120, 440, 70, 440),
            y: through(120, -10, 30, -20, 30, -10),
            rotation: through(120, 0, -70, 0),
          }),
        ],
      },
    ],
  },
  // Two hops of joy with the card, which end as the poster shows it.
  'mascot/path/path-preview-katakana.riv': {
    ...cell,
    frames: 36,
    loop: false,
    parts: [
      {
        ...FOX_PLACE,
        children: [
          { opacity: 0, tracks: { opacity: through(36, 0, 1, 1) }, children: svgParts(sparks) },
          around(256, 487, svgParts(fox({ ...HAPPY, arms: 'none', held: katakanaCard })), {
            y: through(36, 487, 487, 407, 487, 447, 487, 487),
            scaleY: through(36, 1, 0.9, 1.05, 0.93, 1.02, 0.97, 1),
          }),
        ],
      },
    ],
  },
}
