/*
 * Builds the picture list of the course path: one picture per artwork id, a lesson drawing and two
 * status marks. The drawings are strings of SVG, laid out in squares of 100 units and put together
 * once, when the module loads. Chosen subjects and generated kana tiles are joined into one list
 * of id and drawing, and `sticker` wraps each of them only when its `draw` is called. The lesson
 * and the status marks bypass `sticker`, so they get no white edge. An id becomes a file name, so
 * renaming a key renames its picture.
 */
import type { Picture } from '../pictures.ts'
import { at, dot, flipped, group, label, line, PAINT, turned, twinkle } from './shapes.ts'
import * as things from './things.ts'

const { white, gold, orange, red, green, blue, violet, pine, navy, brick, slate } = PAINT
const { bubble, face, tile } = things

/** Something small at the upper right of the main thing. */
const withAside = (main: string, aside: string) => at(0, 20, 0.8, main) + at(52, 0, 0.48, aside)

/**
 * Two things at 0.66 overlap on the diagonal. The second starts at 34 and ends at 34 + 66 = 100,
 * so together they just fill the square; `front` comes last and covers the shared middle.
 */
const pair = (behind: string, front: string) => at(0, 0, 0.66, behind) + at(34, 34, 0.66, front)

/** By artwork id. */
const SUBJECTS: Record<string, string> = {
  'practice-theory': things.bulb,
  'practice-speaking': things.microphone,
  'practice-writing':
    things.sheet + label('あ', 46, 54, 42, brick) + at(42, 6, 0.58, things.pencil),
  'practice-review': things.circlingArrows,
  'practice-test': things.sheet + things.tick + at(60, 0, 0.38, things.star),
  'basic-1-greetings': withAside(face({ eyes: 'happy', mouth: 'open' }), bubble('!', green)),
  'basic-1-self-and-he': withAside(face(), bubble('私', blue)),
  'family-possession': withAside(things.house, things.heart),
  'animals-demonstratives': things.cat,
  'animals-fish-chicken-bird': at(0, -6, 0.7, things.swallow) + at(30, 38, 0.7, things.fish),
  'movement-go-return': things.signpost,
  'places-where': things.map,
  'transport-vehicles': things.train,
  'transport-companions': things.bicycle,
  'sports-practice': things.football,
  'adjectives-preferences': things.heart,
  'daily2-tools': things.riceBowl + things.chopsticks,
  'daily2-languages':
    at(0, -4, 0.68, bubble('あ', red)) + at(32, 36, 0.68, flipped(bubble('A', blue))),
  'colors-i': things.palette,
  'colors-nouns': at(1, -4, 0.98, things.swatches),
  'taste-savory': things.riceBall,
  'taste-fruit-drinks': things.tangerine,
  'food-and-eating': withAside(things.riceBowl, things.fish),
  'drinks-and-polite-prefix': things.teacup,
  'politeverbs-actions': things.camera,
  'politeverbs-play': things.gamepad,
  'wishes-nouns': at(4, 10, 0.88, things.star) + twinkle(86, 14, 12, violet),
  'wishes-actions': things.suitcase,
  'even-if-basics': things.umbrella + things.drop(76, 72, 1.4) + things.drop(16, 74, 1.4),
  'advice-requests': pair(bubble('?', violet), things.bulb),
  'time-clock': things.clock,
  'dates-weekdays': things.calendar,
  'numbers-one-four-ten': group(
    at(24, 0, 0.52, tile('1', red)),
    at(-1, 48, 0.52, tile('2', green)),
    at(49, 48, 0.52, tile('3', blue)),
  ),
  'teform-requests': bubble('て', green),
  'comparison-yori': things.scales,
  'reasons1-why': bubble('?', violet),
  'verb-past-experience': turned(-8, 50, 50, things.photo(dot(76, 24, 12, red) + things.fuji)),
  'reported-speech-opinion': withAside(face({ eyes: 'closed' }), bubble('…', slate)),
  'giving-things': things.gift,
  'conditional-actions': at(0, 0, 0.56, dot(50, 50, 42, gold)) + at(26, 26, 0.74, things.umbrella),
}

