/*
 * Builds small directories for tests, from single nodes up to a whole course. Rows and reviews
 * derive their ids from the kana section, so they belong in `kanaDirectory`, which gives the
 * section that id.
 */
import type { CourseDirectory, CourseLevel, PathNode } from './courseDirectory'

export const KANA_SECTION = 'test:alphabet:hiragana'
const ROWS = { a: 'あい', k: 'かき', s: 'さし', t: 'たち' }
type Row = keyof typeof ROWS

export const row = (name: Row): PathNode => ({
  id: `${KANA_SECTION}:row:${name}`,
  title: name,
  kind: 'practice',
  alphabet: { script: 'hiragana', row: name, characters: [...ROWS[name]] },
})

/**
 * Ids and characters follow the order of `rows`: a and k give あいかき.
 */
export const review = (reviewStage: string, rows: Row[]): PathNode => ({
  id: `${KANA_SECTION}:review:${reviewStage}`,
  title: 'Review',
  kind: 'review',
  alphabet: {
    script: 'hiragana',
    reviewStage,
    reviewNodeIds: rows.map((name) => row(name).id),
    characters: rows.flatMap((name) => [...ROWS[name]]),
  },
})

export const node = (id: string, more: object = {}): PathNode => ({
  id,
  title: id,
  kind: 'practice',
  ...more,
})

/**
 * The level always has one section, even when `nodes` is empty.
 */
export const level = (id: string, nodes: PathNode[], sectionId = `${id}:unit`): CourseLevel => ({
  id,
  title: id,
  courseCount: nodes.length,
  sections: [{ id: sectionId, title: 'Unit', kind: 'lesson', nodes }],
})

/**
 * Called without levels, it gives a course that parseCourseDirectory refuses.
 */
export const directoryOf = (...levels: CourseLevel[]): CourseDirectory => ({
  schemaVersion: 1,
  courses: [{ id: 'course', title: 'Course', levels }],
})

export const kanaDirectory = (...nodes: PathNode[]) =>
  directoryOf(level('kana', nodes, KANA_SECTION))
