// The backdrops. A landscape clip shows x from 73 to 503 and y from 0 to 468; a portrait one sees
// further up and down, and a walk further to the sides. Actors stand at y 432.
import { scatter } from './canvas.ts'

/**
 * Reaches from x -160 to 736 and from y -120 to 840. Whatever runs from side to side is measured
 * from it.
 */
export const WORLD = { x: -160, y: -120, width: 896, height: 960 }

/**
 * The drawing is SVG text in which later pieces cover earlier ones, so its parts are joined from
 * back to front.
 */
export type Place = {
  /** The sky shows wherever the drawing leaves the picture open. */
  drawing: string
  indoors?: boolean
  /** Pictures that stand in it: name, middle and size. */
  things?: [string, number, number, number][]
}

const rect = (fill: string, [x, y, width, height]: number[], radius = 0) =>
  `<rect fill="${fill}" x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}"/>`
/**
 * Without a fourth number it is a circle.
 */
const disc = (fill: string, [x, y, rx, ry = rx]: number[]) =>
  `<ellipse fill="${fill}" cx="${x}" cy="${y}" rx="${rx}" ry="${ry}"/>`
const path = (fill: string, d: string) => `<path fill="${fill}" d="${d}"/>`
/**
 * The default height runs past the bottom of the world from any start at -60 or below, so ground
 * needs only its upper edge.
 */
const band = (fill: string, y: number, height = 900) =>
  rect(fill, [WORLD.x, y, WORLD.width, height])
/**
 * `at` counts from 0, and the pieces are joined with nothing between them.
 */
const times = (count: number, draw: (at: number) => string) =>
  Array.from({ length: count }, (_, at) => draw(at)).join('')
/** Something again and again, from one side of the world to the other. */
const across = (step: number, draw: (x: number, at: number) => string) =>
  times(Math.ceil(WORLD.width / step) + 1, (at) => draw(WORLD.x + at * step, at))
/**
 * `scatter` stays below 1, so the index stays inside the list, which must not be empty. The same
 * seed picks the same colour on each run, which a random number would not.
 */
const pick = (colors: string[], seed: number) => colors[Math.floor(scatter(seed) * colors.length)]!

/**
 * The classroom's flags count through these by `at % 6`, so there must be at least six. The shop
 * appends two digits of opacity, so each has to stay a six-digit colour.
 */
const BRIGHT = ['#f08a7a', '#f6c667', '#7cc4a4', '#7fb2e5', '#b79ce0', '#f4a6c0']
const WOOD = '#b9835a'

/** A wall with a window in it, a skirting board and a floor of boards. */
function interior(wall: string, floor: string, [x = 0, y = 0, width = 0, height = 0]: number[]) {
  // No fill, or the frame would cover the view it surrounds.
  const frame = `fill="none" stroke="#fffaf2" stroke-linejoin="round"`
  // The even-odd rule makes the inner rectangle a hole, through which the sky shows. Stripes that
  // would cross it are left out: with a window from 300 to 460, those at 288, 352 and 416 are
  // missing. The bushes come before frame and sill, which hide their lower edge. The lines on the
  // floor lie at 384, 420, 460 and 504, further apart towards the viewer, which gives the floor
  // its depth.
  return `
    <path fill="${wall}" fill-rule="evenodd" d="M-160 -120 H736 V350 H-160 Z M${x} ${y} h${width} v${height} h${-width} Z"/>
    ${across(64, (left) => (left + 30 < x || left > x + width ? rect('#ffffff1c', [left, -120, 30, 470]) : ''))}
    ${times(5, (at) => disc('#8fcf9a', [x + 14 + ((width - 28) * at) / 4, y + height - 5, 14 + (at % 2) * 10, 10]))}
    <path ${frame} stroke-width="9" d="M${x} ${y} h${width} v${height} h${-width} Z"/>
    <path ${frame} stroke-width="5" d="M${x + width / 2} ${y} v${height}"/>
    ${rect('#fffaf2', [x - 12, y + height, width + 24, 10], 4)}
    ${band(floor, 350)}${band('#fffaf2', 338, 14)}${band('#0000000f', 352, 8)}
    ${times(10, (at) => band('#0000000d', 384 + at * (34 + at * 2), 2))}`
}

