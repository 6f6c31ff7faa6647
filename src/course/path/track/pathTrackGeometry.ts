import { COURSE_PATH_LAYOUT } from '@/course/path/coursePathLayout'
import { PATH_UNIT } from '@/course/path/list/pathUnit'

/** The dashed track of the beginner level, which leaves room for pictures beside it. */
export const SECTION_TRACK = {
  /** How far successive nodes stand from the middle. The sequence runs on from unit to unit. */
  offsets: [
    0, -9, -17, -22, -18, -9, 2, 10, 17, 22, 16, 9, -2, -10, -20, -12, -6, 6, 12, 20, 12, 6,
  ],
  pitch: 94,
  /** The space above a unit's first node and below its last. */
  edge: 42,
  /** The same where a unit has one node only. */
  illustratedSingleEdge: 56,
  headingHeight: 44,
  strokeWidth: 3.5,
  dash: [4, 8],
} as const

type PathUnit = { readonly nodes: readonly { readonly id: string }[] }

/** Positions are in the level's coordinates: x across the track, y down through all units. */
export type PathUnitTrack = {
  rows: PathRowTrack[]
  markerTop: number
  markerHeight: number
  bottom: number
}

/** One lesson's stripe of the track. */
export type PathRowTrack = {
  top: number
  height: number
  path: string
  dashed: boolean
  /** The window of the track that the row draws, no wider than needed. */
  svgLeft: number
  svgWidth: number
  nodeX: number
  /** From the row's own top. */
  nodeY: number
}

type Point = { readonly x: number; readonly y: number }

const { node, track, cue } = COURSE_PATH_LAYOUT
const WIDEST_SWING = Math.max(...track.offsets)
const WIDEST_SECTION_SWING = Math.max(...SECTION_TRACK.offsets)
const NODE_DISTANCE = node.height + track.nodeGap

/** Places a level's nodes on its winding track, and cuts the track into one row for each of them. */
export function pathTrackGeometry(
  units: readonly PathUnit[],
  options: { width: number; focusNodeId?: string | null; dashed: boolean },
): PathUnitTrack[] {
  const { dashed } = options
  let top = 0
  let nodesBefore = 0
  return units.map(({ nodes }, index) => {
    const headingHeight = dashed ? SECTION_TRACK.headingHeight : PATH_UNIT.markerHeight
    const markerHeight = index === 0 ? 0 : headingHeight
    const start = top + markerHeight
    const edge = unitEdge(nodes.length, dashed)
    const centres = dashed
      ? placeDashed(nodes, { ...options, start, edge, nodesBefore })
      : placeSolid(nodes, { ...options, start, edge, mirrored: index % 2 === 1 })
    const last = centres.at(-1)
    const bottom = last ? last.y + edge : start
    const unit = {
      rows: cutIntoRows(centres, { ...options, start, bottom }),
      markerTop: top,
      markerHeight,
      bottom,
    }
    top = bottom
    nodesBefore += nodes.length
    return unit
  })
}

function unitEdge(nodeCount: number, dashed: boolean): number {
  if (!dashed) return track.rowHeight / 2
  return nodeCount === 1 ? SECTION_TRACK.illustratedSingleEdge : SECTION_TRACK.edge
}

type Placement = { width: number; focusNodeId?: string | null; start: number; edge: number }

/** How far a node's centre may lie from the middle without leaving the track. */
const reach = (width: number) => Math.max(0, Math.min(WIDEST_SWING, (width - node.width) / 2))

function fromMiddle(offset: number, width: number): number {
  const limit = reach(width)
  return width / 2 + Math.min(limit, Math.max(-limit, offset))
}

function placeDashed(
  nodes: PathUnit['nodes'],
  { width, focusNodeId, start, edge, nodesBefore }: Placement & { nodesBefore: number },
): Point[] {
  const { offsets, pitch } = SECTION_TRACK
  const scale = Math.min(width / 100, reach(width) / WIDEST_SECTION_SWING)
  let y = start
  return nodes.map(({ id }, index) => {
    y += (index === 0 ? edge : pitch) + cueRoom(id, focusNodeId)
    const offset = offsets[(nodesBefore + index) % offsets.length]! * scale
    return { x: fromMiddle(offset, width), y }
  })
}

