import { crc32, deflateSync } from 'node:zlib'

const MOST_COLOURS = 256

/**
 * A picture of plain areas as a PNG with a table of colours, which takes a quarter of the room. Those
 * that are left out belong to a few pixels at an edge, and get the nearest that is there.
 */
export function palettePng(rgba: Uint8Array, width: number, height: number): Uint8Array {
  const pixels = new Uint32Array(rgba.buffer, rgba.byteOffset, width * height)
  const counts = new Map<number, number>()
  for (const pixel of pixels) counts.set(pixel, (counts.get(pixel) ?? 0) + 1)
  const byUse = [...counts.keys()].sort((a, b) => counts.get(b)! - counts.get(a)!)
  const table = byUse.slice(0, MOST_COLOURS).map(channels)
  const places = new Map(byUse.map((pixel) => [pixel, nearest(table, channels(pixel))]))

  const rows = Buffer.alloc((width + 1) * height) // each row begins with its filter: none
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1)
      rows[y * (width + 1) + 1 + x] = places.get(pixels[y * width + x]!)!

  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, 3], 8) // eight bits for each pixel, which name a colour
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('PLTE', Buffer.from(table.flat())),
    chunk('IDAT', deflateSync(rows, { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

type Colour = [red: number, green: number, blue: number]

const channels = (pixel: number): Colour => [
  pixel & 0xff,
  (pixel >> 8) & 0xff,
  (pixel >> 16) & 0xff,
]

function nearest(table: readonly Colour[], [red, green, blue]: Colour): number {
  let found = { place: 0, distance: Infinity }
  for (const [place, [r, g, b]] of table.entries()) {
    const distance = (r - red) ** 2 + (g - green) ** 2 + (b - blue) ** 2
    if (distance < found.distance) found = { place, distance }
  }
  return found.place
}

function chunk(name: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(name), data])
  const around = Buffer.alloc(8)
  around.writeUInt32BE(data.length, 0)
  around.writeUInt32BE(crc32(body), 4)
  return Buffer.concat([around.subarray(0, 4), body, around.subarray(4)])
}
