// What the course's pictures are drawn with. All but `label` can be animated too.
import { palette, sharedColors } from '../../../src/ui/theme/colors.ts'

/**
 * White, gold and orange come from the application's theme and change with it; the others are
 * fixed here. The values go into SVG attributes as they are, so each has to be a colour that SVG
 * can read by itself.
 */
export const PAINT = {
  white: palette['--palette-white'],
  paper: '#fff5e6',
  sand: '#f3d9b1',
  wood: '#c98d55',
  bark: '#8a5a36',
  ink: '#4a3228',
  stone: '#b9c0c9',
  slate: '#6c7787',
  gold: sharedColors['--color-onboarding-gold'],
  orange: sharedColors['--color-onboarding-fox-fur'],
  red: '#e8493c',
  brick: '#bb391f',
  pink: '#ffa3ae',
  lime: '#9bd05e',
  green: '#4aa95a',
  pine: '#2f7d4f',
  ice: '#d6eeff',
  sky: '#7cc4f5',
  blue: '#3b86dd',
  navy: '#2b4a80',
  violet: '#9a72d9',
}

/**
 * Placed by its top left corner, unlike `oval` and `dot`. SVG caps the radius at half a side, so
 * half the height gives round ends.
 */
export const box = (x: number, y: number, w: number, h: number, radius: number, fill: string) =>
  `<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${radius}" fill="${fill}"/>`

/**
 * The radii are half the width and half the height, measured from the middle.
 */
export const oval = (x: number, y: number, rx: number, ry: number, fill: string) =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}"/>`

export const dot = (x: number, y: number, radius: number, fill: string) =>
  oval(x, y, radius, radius, fill)

/** Filled, with its corners rounded off. */
export const blob = (d: string, fill: string, rounding = 3) =>
  `<path d="${d}" fill="${fill}" stroke="${fill}" stroke-width="${rounding}" stroke-linejoin="round"/>`

/**
 * Without `fill="none"` SVG would fill the path black. The width grows and shrinks with an
 * enclosing `at`: 12 units inside a scale of 0.5 show as 6.
 */
export const line = (d: string, color: string, width = 4) =>
  `<path d="${d}" fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`

/** Centred on a point. */
export const label = (text: string, x: number, y: number, size: number, fill: string) =>
  `<text x="${x}" y="${y + size * 0.37}" font-size="${size}" fill="${fill}" text-anchor="middle" font-family="Noto Sans CJK JP, Hiragino Sans, sans-serif" font-weight="700">${text}</text>`

/**
 * Positive degrees turn clockwise, because y points down. The pivot is in the units outside the
 * parts' own transforms.
 */
export const turned = (degrees: number, x: number, y: number, ...parts: string[]) =>
  `<g transform="rotate(${degrees} ${x} ${y})">${parts.join('')}</g>`

/** Moves a drawing's top left corner to a point. */
export const at = (x: number, y: number, scale: number, ...parts: string[]) =>
  `<g transform="matrix(${scale} 0 0 ${scale} ${x} ${y})">${parts.join('')}</g>`

/** A drawing of 100 units that looks the other way. */
export const flipped = (part: string) => `<g transform="matrix(-1 0 0 1 100 0)">${part}</g>`

/**
 * Joins without an element around the parts, so order alone decides what covers what: later parts
 * lie on top.
 */
export const group = (...parts: string[]) => parts.join('')

/**
 * The path reaches 10 units from its own origin, so dividing by 10 makes `size` that reach and (x,
 * y) the middle. A size of 12 scales by 1.2.
 */
export const twinkle = (x: number, y: number, size: number, fill = PAINT.gold) =>
  at(
    x,
    y,
    size / 10,
    blob('M0 -10 Q1.4 -1.4 10 0 Q1.4 1.4 0 10 Q-1.4 1.4 -10 0 Q-1.4 -1.4 0 -10 Z', fill, 1),
  )
