import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { PathUnit } from './usePathUnits'

const { node, companion } = COURSE_PATH_LAYOUT
/** The companion doesn't fill its cell. */
const COMPANION_AIR = 20

type Row = {
  unit: PathUnit
  index: number
  /** The track's width, and the free space between it and each edge of the screen. */
  width: number
  margin: number
}

/** A title stands away from its unit's picture, or else where there is more room. */
export function labelPlace({ unit, index, width, margin }: Row) {
  const { nodeX } = unit.track.rows[index]!
  const onRight = unit.art ? unit.art.side === 'left' : nodeX <= width / 2 + node.width / 4
  const toTrackEdge = onRight ? width - nodeX : nodeX
  const facesCompanion = onRight === (unit.unitIndex % 2 === 0) && index === unit.companionRow
  const beyond = facesCompanion ? COMPANION_AIR - companion.side - companion.cell : margin
  return { labelSide: onRight ? 'right' : 'left', labelRoom: toTrackEdge + beyond } as const
}