/** Neighbours are equally far apart, so the wider the swing, the smaller the step down. */
function placeSolid(
  nodes: PathUnit['nodes'],
  { width, focusNodeId, start, edge, mirrored }: Placement & { mirrored: boolean },
): Point[] {
  let y = start
  let previousX = 0
  return nodes.map(({ id }, index) => {
    const isLast = index === nodes.length - 1
    const swing = isLast ? 0 : track.offsets[index % track.offsets.length]!
    const x = fromMiddle(mirrored ? -swing : swing, width)
    const step = index === 0 ? edge : Math.sqrt(NODE_DISTANCE ** 2 - (x - previousX) ** 2)
    y += step + cueRoom(id, focusNodeId)
    previousX = x
    return { x, y }
  })
}

const cueRoom = (nodeId: string, focusNodeId?: string | null) =>
  nodeId === focusNodeId ? cue.reserve : 0

/** Rows meet half-way between two nodes. */
function cutIntoRows(
  centres: readonly Point[],
  {
    width,
    dashed,
    start,
    bottom,
  }: { width: number; dashed: boolean; start: number; bottom: number },
): PathRowTrack[] {
  const curves = dashed ? [] : curvesBetween(centres)
  // Each row draws the whole dashed line, so that the dashes run on from row to row.
  const dashedPath = dashed ? lineThrough(centres) : ''
  const margin = (dashed ? SECTION_TRACK.strokeWidth : track.stroke) / 2 + 1
  return centres.map(({ x, y }, index) => {
    const before = centres[index - 1]
    const after = centres[index + 1]
    const top = before ? (before.y + y) / 2 : start
    const end = after ? (y + after.y) / 2 : bottom
    const touching = [curves[index - 1], curves[index]].filter((curve) => curve !== undefined)
    const reached = [
      x,
      ...[before, after].flatMap((neighbour) => (neighbour ? [neighbour.x] : [])),
      ...touching.flatMap(({ controlXs }) => controlXs),
    ]
    const svgLeft = Math.max(0, Math.floor(Math.min(...reached) - margin))
    const svgRight = Math.min(width, Math.ceil(Math.max(...reached) + margin))
    return {
      top,
      height: end - top,
      path: dashed ? dashedPath : touching.map(({ path }) => path).join(' '),
      dashed,
      svgLeft,
      svgWidth: Math.max(1, svgRight - svgLeft),
      nodeX: x,
      nodeY: y - top,
    }
  })
}

type Curve = { path: string; controlXs: number[] }

/** One curve from each node to the next. At a node it runs the way its two neighbours lie. */
function curvesBetween(centres: readonly Point[]): Curve[] {
  const leanings = centres.map((centre, index) => {
    const before = centres[index - 1] ?? centre
    const after = centres[index + 1] ?? centre
    return before === after ? 0 : (after.x - before.x) / (after.y - before.y)
  })
  return centres.slice(0, -1).map((from, index) => {
    const to = centres[index + 1]!
    const third = (to.y - from.y) / 3
    const leavingX = from.x + leanings[index]! * third
    const arrivingX = to.x - leanings[index + 1]! * third
    return {
      path: `M ${from.x} ${from.y} C ${leavingX} ${from.y + third} ${arrivingX} ${to.y - third} ${to.x} ${to.y}`,
      controlXs: [leavingX, arrivingX],
    }
  })
}

/** Bends at the nodes between the first and the last, and passes half-way between neighbours. */
function lineThrough(centres: readonly Point[]): string {
  const first = centres[0]
  const last = centres.at(-1)
  if (!first || !last || first === last) return ''
  const middles = centres.slice(1).map((centre, index) => {
    const before = centres[index]!
    return `${(before.x + centre.x) / 2} ${(before.y + centre.y) / 2}`
  })
  const bends = centres.slice(1, -1).map(({ x, y }, index) => `Q ${x} ${y} ${middles[index + 1]}`)
  return [`M ${first.x} ${first.y}`, `L ${middles[0]}`, ...bends, `L ${last.x} ${last.y}`].join(' ')
}
