import { describe, expect, it } from 'vitest'
import { STAGES } from '../../../../local-services/content/course/stages.ts'
import { courseStageArtwork, courseSubject } from '../artwork/courseArtwork'
import { courseArtworkSources } from '../artwork/courseArtworkSources.generated'
import {
  sampleLevel,
  sampleNode,
  samplePath,
  sampleUnit,
  type SampleLearner,
} from '../samplePath.fixture'
import { chapterTaskTitle } from './chapterTaskTitle'
import { courseStageGroups, findStage } from './courseStageGroups'
import { lessonChoiceOutcome } from './lessonChoiceOutcome'
import { pathNodeStates, startLessonOf } from './pathNodeStates'

const node = (id: string, ...lessonIds: string[]) =>
  sampleNode(id, { sessions: lessonIds.map((lessonId) => ({ lessonId })) })
const levels = [
  sampleLevel('one', [
    sampleUnit('u', [node('A', 'a1', 'a2'), node('B', 'b'), node('C', 'c1', 'c2')]),
  ]),
]
const pathOf = (learner: Partial<SampleLearner>) => samplePath({ levels, ...learner })

describe('nodes', () => {
  it.each([
    {
      why: 'nothing is done',
      learner: {},
      statuses: 'available upcoming upcoming',
      starts: ['a1', undefined, undefined],
    },
    {
      why: 'a node is half done',
      learner: { done: ['a1'] },
      statuses: 'available upcoming upcoming',
      starts: ['a2', undefined, undefined],
    },
    {
      why: 'a lesson was skipped',
      learner: { done: ['a1', 'b'], skipped: ['a2'] },
      statuses: 'skipped done available',
      starts: ['a2', 'b', 'c1'],
    },
    {
      why: 'what was skipped isn’t published',
      learner: { skipped: ['a1', 'a2'], unpublished: ['a1', 'a2'] },
      statuses: 'upcoming available upcoming',
      starts: [undefined, 'b', undefined],
    },
    {
      why: 'all is done, and one lesson withdrawn',
      learner: { done: ['a1', 'a2', 'b', 'c1', 'c2'], unpublished: ['a1'] },
      statuses: 'done done done',
      starts: ['a2', 'b', 'c1'],
    },
  ])('are $statuses when $why', ({ learner, statuses, starts }) => {
    const path = pathOf(learner)
    expect([...pathNodeStates(path).values()].map(({ status }) => status).join(' ')).toBe(statuses)
    expect(['A', 'B', 'C'].map((id) => startLessonOf(path, id))).toEqual(starts)
  })

  it('list their lessons, unless they are done or current', () => {
    const states = pathNodeStates(pathOf({ done: ['a1'], skipped: ['c1'], unpublished: ['c2'] }))
    expect(states.get('A')).toMatchObject({
      progress: 0.5,
      nextSession: 2,
      lessonChoices: undefined,
    })
    expect(states.get('B')?.lessonChoices).toEqual([
      { id: 'b', title: 'B', status: 'upcoming', pending: false },
    ])
    expect(states.get('C')).toMatchObject({
      hasSkippedLesson: true,
      lessonPending: true,
      previewable: true,
      lessonChoices: [
        { title: 'Lesson c1', status: 'skipped', pending: false },
        { title: 'C', status: 'upcoming', pending: true },
      ],
    })
  })

  it('stand for all rows of kana that one review covers', () => {
    const alphabet = { script: 'hiragana', characters: [] } as const
    const rows = ['a', 'k'].map((row) => sampleNode(row, { alphabet: { ...alphabet, row } }))
    const review = sampleNode('r', {
      kind: 'review',
      alphabet: { ...alphabet, reviewNodeIds: ['a', 'k'] },
    })
    const path = pathOf({
      levels: [sampleLevel('kana', [sampleUnit('u', [...rows, review])])],
      done: ['a'],
    })
    expect([...pathNodeStates(path)]).toMatchObject([
      ['a', { status: 'available', totalSessions: 2 }],
      ['r', {}],
    ])
    expect(startLessonOf(path, 'a')).toBe('k')
  })
})