/**
 * Takes the same box as the window and has to follow `interior`, whose frame it covers. Each side
 * narrows from 52 at the top to 22 at the hem, which hangs 14 below the window, past the sill. The
 * rod comes last, over the upper edges.
 */
const curtains = (color: string, [x = 0, y = 0, width = 0, height = 0]: number[]) =>
  path(color, `M${x - 20} ${y - 12} h52 q-4 ${height * 0.6} -30 ${height + 26} h-22 Z`) +
  path(color, `M${x + width + 20} ${y - 12} h-52 q4 ${height * 0.6} 30 ${height + 26} h22 Z`) +
  rect(WOOD, [x - 28, y - 17, width + 56, 7], 3)

/**
 * `y` is where the cord ends: 16 gives a cord of 136 from the top of the world. The shade comes
 * after the bulb and hides its upper half.
 */
const lamp = (x: number, y: number, color: string) =>
  rect('#6b5546', [x - 1.5, -120, 3, y + 120]) +
  disc('#fff3c4', [x, y + 28, 9]) +
  path(color, `M${x - 30} ${y + 28} a30 30 0 0 1 60 0 Z`)

/**
 * `y` is the upper surface, so books given the same `y` stand on it.
 */
const shelf = (x: number, y: number, width: number) => rect(WOOD, [x, y, width, 8], 3)

/**
 * Each takes 15 units, 13 of them book, so five fill 73 and the library's eleven fill 163 of the
 * 172 behind them.
 */
const books = (x: number, y: number, count: number) =>
  times(count, (at) => {
    // From 34 to 50 high. The position is part of the seed, so that rows differ from one another.
    const height = 34 + scatter(x + y + at) * 16
    return rect(pick(BRIGHT, x + y * 3 + at), [x + at * 15, y - height, 13, height], 2)
  })

/**
 * `y` is the ground, and everything else is a share of `size`: at 100 the trunk is 18 wide and the
 * crown ends 193 above the ground. The light patch comes last, on top of the dark crown. The
 * leaves are given as dark, then light.
 */
const tree = (x: number, y: number, size: number, [dark = '', light = '']: string[]) =>
  rect('#9a6b4a', [x - size * 0.09, y - size, size * 0.18, size], 4) +
  disc(dark, [x - size * 0.42, y - size * 1.05, size * 0.46]) +
  disc(dark, [x + size * 0.42, y - size * 1.05, size * 0.46]) +
  disc(dark, [x, y - size * 1.35, size * 0.58]) +
  disc(light, [x - size * 0.14, y - size * 1.48, size * 0.36])

/**
 * Both layers end at y 400, so the ground drawn over them has to begin above that. In the places
 * below it begins at 335.
 */
const hills = (far: string, near: string) =>
  path(far, 'M-160 290 Q-20 190 130 270 T420 250 T736 260 V400 H-160 Z') +
  path(near, 'M-160 300 Q60 340 250 300 T736 310 V400 H-160 Z')

/**
 * Scatters 110 marks: every third is a flower, 37 in all, and the rest are tufts of grass.
 */
const meadow = (color: string, flowers: string[]) =>
  band(color, 335) +
  times(110, (at) => {
    // The seeds for x run from 0 to 109 and those for y from 200 to 309. With the same seed for
    // both, the marks would lie on one line.
    const [x, y] = [WORLD.x + scatter(at) * WORLD.width, 345 + scatter(at + 200) * 480]
    return at % 3
      ? path('#00000012', `M${x} ${y} l3 -10 l3 7 l4 -9 l2 12 Z`)
      : disc(pick(flowers, at), [x, y, 3.5])
  })

/**
 * Covers y 432, where the actors stand, from one side of the world to the other. It has to follow
 * the trees and the meadow to lie on top of them.
 */
const trail = (color: string) =>
  path(color, 'M-160 402 Q120 380 300 396 T736 392 V470 Q480 490 280 472 T-160 478 Z')

