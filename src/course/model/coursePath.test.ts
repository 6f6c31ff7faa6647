/*
 * Follows a directory through folding into an outline and on to the position where a learner
 * continues, with and without jumps. Nodes are named by single letters, so that a path, a history
 * of completed lessons and a set of skipped ones can each be written as a short string. The last
 * part checks how jumps accumulate and which stored values are refused.
 */
import { describe, expect, it } from 'vitest'
import { courseOutlinePath, courseStages, pathSessions } from './courseOutline'
import { coursePathPosition } from './coursePathPosition'
import { directoryOf, kanaDirectory, level, node, review, row } from './directory.fixture'
import {
  applyCoursePathJump,
  decodePathJump,
  decodePathNavigation,
  EMPTY_PATH_NAVIGATION,
} from './pathNavigation'

describe('the outline', () => {
  it.each([
    {
      why: 'folds rows that a review covers',
      nodes: [
        row('a'),
        row('k'),
        review('1', ['a', 'k']),
        row('s'),
        row('t'),
        review('2', ['a', 'k', 's', 't']),
      ],
      titles: 'a・k Review s・t Review',
    },
    {
      why: 'leaves rows that it covers in part',
      nodes: [row('a'), row('k'), review('1', ['a'])],
      titles: 'a k Review',
    },
    { why: 'leaves a single row', nodes: [row('a'), review('1', ['a'])], titles: 'a Review' },
    { why: 'leaves rows at the end', nodes: [row('a'), row('k')], titles: 'a k' },
  ])('$why', ({ nodes, titles }) => {
    // The fixture builds one course with one level and one section, hence the zero indexes.
    const { directory, sessionsByNodeId } = courseOutlinePath(kanaDirectory(...nodes))
    const shown = directory.courses[0]!.levels[0]!.sections[0]!.nodes
    expect(shown.map(({ title }) => title).join(' ')).toBe(titles)
    const lessonIds = shown
      .flatMap((each) => pathSessions(each, sessionsByNodeId))
      .map(({ lessonId }) => lessonId)
    // Folding may merge nodes but must not lose, repeat or reorder a lesson, whatever the titles
    // show.
    expect(lessonIds).toEqual(nodes.map(({ id }) => id))
  })

  // Both levels have one section; only the one whose node carries sessions reports it as a
  // chapter.
  it('counts chapters only where nodes have sessions of their own', () => {
    const directory = directoryOf(
      level('plain', [node('a')]),
      level('rich', [node('b', { sessions: [{ lessonId: 'b' }] })]),
    )
    expect(courseStages(directory)[0]!.levels.map(({ chapterCount }) => chapterCount)).toEqual([
      undefined,
      1,
    ])
  })
})

describe('where the learner goes on', () => {
  const nodes = (ids: string) => [...ids].map((id) => node(id))
  // The path reads a to f, then an empty stage, then x to z.
  const outline = courseOutlinePath(
    directoryOf(level('first', nodes('abcdef')), level('empty', []), level('second', nodes('xyz'))),
  )
  const stage = (levelId?: string) => (levelId ? { courseId: 'course', levelId } : undefined)
  // A jump from a to e that leaves out b, c and d.
  const jumped = applyCoursePathJump(EMPTY_PATH_NAVIGATION, {
    lessonId: 'e',
    previousCompletion: 'a',
    skippedLessonIds: [...'bcd'],
  })

  // With "aec", the last lesson c is a skipped one, so the jump still leads; e is done, which
  // leaves f. With "xa" and the second stage picked, a lies outside the stage, so the search falls
  // back to the furthest completed lesson there, x, and gives y.
  it.each([
    { why: 'at the start', done: '', at: 'a' },
    { why: 'at the chosen stage', done: '', start: 'second', at: 'x' },
    { why: 'at the start when that stage is empty', done: '', start: 'empty', at: 'a' },
    { why: 'after the last lesson, not at the chosen stage', done: 'a', start: 'second', at: 'b' },
    { why: 'after a repeated lesson, also when the next is done', done: 'bca', at: 'b' },
    { why: 'in the next stage after the end of one', done: 'f', at: 'x' },
    { why: 'at the last lesson of all', done: 'z', at: 'z' },
    { why: 'where they jumped to', done: 'a', navigation: jumped, at: 'e' },
    { why: 'after the lesson jumped to', done: 'ae', navigation: jumped, at: 'f' },
    {
      why: 'ahead still, after making up for a skipped lesson',
      done: 'aec',
      navigation: jumped,
      at: 'f',
    },
    { why: 'after what is done in a picked stage', done: 'xa', filter: 'second', at: 'y' },
    { why: 'nowhere in an empty stage', done: 'a', filter: 'empty', at: null },
  ])('is $why', ({ done, start, filter, navigation, at }) => {
    // The letters of `done` stand in the order of completion, so the final one is the last lesson.
    const progress = { completedLessons: [...done], lastLessonId: done.at(-1) ?? null }
    expect(
      coursePathPosition(outline, progress, stage(filter), stage(start), navigation).nodeId,
    ).toBe(at)
  })
})

describe('jumps', () => {
  // The skipped q occurs in both jumps and is kept once, while the target of the later jump
  // replaces the earlier one.
  it('add up their skipped lessons', () => {
    const jump = (lessonId: string, skipped: string) => ({
      lessonId,
      previousCompletion: null,
      skippedLessonIds: [...skipped],
    })
    expect(
      [jump('s', 'pq'), jump('t', 'qr')].reduce(applyCoursePathJump, EMPTY_PATH_NAVIGATION),
    ).toEqual({
      lastJump: { lessonId: 't', previousCompletion: null },
      skippedLessonIds: [...'pqr'],
    })
    expect(() => decodePathJump(jump('p', 'pq'))).toThrow('A jump cannot skip its destination.')
  })

  // Only an explicit null means that there was no jump. A missing `lastJump` or
  // `previousCompletion` is refused, and so is an empty lesson id.
  it.each([
    [undefined, 'Invalid course path navigation.'],
    [{ skippedLessonIds: [] }, 'Invalid course path jump.'],
    [{ lastJump: { lessonId: 'a' }, skippedLessonIds: [] }, 'Invalid course path jump.'],
    [{ lastJump: null, skippedLessonIds: [''] }, 'Invalid skipped course lessons.'],
  ])('are not read from %j', (stored, message) => {
    expect(() => decodePathNavigation(stored)).toThrow(message)
  })
})
