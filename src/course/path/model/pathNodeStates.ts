import type { PathNode, PathSection, PathSession } from '@/course/model/courseDirectory'
import { pathSessions } from '@/course/model/courseOutline'
import { courseSubject } from '../artwork/courseArtwork'
import { isRemaining, type ShownPath } from './shownPath'

export type PathNodeStatus = 'done' | 'available' | 'skipped' | 'upcoming'

export type PathNodeState = {
  status: PathNodeStatus
  action: 'repeat' | 'start'
  /** The share of its lessons that are done. */
  progress: number
  finishedSessions: number
  totalSessions: number
  /** The first lesson that is neither done nor skipped, counted from 1. */
  nextSession?: number
  subtitle: string
  /** The lesson that stands for the node isn't published yet. */
  lessonPending: boolean
  /** The chapter guide has something to show of it. */
  previewable: boolean
  hasSkippedLesson: boolean
  /** A done node and the current one have a start button instead. */
  lessonChoices?: readonly PathLessonChoice[]
  /** Without one, the node shows the icon of its kind. */
  artwork?: number
}

export type PathLessonChoice = {
  id: string
  title: string
  status: Exclude<PathNodeStatus, 'available'>
  pending: boolean
}

/** By node id, in the order of the path. */
export type PathNodeStates = ReadonlyMap<string, PathNodeState>

export function pathNodeStates(path: ShownPath): PathNodeStates {
  const nodes = path.sections.flatMap((section) => section.nodes)
  return new Map(nodes.map((node) => [node.id, nodeState(path, node)]))
}

/** For a node that has no state in its level. */
export const unknownNodeState = ({ subtitle = '' }: PathNode): PathNodeState => ({
  status: 'available',
  action: 'start',
  progress: 0,
  finishedSessions: 0,
  totalSessions: 1,
  subtitle,
  lessonPending: false,
  previewable: false,
  hasSkippedLesson: false,
})

/** The lesson behind a node's start button. An upcoming node has none. */
export function startLessonOf(path: ShownPath, nodeId: string): string | undefined {
  const sessions = path.slots.filter((slot) => slot.nodeId === nodeId)
  if (sessions.length === 0) return undefined
  const status = nodeStatus(path, { nodeId, sessions })
  if (status === 'upcoming') return undefined
  if (status === 'available') return path.current?.lessonId
  const open = ({ lessonId }: PathSession) =>
    path.published.has(lessonId) && (status === 'done' || !path.completed.has(lessonId))
  return (sessions.find(open) ?? sessions[0])?.lessonId
}

/** A chapter has the picture of its first ordinary lesson. */
export function sectionArtwork({ nodes }: PathSection, states: PathNodeStates): number | undefined {
  const node = nodes.find(({ kind }) => kind === 'practice') ?? nodes[0]
  return node && states.get(node.id)?.artwork
}

function nodeState(path: ShownPath, node: PathNode): PathNodeState {
  const sessions = pathSessions(node, path.outline.sessionsByNodeId)
  const status = nodeStatus(path, { nodeId: node.id, sessions })
  const isPublished = ({ lessonId }: PathSession) => path.published.has(lessonId)
  const finishedSessions = sessions.filter(({ lessonId }) => path.completed.has(lessonId)).length
  const nextIndex = sessions.findIndex((session) => isRemaining(path, session))
  const representative =
    (status === 'done' ? sessions.find(isPublished) : sessions[nextIndex]) ?? sessions[0]!
  const lesson = path.published.get(representative.lessonId)
  const hasChoices = status === 'skipped' || status === 'upcoming'
  return {
    status,
    action: status === 'done' ? 'repeat' : 'start',
    progress: finishedSessions / sessions.length,
    finishedSessions,
    totalSessions: sessions.length,
    nextSession: nextIndex < 0 ? undefined : nextIndex + 1,
    subtitle: representative.subtitle ?? '',
    lessonPending: !lesson,
    previewable: sessions.some(isPublished),
    hasSkippedLesson: holdsSkippedLesson(path, sessions),
    lessonChoices: hasChoices ? lessonChoices(path, { node, sessions }) : undefined,
    artwork: courseSubject(node.artworkId ? undefined : lesson, node.kind, node.artworkId),
  }
}

function nodeStatus(
  path: ShownPath,
  { nodeId, sessions }: { nodeId: string; sessions: readonly PathSession[] },
): PathNodeStatus {
  if (sessions.every(({ lessonId }) => path.completed.has(lessonId))) return 'done'
  if (nodeId === path.current?.nodeId) return 'available'
  const isPassed = !sessions.some((session) => isRemaining(path, session))
  return isPassed && holdsSkippedLesson(path, sessions) ? 'skipped' : 'upcoming'
}

function lessonChoices(
  path: ShownPath,
  { node, sessions }: { node: PathNode; sessions: readonly PathSession[] },
): PathLessonChoice[] {
  return sessions.map(({ lessonId, subtitle }) => {
    const lesson = path.published.get(lessonId)
    return {
      id: lessonId,
      title: subtitle || (sessions.length > 1 && lesson?.title) || node.title,
      status: lessonStatus(path, lessonId),
      pending: !lesson,
    }
  })
}

const holdsSkippedLesson = (path: ShownPath, sessions: readonly PathSession[]) =>
  sessions.some(({ lessonId }) => lessonStatus(path, lessonId) === 'skipped')

/** A lesson that isn't published can't be caught up on, so it doesn't count as skipped. */
function lessonStatus(path: ShownPath, lessonId: string): PathLessonChoice['status'] {
  if (path.completed.has(lessonId)) return 'done'
  return path.skipped.has(lessonId) && path.published.has(lessonId) ? 'skipped' : 'upcoming'
}
