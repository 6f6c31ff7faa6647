import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import { PATH_CHAPTER_SCENES, type PathChapterScene } from './pathChapterScenes'
import type { PathRowTrack } from './pathTrackGeometry'

/** `left` and `top` are measured in the row that hosts the picture. It may reach beyond that row. */
export type ChapterArtPlacement = PathChapterScene & {
  rowIndex: number
  side: 'left' | 'right'
  left: number
  top: number
  width: number
  height: number
}

/** From a node's centre: its ring, and a little air. */
const CLEARANCE = COURSE_PATH_LAYOUT.node.ring.size / 2 + 6
const EDGE = 8
const VERTICAL_AIR = 14
const HEIGHT_RATIO = 0.8

/** Puts a unit's picture on the side of the track that has more room, if that is enough. */
export function placeChapterArt(
  unit: { id: string },
  rows: readonly Pick<PathRowTrack, 'top' | 'height' | 'nodeX'>[],
  trackWidth: number,
): ChapterArtPlacement | undefined {
  const scene = Object.hasOwn(PATH_CHAPTER_SCENES, unit.id) && PATH_CHAPTER_SCENES[unit.id]
  const [first, last] = [rows[0], rows.at(-1)]
  if (!scene || !first || !last) return undefined
  const { minWidth = 76, maxWidth = 148, center = 0.5 } = scene
  const span = last.top + last.height - first.top

  const xs = rows.map(({ nodeX }) => nodeX)
  const rightStart = Math.max(...xs) + CLEARANCE
  const left = { side: 'left', start: EDGE, room: Math.min(...xs) - CLEARANCE - EDGE } as const
  const right = { side: 'right', start: rightStart, room: trackWidth - EDGE - rightStart } as const
  const { side, start, room } = right.room > left.room ? right : left
  const width = Math.min(maxWidth, room, (span - VERTICAL_AIR) / HEIGHT_RATIO)
  if (width < minWidth) return undefined

  const height = Math.round(width * HEIGHT_RATIO)
  const middle = first.top + span * center
  const rowIndex = rows.findIndex((row) => row.top + row.height > middle)
  const top = middle - rows[rowIndex]!.top - height / 2
  return { ...scene, rowIndex, side, left: start + (room - width) / 2, top, width, height }
}