/** The first kana of each row, by the row's name. */
const ROWS = {
  a: 'あア',
  k: 'かカ',
  s: 'さサ',
  t: 'たタ',
  n: 'なナ',
  h: 'はハ',
  m: 'まマ',
  y: 'やヤ',
  r: 'らラ',
  'w-n': 'わワ',
  g: 'がガ',
  z: 'ざザ',
  d: 'だダ',
  b: 'ばバ',
  p: 'ぱパ',
}

/** A node shows the first of three rows, so the colour changes with every third. */
const ROW_COLORS = [red, green, blue, violet, pine, navy]

/**
 * Fifteen rows in two scripts give thirty pairs of id and drawing, in the same form as the entries
 * of `SUBJECTS`, so that both can be spread into one list. A key of `ROWS` becomes part of the id.
 */
const kanaRows = ['hiragana', 'katakana'].flatMap((script, scriptIndex) =>
  Object.entries(ROWS).map(([row, kana], index) => {
    // Katakana starts two colours further on, so a row never has the same colour in both scripts.
    // Its `b` row, index 13, gives (4 + 2) % 6 = 0 and wraps round to red; the remainder keeps the
    // index inside the list.
    const color = ROW_COLORS[(Math.floor(index / 3) + 2 * scriptIndex) % ROW_COLORS.length]!
    // The tile behind leans the other way, so its corners show. Gold marks hiragana and orange
    // katakana.
    const under = turned(9, 50, 50, at(6, 6, 0.9, tile('', scriptIndex ? orange : gold)))
    // Indexing takes one UTF-16 unit, the first for hiragana and the second for katakana, so a
    // voiced kana has to be written as one composed character.
    const over = turned(-5, 50, 50, at(4, 4, 0.92, tile(kana[scriptIndex]!, color)))
    return [`${script}-row-${row}`, under + over] as const
  }),
)

/** A white edge, as a sticker has: the picture lies on white, on orange and on the dark theme. */
function sticker(drawing: string): string {
  // The blurred outline is painted white and its alpha becomes 24a - 1.4, which is nothing below
  // about 0.06 and full from 0.1 on; that turns a soft haze into a firm edge. `feComposite` then
  // lays the drawing over it. The six spare units on each side give the edge room, and the filter
  // region has to cover the same area as the viewBox, or the edge is cut off.
  return `<svg viewBox="-6 -6 112 112">
    <filter id="edge" filterUnits="userSpaceOnUse" x="-6" y="-6" width="112" height="112">
      <feGaussianBlur in="SourceAlpha" stdDeviation="2.2"/>
      <feColorMatrix values="0 0 0 0 1  0 0 0 0 1  0 0 0 0 1  0 0 0 24 -1.4"/>
      <feComposite in="SourceGraphic"/>
    </filter>
    <g filter="url(#edge)">${drawing}</g>
  </svg>`
}

/**
 * `mark` is path data in the 100 units of the disc, stroked in white on top of it.
 */
const statusMark = (name: string, color: string, mark: string): Picture => ({
  file: `course-path-status/${name}.webp`,
  width: 76,
  height: 76,
  draw: () => `<svg viewBox="0 0 100 100">${dot(50, 50, 49, color)}${line(mark, white, 12)}</svg>`,
})

/**
 * Two pixels for each of the 112 units in the viewBox.
 */
const SIDE = 224

export const NODE_PICTURES: readonly Picture[] = [
  ...[...Object.entries(SUBJECTS), ...kanaRows].map(([id, drawing]) => ({
    file: `course-path/${id}.png`,
    width: SIDE,
    height: SIDE,
    draw: () => sticker(drawing),
  })),
  {
    // Stays a drawing, so it can count on neither filters nor fonts.
    file: 'course-path/lesson.svg',
    width: SIDE,
    height: SIDE,
    // The same margin as in `sticker` keeps the book at the scale of the other nodes.
    draw: () => `<svg viewBox="-6 -6 112 112">${things.openBook}</svg>`,
  },
  statusMark('complete', green, 'M28 52 L44 67 L72 36'),
  statusMark('skipped', slate, 'M42 28 L64 50 L42 72'),
]