/**
 * A step of 58 makes 17 blocks, the last beyond the right edge, so no gap shows there. Their tops
 * lie between 130 and 240 and their feet between 370 and 480, which the ground of the street and
 * the station hides.
 */
const skyline = across(58, (x, at) => rect('#b9cfe6', [x, 130 + scatter(at) * 110, 52, 240], 4))

/**
 * Walls are 118 wide and the street sets a house every 132, which leaves 14 between them. A roof
 * reaches 8 past the wall on either side, so neighbouring roofs overlap by 2 and close the row.
 */
function house(x: number, at: number): string {
  // The wall's height is taken from this, so that every house ends at 350, where the pavement
  // begins. Roof, wall, awning and height use different offsets from `at`, so they do not change
  // in step.
  const top = 170 + scatter(at + 9) * 50
  const wall = pick(['#fbe6c8', '#f9d3c7', '#dcebd5', '#fff6e6', '#dbe3f5'], at + 2)
  return (
    rect(wall, [x, top, 118, 350 - top]) +
    path(pick(['#6f86a8', '#c4705f', '#5f8f88'], at), `M${x - 8} ${top + 2} l22 -32 h90 l22 32 Z`) +
    times(3, (pane) => rect('#a9d4ee', [x + 14 + pane * 33, top + 22, 24, 30], 3)) +
    rect(WOOD, [x + 16, 292, 30, 58], 3) +
    rect('#a9d4ee', [x + 58, 292, 46, 34], 3) +
    rect(pick(BRIGHT, at + 4), [x + 8, 274, 102, 12], 5)
  )
}

/**
 * The snow starts from the same flat top, 56 wide at y 112, as the mountain beneath it. Moving one
 * means moving the other.
 */
const fuji =
  path('#8fa9d6', 'M40 330 Q220 230 282 112 h56 Q400 230 580 330 Z') +
  path(
    '#ffffff',
    'M282 112 h56 Q354 144 378 174 l-26 -8 l-16 22 l-22 -22 l-24 22 l-14 -24 l-34 10 Q266 144 282 112 Z',
  )

/**
 * Dark first, then light, as `tree` takes them. The pink and red pairs also serve as flower
 * colours, where the order means nothing.
 */
const GREEN = ['#5fb57a', '#7fcb8f']
const PINK = ['#f6b3cb', '#fcd3e1']
const RED = ['#e8794a', '#f5a556']
/**
 * A tree every 205 units, 92 to 126 in size. They stand at 345, just below the meadow's upper edge
 * at 335, so that no trunk ends in the air.
 */
const grove = (leaves: string[]) =>
  across(205, (x, at) => tree(x + 50, 345, 92 + scatter(at) * 34, leaves))

/**
 * The keys are the words by which a scene names its place. Rooms start from `interior`, except
 * that the office draws its towers first, so that they show through the window. Outdoors, hills
 * come before ground, ground before trees and trees before the path. `things` are placed by their
 * middle, so one on a shelf sits about half its size above it: the room's plant, 50 in size at y
 * 127, ends at 152 on a shelf at 150.
 */
