import { isFilled, isRecord } from '@/lib/valueChecks'
import { areDistinct } from './cardRule'
import { assertAlphabetNode, assertReviewScopes } from './alphabetRules'
import { catalogRule, distinctRule, isNamed } from './catalogRule'

/** The tree of the course: courses, their stages, chapters and stops. */
export type CourseDirectory = { schemaVersion: 1; courses: readonly Course[] }
export type Course = { id: string; title: string; levels: readonly CourseLevel[] }

/** A stage of the path. */
export type CourseLevel = {
  id: string
  title: string
  subtitle?: string
  /** A level that has one is offered as a place to start. */
  entryDescription?: string
  /** How many lessons its progress counts. */
  courseCount: number
  artworkId?: string
  sections: readonly PathSection[]
}

/** A chapter. */
export type PathSection = { id: string; title: string; kind: string; nodes: readonly PathNode[] }

/** A stop on the path. Without sessions and a lesson id, it stands for the lesson of its own id. */
export type PathNode = {
  id: string
  title: string
  kind: string
  artworkId?: string
  subtitle?: string
  alphabet?: PathAlphabet
  illustrationUri?: string
  lessonId?: string
  sessions?: readonly PathSession[]
}

/** A row of kana has a `row`; a review of all rows before it has the other two. */
export type PathAlphabet = {
  script: 'hiragana' | 'katakana'
  characters: readonly string[]
  row?: string
  reviewStage?: string
  reviewNodeIds?: readonly string[]
}

/** One lesson of a node. It may not be published yet. */
export type PathSession = { lessonId: string; subtitle?: string }

/** The value itself when it is a sound directory of these lessons. The first broken rule is thrown. */
export function parseCourseDirectory(
  value: unknown,
  lessonIds: readonly string[],
): CourseDirectory {
  catalogRule(isRecord(value) && value.schemaVersion === 1, 'directory schema version')
  catalogRule(Array.isArray(value.courses), 'courses')
  catalogRule(areDistinct(lessonIds), 'duplicate lesson ID')
  const published = new Set(lessonIds)
  for (const course of value.courses) assertCourse(course, published)

  const directory = value as CourseDirectory
  const levels = directory.courses.flatMap((course) => course.levels)
  const sections = levels.flatMap((level) => level.sections)
  const nodes = sections.flatMap((section) => section.nodes)
  const sessions = nodes.flatMap((node) => node.sessions ?? [])
  distinctRule(directory.courses, 'course ID')
  distinctRule(levels, 'level ID')
  distinctRule(sections, 'section ID')
  distinctRule(nodes, 'node ID')
  distinctRule(
    sessions.map(({ lessonId }) => ({ id: lessonId })),
    'path session lesson ID',
  )
  assertReviewScopes(nodes)
  return directory
}

function assertCourse(course: unknown, published: ReadonlySet<string>): void {
  catalogRule(isNamed(course), 'course')
  catalogRule(Array.isArray(course.levels) && course.levels.length > 0, 'levels')
  for (const level of course.levels as unknown[]) {
    catalogRule(isNamed(level), 'level')
    const { courseCount, sections } = level
    catalogRule(isOptionalText(level.subtitle), 'level subtitle')
    catalogRule(isOptionalName(level.entryDescription), 'entry description')
    catalogRule(Number.isInteger(courseCount) && (courseCount as number) >= 0, 'stage course count')
    catalogRule(isOptionalName(level.artworkId), 'stage artwork identity')
    catalogRule(Array.isArray(sections), 'sections')
    for (const section of sections) assertSection(section, published)
  }
}

function assertSection(section: unknown, published: ReadonlySet<string>): void {
  catalogRule(isNamed(section) && isFilled(section.kind), 'section')
  catalogRule(section.artworkId === undefined, 'chapter artwork cannot bind teaching nodes')
  catalogRule(Array.isArray(section.nodes), 'nodes')
  const rowIds: string[] = []
  for (const node of section.nodes as unknown[]) {
    catalogRule(isNamed(node) && isFilled(node.kind), 'node')
    const { alphabet, lessonId, sessions } = node
    catalogRule(isOptionalName(node.artworkId), 'node artwork identity')
    catalogRule(isOptionalText(node.subtitle), 'node subtitle')
    if (alphabet !== undefined) {
      assertAlphabetNode(node, { sectionId: section.id, rowIds })
      if (node.kind !== 'review') rowIds.push(node.id)
    }
    catalogRule(isOptionalName(node.illustrationUri), 'node illustration')
    catalogRule(lessonId === undefined || published.has(lessonId as string), 'node lesson')
    if (sessions !== undefined) assertSessions(sessions)
  }
}

function assertSessions(sessions: unknown): void {
  catalogRule(Array.isArray(sessions) && sessions.length > 0, 'node sessions')
  for (const session of sessions as unknown[]) {
    catalogRule(isRecord(session) && isFilled(session.lessonId), 'session lesson ID')
    catalogRule(isOptionalText(session.subtitle), 'session subtitle')
  }
}

const isOptionalText = (value: unknown) => value === undefined || typeof value === 'string'
const isOptionalName = (value: unknown) => value === undefined || isFilled(value)
