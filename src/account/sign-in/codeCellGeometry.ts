export const CODE_LENGTH = 6
const CODE_CELL_GAP = 10

/**
 * Where one of the six cells of a code stands in its row. All are equally wide in whole device
 * pixels; what doesn't divide stays empty at the row's end.
 */
export function codeCellGeometry(width: number, index: number, scale = 1) {
  const gaps = CODE_LENGTH - 1
  const pixels = Math.round(width * scale) - Math.round(CODE_CELL_GAP * scale) * gaps
  const cell = Math.floor(pixels / CODE_LENGTH) / scale
  const left = index * (cell + CODE_CELL_GAP)
  return { left, right: left + cell, center: left + cell / 2 }
}
