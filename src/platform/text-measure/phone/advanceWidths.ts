/** How wide a font's characters are, in shares of the type size. What the font lacks has no width. */
export function readAdvanceWidths(font: Uint8Array): (codePoint: number) => number | undefined {
  const view = new DataView(font.buffer, font.byteOffset, font.byteLength)
  const tables = new Map<string, number>()
  for (let entry = 12; entry < 12 + 16 * view.getUint16(4); entry += 16) {
    const name = String.fromCharCode(...font.subarray(entry, entry + 4))
    tables.set(name, view.getUint32(entry + 8))
  }
  const at = (table: string) => {
    const offset = tables.get(table)
    if (offset === undefined) throw new Error(`The font has no table "${table}".`)
    return offset
  }
  const unitsPerEm = view.getUint16(at('head') + 18)
  const lastWidth = view.getUint16(at('hhea') + 34) - 1 // all further glyphs are as wide
  const [widths, characters] = [at('hmtx'), segmentMap(view, at('cmap'))]
  return (codePoint) => {
    const glyph = glyphOf(view, characters, codePoint)
    if (glyph === 0) return undefined
    return view.getUint16(widths + 4 * Math.min(glyph, lastWidth)) / unitsPerEm
  }
}

/** Each font has a map of this format for the characters of all usual scripts. */
function segmentMap(view: DataView, cmap: number): number {
  for (let entry = cmap + 4; entry < cmap + 4 + 8 * view.getUint16(cmap + 2); entry += 8) {
    const map = cmap + view.getUint32(entry + 4)
    if (view.getUint16(map) === 4) return map
  }
  throw new Error('The font has no map of its characters.')
}

function glyphOf(view: DataView, map: number, codePoint: number): number {
  const size = view.getUint16(map + 6) // of one of its four columns, in bytes
  const ends = map + 14
  for (let segment = 0; segment < size; segment += 2) {
    if (view.getUint16(ends + segment) < codePoint) continue
    const start = view.getUint16(ends + 2 + size + segment)
    if (start > codePoint) return 0
    const delta = view.getUint16(ends + 2 + 2 * size + segment)
    const offsetAt = ends + 2 + 3 * size + segment
    const offset = view.getUint16(offsetAt)
    if (offset === 0) return (codePoint + delta) & 0xffff
    const glyph = view.getUint16(offsetAt + offset + 2 * (codePoint - start))
    return glyph === 0 ? 0 : (glyph + delta) & 0xffff
  }
  return 0
}