describe('choosing a lesson', () => {
  it.each([
    { lesson: 'a2', learner: {}, kind: 'ignored', why: 'a later lesson of the current node' },
    { lesson: 'b', learner: { unpublished: ['b'] }, kind: 'ignored', why: 'not published' },
    { lesson: 'a1', learner: { skipped: ['a1', 'a2'] }, kind: 'direct', why: 'catching up' },
    {
      lesson: 'c1',
      learner: { skipped: ['c1'] },
      kind: 'direct',
      why: 'ahead, but skipped before',
    },
  ])('is $kind when it is $why', ({ lesson, learner, kind }) => {
    expect(lessonChoiceOutcome(pathOf(learner), lesson)).toEqual({ kind })
  })

  it('skips unpublished lessons too, and doesn’t count them', () => {
    expect(lessonChoiceOutcome(pathOf({ done: ['b'], unpublished: ['a2'] }), 'c2')).toEqual({
      kind: 'jump',
      skippedLessonIds: ['a1', 'a2', 'c1'],
      prompt: { title: 'Lesson c2', skippedCount: 2 },
    })
  })
})

describe('stages', () => {
  const level = (id: string) =>
    sampleLevel(id, [sampleUnit(id, [node(id, `${id}.1`, `${id}.2`)])], { courseCount: 1 })
  const named = ['first', 'second', 'far', 'begun', 'shown', 'start', 'confirmed']
  const path = pathOf({
    levels: [...named.map(level), sampleLevel('empty', [])],
    done: ['begun.1', 'begun.2'],
    picked: 'shown',
  })
  const groups = courseStageGroups(path, {
    startingPoint: { courseId: 'course', levelId: 'start' },
    confirmed: new Set(['course/confirmed']),
  })

  it('ask for a confirmation only when they are far ahead and untouched', () => {
    expect(
      groups[0]!.levels.filter((stage) => stage.requiresConfirmation).map(({ id }) => id),
    ).toEqual(['far'])
  })

  it('count no more lessons than they declare', () => {
    expect(findStage(groups, { courseId: 'course', levelId: 'begun' }).stage?.completedCount).toBe(
      1,
    )
  })

  it('don’t lead on into another course', () => {
    const twoCourses = [...groups, { ...groups[0]!, id: 'other' }]
    expect(
      findStage(twoCourses, { courseId: 'course', levelId: 'empty' }).nextStage,
    ).toBeUndefined()
  })
})

describe('pictures', () => {
  it.each([
    { kind: 'review', own: 'hiragana-row-k', shown: 'practice-review' },
    { kind: 'practice', own: 'hiragana-row-k', shown: 'hiragana-row-k' },
    { kind: 'practice', own: undefined, shown: 'time-clock' },
    { kind: 'practice', own: 'unknown', shown: 'lesson' },
  ])('of a $kind node with the id $own are "$shown"', ({ kind, own, shown }) => {
    const path = pathOf({
      levels: [sampleLevel('l', [sampleUnit('u', [sampleNode('n', { kind, artworkId: own })])])],
    })
    const published = new Map([['n', { id: 'n', title: 'n', artworkId: 'time-clock' }]])
    expect(pathNodeStates({ ...path, published }).get('n')?.artwork).toBe(
      courseArtworkSources.get(shown) ?? 'missing',
    )
  })

  it('exist for every lesson of our own course', () => {
    const lessons = STAGES.flatMap(({ units }) => units).flatMap((unit) => unit.lessons)
    expect(
      lessons
        .flatMap(({ artworkId = [] }) => artworkId)
        .filter((id) => !courseArtworkSources.has(id)),
    ).toEqual([])
  })

  it('exist for every node, but not for every stage', () => {
    expect(courseSubject()).toBeDefined()
    expect(courseStageArtwork('stage-basic')).toBeDefined()
    expect([courseStageArtwork('basic'), courseStageArtwork()]).toEqual([undefined, undefined])
  })
})

it.each([
  ['mivelo:alphabet:hiragana:unit:12', true],
  ['mivelo:alphabet:hiragana:unit:', false],
  ['mivelo:alphabet:hiragana:unit:1:more', false],
])('the chapter %s has the task of its lesson: %s', (id, shares) => {
  const task = chapterTaskTitle({ id: 'mivelo:alphabet:hiragana', title: '' })
  expect(chapterTaskTitle({ id, title: 'Own' })).toBe(shares ? task : 'Own')
})
