/*
 * The drawing tools that the scene shares. SVG text, whether an emoji's or our own, is turned into
 * a sprite once and then drawn at any size, and small functions put shapes and sprites on a
 * canvas. `stamp` leaves the pen as it found it, while `oval` and `slab` leave their colour set.
 * Motion comes from functions of time, and variety from a function of a seed, so the same input
 * gives the same picture.
 */
import { tool } from '../tools.ts'

export type Pen = CanvasRenderingContext2D
export type Sprite = CanvasImageSource
export type Canvas = HTMLCanvasElement & { data(): Uint8Array }
export type Box = { x: number; y: number; width: number; height: number }

const skia = tool<{
  createCanvas(width: number, height: number): Canvas
  loadImage(png: Uint8Array): Promise<Sprite>
}>('@napi-rs/canvas')
const { Resvg } = tool<{
  Resvg: new (svg: string, options: object) => { render(): { asPng(): Uint8Array } }
}>('@resvg/resvg-js')
const { icons } = tool<{ icons: { icons: Record<string, { body: string }> } }>(
  '@iconify-json/fluent-emoji',
)

export const createCanvas = skia.createCanvas

/**
 * Keyed by the whole SVG text, so another size or box is another entry. It holds promises, so two
 * calls at once share one rendering. Entries stay as long as the process.
 */
const sprites = new Map<string, Promise<Sprite>>()

/** This box of a drawing, at so many pixels for each of its units. */
export function spriteOf(drawing: string, { x, y, width, height }: Box, scale: number) {
  const size = `width="${Math.round(width * scale)}" height="${Math.round(height * scale)}"`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="${x} ${y} ${width} ${height}">${drawing}</svg>`
  // System fonts are left out, so that a drawing cannot change with the machine's fonts.
  const sprite =
    sprites.get(svg) ??
    skia.loadImage(new Resvg(svg, { font: { loadSystemFonts: false } }).render().asPng())
  sprites.set(svg, sprite)
  return sprite
}

/**
 * An unknown name throws, so a misspelt picture stops the work and is not left out. The sprite is
 * 320 pixels square.
 */
export function emoji(name: string): Promise<Sprite> {
  const icon = icons.icons[name]
  if (!icon) throw new Error(`There is no picture called ${name}`)
  return spriteOf(icon.body, { x: 0, y: 0, width: 32, height: 32 }, 10)
}

/**
 * `x` and `y` are the middle of the picture, not its corner.
 */
export type Placement = { x: number; y: number; size: number; turn?: number; flip?: boolean }

/** Draws a square sprite around a point, turned by so many degrees. */
export function stamp(pen: Pen, sprite: Sprite, { x, y, size, turn = 0, flip }: Placement): void {
  pen.save()
  // The flip comes last and so acts first: the picture is mirrored in place and then turned.
  pen.translate(x, y)
  pen.rotate(radians(turn))
  pen.scale(flip ? -1 : 1, 1)
  pen.drawImage(sprite, -size / 2, -size / 2, size, size)
  pen.restore()
}

/**
 * Without a fourth number it is a circle.
 */
export function oval(
  pen: Pen,
  color: string,
  [x, y, rx, ry = rx]: [number, number, number, number?],
) {
  pen.fillStyle = color
  pen.beginPath()
  pen.ellipse(x, y, rx, ry, 0, 0, 2 * Math.PI)
  pen.fill()
}

export function slab(pen: Pen, color: string, box: [number, number, number, number], radius = 6) {
  pen.fillStyle = color
  pen.beginPath()
  pen.roundRect(...box, radius)
  pen.fill()
}

export const shadow = (pen: Pen, x: number, y: number, width: number) =>
  oval(pen, '#3a24101f', [x, y, width / 2, width / 13])

export const radians = (degrees: number) => (degrees * Math.PI) / 180

/** Between -1 and 1, there and back in so many seconds. */
export const swing = (time: number, period: number) => Math.sin((2 * Math.PI * time) / period)

/** Between 0 and 1, without a pattern to the eye, and always the same for the same number. */
export const scatter = (seed: number) => Math.abs(Math.sin(seed * 127.1 + 3.7) * 43_758.545) % 1
