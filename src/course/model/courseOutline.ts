/*
 * Turns a course directory into the path as it is shown and tells which lessons stand behind a
 * node. Folding rows drops nodes, so their lessons are kept in a map under the id of the node that
 * remains. That map has to travel with the folded directory: without it, such a node yields the
 * lesson of its first row alone.
 */
import type {
  CourseDirectory,
  CourseLevel,
  PathNode,
  PathSection,
  PathSession,
} from './courseDirectory'

/** The directory as the learner walks it: rows of kana that one review covers share a node. */
export type CourseOutline = { directory: CourseDirectory; sessionsByNodeId: SessionsByNodeId }
export type SessionsByNodeId = ReadonlyMap<string, readonly PathSession[]>

export type CourseStageEntry = Omit<CourseLevel, 'sections' | 'entryDescription'> & {
  chapterCount?: number
}

export function courseOutlinePath(directory: CourseDirectory): CourseOutline {
  const sessionsByNodeId = new Map<string, readonly PathSession[]>()
  const courses = directory.courses.map((course) => ({
    ...course,
    levels: course.levels.map((level) => ({
      ...level,
      sections: level.sections.map((section) => foldRows(section, sessionsByNodeId)),
    })),
  }))
  return { directory: { ...directory, courses }, sessionsByNodeId }
}

/** The lessons of a node, at least one. */
export function pathSessions(
  node: PathNode,
  sessionsByNodeId?: SessionsByNodeId,
): readonly PathSession[] {
  // Sessions of the node itself win over folded ones; a plain node stands for one lesson.
  return node.sessions ?? sessionsByNodeId?.get(node.id) ?? [ownSession(node)]
}

export function pathSessionCompleted(
  { lessonId }: PathSession,
  completed: ReadonlySet<string>,
): boolean {
  return completed.has(lessonId)
}

/** The index of the first lesson that is neither done nor skipped, or -1. */
export function currentPathSessionIndex(
  sessions: readonly PathSession[],
  completed: ReadonlySet<string>,
  skipped: ReadonlySet<string>,
): number {
  return sessions.findIndex(
    (session) => !pathSessionCompleted(session, completed) && !skipped.has(session.lessonId),
  )
}

export function courseStages(
  directory: CourseDirectory,
): { id: string; title: string; levels: CourseStageEntry[] }[] {
  return directory.courses.map(({ id, title, levels }) => ({
    id,
    title,
    levels: levels.map(stageEntry),
  }))
}

function stageEntry(level: CourseLevel): CourseStageEntry {
  const { id, title, subtitle, artworkId, courseCount, sections } = level
  // A single node with sessions is enough for the level to count its sections as chapters;
  // otherwise the key is left out altogether.
  const hasChapters = sections.some(({ nodes }) => nodes.some(({ sessions }) => sessions))
  return {
    id,
    title,
    subtitle,
    artworkId,
    courseCount,
    ...(hasChapters && { chapterCount: sections.length }),
  }
}

/**
 * Collects rows until another kind of node comes, then folds them if that node reviews them all.
 */
function foldRows(section: PathSection, folded: Map<string, readonly PathSession[]>): PathSection {
  const nodes: PathNode[] = []
  let rows: PathNode[] = []
  for (const node of section.nodes) {
    if (node.alphabet?.row) {
      rows.push(node)
      continue
    }
    const [first, second] = rows
    // One row alone is never folded, nor are rows of which the review misses one. Rows a and k
    // before a review of both become one node, "a・k", with the id of a.
    if (first && second && rows.every(({ id }) => node.alphabet?.reviewNodeIds?.includes(id))) {
      folded.set(first.id, rows.map(ownSession))
      rows = [{ ...first, title: rows.map(({ title }) => title).join('・') }]
    }
    // Rows go in before the node that ended them, which keeps the order of the path.
    nodes.push(...rows, node)
    rows = []
  }
  nodes.push(...rows)
  // Each fold shortens the list, so equal lengths mean that nothing changed and the section itself
  // can be returned.
  return nodes.length === section.nodes.length ? section : { ...section, nodes }
}

function ownSession({ id, lessonId = id, subtitle }: PathNode): PathSession {
  return { lessonId, subtitle }
}