export const PLACES: Record<string, Place> = {
  room: {
    indoors: true,
    drawing:
      interior('#fbe3c4', '#e2b384', [300, 70, 160, 140]) +
      curtains('#8fc7b1', [300, 70, 160, 140]) +
      shelf(100, 150, 130) +
      books(108, 150, 5) +
      disc('#f3a493', [288, 440, 235, 50]) +
      disc('#f8c3b3', [288, 440, 200, 38]),
    things: [['potted-plant', 208, 127, 50]],
  },
  bedroom: {
    indoors: true,
    drawing:
      interior('#d9d6f3', '#d6b08f', [130, 60, 170, 130]) +
      curtains('#f6c667', [130, 60, 170, 130]) +
      shelf(365, 150, 120) +
      disc('#b7c9ee', [288, 440, 235, 48]),
    things: [
      ['teddy-bear', 398, 126, 54],
      ['framed-picture', 455, 129, 46],
    ],
  },
  kitchen: {
    indoors: true,
    drawing:
      interior('#d6efe3', '#ecd2a8', [120, 70, 150, 120]) +
      across(
        84,
        (x) => rect('#fff8ec', [x + 2, 262, 80, 92], 4) + rect(WOOD, [x + 30, 276, 24, 5], 2),
      ) +
      band(WOOD, 250, 14) +
      shelf(325, 130, 165),
    things: [
      ['teapot', 355, 108, 50],
      ['honey-pot', 410, 110, 44],
      ['jar', 460, 110, 44],
    ],
  },
  cafe: {
    indoors: true,
    drawing:
      interior('#f3d2b6', '#dcc3a2', [110, 95, 356, 150]) +
      across(34, (x) => rect('#8a5a3c', [x, 280, 32, 60], 2)) +
      times(10, (at) =>
        path(at % 2 ? '#fff6e6' : '#d9604f', `M${98 + at * 38} 80 h38 v24 a19 15 0 0 1 -38 0 Z`),
      ) +
      lamp(170, 16, '#3f6f68') +
      lamp(406, 16, '#3f6f68'),
    things: [['potted-plant', 290, 222, 54]],
  },
  classroom: {
    indoors: true,
    drawing:
      interior('#f6efd2', '#d9ac78', [440, 70, 150, 170]) +
      rect(WOOD, [92, 72, 316, 176], 8) +
      rect('#3f7263', [101, 81, 298, 156], 4) +
      times(3, (at) => rect('#ffffff70', [124, 108 + at * 26, 150 - at * 36, 5], 2)) +
      `<path fill="none" stroke="#fbe08a" stroke-width="4" stroke-linejoin="round" d="M340 100 l9 20 l22 2 l-17 14 l6 22 l-20 -12 l-20 12 l6 -22 l-17 -14 l22 -2 Z"/>` +
      across(40, (x, at) => path(BRIGHT[at % 6]!, `M${x} 18 h34 l-17 28 Z`)),
  },
  library: {
    indoors: true,
    drawing:
      interior('#efdcc0', '#bd8f68', [236, 60, 104, 170]) +
      [20, 366]
        .map(
          (x) =>
            rect('#8a5a3c', [x, 40, 190, 312], 6) +
            times(
              4,
              (row) =>
                rect('#6d452e', [x + 9, 52 + row * 74, 172, 62]) +
                books(x + 13, 114 + row * 74, 11),
            ),
        )
        .join(''),
  },
  office: {
    indoors: true,
    drawing:
      across(46, (x, at) => rect('#a9c2df', [x, 130 + scatter(at) * 70, 40, 200], 3)) +
      interior('#dde6ef', '#a9b8c9', [110, 60, 356, 180]) +
      times(3, (at) => rect('#fffaf2cc', [110, 68 + at * 11, 356, 7])) +
      rect('#8496ad', [440, 268, 90, 86], 5) +
      times(2, (at) => rect('#c3d0df', [448, 276 + at * 38, 74, 32], 3)),
    things: [['potted-plant', 92, 312, 90]],
  },
  shop: {
    indoors: true,
    drawing:
      interior('#fff1cf', '#dfe4dc', [560, 90, 150, 150]) +
      rect('#f1dcae', [40, 96, 496, 244], 6) +
      times(
        3,
        (row) =>
          shelf(40, 166 + row * 76, 496) +
          times(15, (at) =>
            rect(
              `${pick(BRIGHT, row * 7 + Math.floor(at / 3))}b0`,
              [52 + at * 32, 128 + row * 76, 24, 38],
              (at + row) % 6 < 3 ? 3 : 10,
            ),
          ),
      ) +
      across(48, (x, at) =>
        path(at % 2 ? '#ffffff' : '#63b58a', `M${x} -120 h48 V56 a24 20 0 0 1 -48 0 Z`),
      ),
  },
  park: {
    drawing:
      hills('#b5dfb5', '#9bd49c') +
      meadow('#8ccb84', ['#ffffff', '#fbe08a']) +
      grove(GREEN) +
      trail('#f1deb4'),
  },
  blossoms: {
    drawing: hills('#d6e6c6', '#b6dca4') + meadow('#a3d592', PINK) + grove(PINK) + trail('#f8e6d2'),
  },
  maples: {
    drawing: hills('#ecc88e', '#dfb06c') + meadow('#cdbb6e', RED) + grove(RED) + trail('#f0d9ac'),
  },
  snowfield: {
    drawing:
      hills('#dce8f6', '#edf4fb') +
      band('#f8fbff', 335) +
      grove(['#d3e4f0', '#ffffff']) +
      trail('#e4eef8'),
  },
  mountains: {
    drawing:
      fuji +
      hills('#8fc79e', '#74b884') +
      meadow('#97cf84', ['#ffffff', '#f4a6c0']) +
      across(150, (x) =>
        path('#478f6a', `M${x} 345 l26 -84 l26 84 Z M${x + 40} 345 l18 -56 l18 56 Z`),
      ),
  },
  farm: {
    drawing:
      hills('#c4e0a2', '#e9d582') +
      meadow('#a5d47f', ['#ffffff', '#f6c667']) +
      across(44, (x) => rect('#fffaf2', [x, 292, 11, 58], 5)) +
      band('#fffaf2', 304, 7) +
      band('#fffaf2', 328, 7),
    things: [['house-with-garden', 130, 232, 84]],
  },
  street: {
    drawing:
      skyline +
      across(132, house) +
      band('#e6ddd0', 350) +
      across(70, (x) => path('#00000010', `M${x} 350 h3 l-24 110 h-3 Z`)) +
      band('#cfc4b4', 458, 10) +
      band('#8d94a3', 468) +
      across(110, (x) => rect('#ffffffb0', [x, 570, 60, 9], 3)),
  },
  station: {
    drawing:
      skyline +
      band('#9aa3b0', 320) +
      across(
        300,
        (x) =>
          rect('#f4f6f8', [x, 196, 292, 136], 18) +
          rect('#4fb286', [x, 286, 292, 16]) +
          times(4, (at) => rect('#8cc3e6', [x + 20 + at * 67, 220, 52, 50], 8)),
      ) +
      band('#ddd8cf', 340) +
      band('#f6c945', 356, 13) +
      across(330, (x) => rect('#7087a3', [x + 250, 40, 14, 306])) +
      band('#5b7290', -120, 166) +
      band('#8aa1bd', 40, 12),
  },
  beach: {
    drawing:
      path('#7fb9a6', 'M380 252 Q460 190 560 252 Z') +
      band('#4fb3dd', 250) +
      band('#6fcbe3', 295) +
      times(26, (at) =>
        rect(
          '#ffffff80',
          [WORLD.x + scatter(at) * WORLD.width, 260 + scatter(at + 50) * 70, 34, 3],
          2,
        ),
      ) +
      across(90, (x) => disc('#ffffff', [x, 358, 62, 15])) +
      across(90, (x) => disc('#f7e3b5', [x + 20, 372, 70, 16])) +
      band('#f7e3b5', 372),
    things: [
      ['palm-tree', 84, 280, 200],
      ['spiral-shell', 470, 500, 36],
    ],
  },
  shrine: {
    drawing:
      hills('#9fcdb0', '#7dba94') +
      grove(['#4f9c74', '#69b386']) +
      band('#e8dfcf', 335) +
      path('#d3cabb', 'M240 335 h96 L500 840 H76 Z') +
      rect('#e0503c', [188, 130, 20, 216]) +
      rect('#e0503c', [368, 130, 20, 216]) +
      rect('#e0503c', [164, 166, 248, 15]) +
      path('#e0503c', 'M152 116 Q288 134 424 116 l-6 22 Q288 150 158 138 Z') +
      path('#40363a', 'M140 98 Q288 122 436 98 l-8 20 Q288 136 148 118 Z'),
    things: [
      ['red-paper-lantern', 232, 204, 46],
      ['red-paper-lantern', 344, 204, 46],
    ],
  },
}
