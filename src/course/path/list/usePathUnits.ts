import { useMemo } from 'react'
import { useWindowDimensions } from 'react-native'
import type { CourseLevel, PathNode, PathSection } from '@/course/model/courseDirectory'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import { pathTrackGeometry, type PathUnitTrack } from '../track/pathTrackGeometry'
import { companionRow } from '../track/pathPreviewScenes'
import { placeChapterArt, type ChapterArtPlacement } from '../track/placeChapterArt'

/** The one level with the dashed track and pictures beside it. */
const ILLUSTRATED_LEVEL = 'mivelo-basic:beginner'

/** A chapter as a section of the list, with its place on the track. */
export type PathUnit = PathSection & {
  key: string
  data: readonly PathNode[]
  unitIndex: number
  track: PathUnitTrack
  art?: ChapterArtPlacement
  /** The row with the animated companion beside it. */
  companionRow?: number
}

export type PathUnitsLayout = ReturnType<typeof usePathUnits>

const { side, track } = COURSE_PATH_LAYOUT
/** What a screen shows from the learner's node on. */
const CELLS_BELOW = 10

export function usePathUnits(
  level: CourseLevel | undefined,
  { focusNodeId }: { focusNodeId: string | null },
) {
  const { width: windowWidth, fontScale } = useWindowDimensions()
  const width = Math.max(1, Math.min(track.maxWidth, windowWidth - 2 * side))
  return useMemo(() => {
    const sections = level?.sections ?? []
    const illustrated = level?.id === ILLUSTRATED_LEVEL
    const tracks = pathTrackGeometry(sections, { width, focusNodeId, dashed: illustrated })
    const units = sections.map((section, unitIndex): PathUnit => {
      const track = tracks[unitIndex]!
      const art = illustrated ? placeChapterArt(section, track.rows, width) : undefined
      return {
        ...section,
        key: section.id,
        data: section.nodes,
        unitIndex,
        track,
        art,
        companionRow: illustrated ? undefined : companionRow(section),
      }
    })
    // Larger letters make the headings grow, and only measuring tells by how much.
    const cells = illustrated && fontScale <= 1 ? tracks.flatMap(cellLayouts) : undefined
    return {
      units,
      width,
      illustrated,
      cells,
      // Without their heights, the list reaches no row before all above it have been drawn.
      firstCells: cells ? undefined : cellsUpTo(units, focusNodeId),
      unitByHeadingCell: headingCells(units),
    }
  }, [level, width, focusNodeId, fontScale])
}

/** The list counts a heading, the rows and an empty end for each unit. */
function cellLayouts({ markerTop, markerHeight, rows, bottom }: PathUnitTrack) {
  return [
    { offset: markerTop, length: markerHeight },
    ...rows.map(({ top, height }) => ({ offset: top, length: height })),
    { offset: bottom, length: 0 },
  ]
}

function cellsUpTo(units: readonly PathUnit[], nodeId: string | null): number | undefined {
  let cells = 0
  for (const { nodes } of units) {
    const row = nodes.findIndex(({ id }) => id === nodeId)
    if (row >= 0) return cells + row + CELLS_BELOW
    cells += nodes.length + 2
  }
  return undefined
}

function headingCells(units: readonly PathUnit[]): ReadonlyMap<number, number> {
  const unitByCell = new Map<number, number>()
  let cell = 0
  for (const { unitIndex, nodes } of units) {
    unitByCell.set(cell, unitIndex)
    cell += nodes.length + 2
  }
  return unitByCell
}
