import { createHash } from 'node:crypto'
import type { CourseCard } from '@/course/model/CourseCard'
import type { CourseDirectory, CourseLevel, PathNode } from '@/course/model/courseDirectory'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import type { Language } from '../Content.ts'
import type { CourseLibrary, LessonSource, StageSource, UnitSource } from './CourseSource.ts'
import { inLanguage, type Japanese } from './phrase.ts'
import { COURSE_ID, COURSE_TITLE, STAGES } from './stages.ts'

/** The course in one language. */
export type CourseEdition = { directory: CourseDirectory; lessons: CourseEnvelope[] }

export function buildCourse(language: Language, library: CourseLibrary): CourseEdition {
  const levels = STAGES.map((stage) => levelOf(stage, language))
  const title = inLanguage(COURSE_TITLE, language)
  return {
    directory: { schemaVersion: 1, courses: [{ id: COURSE_ID, title, levels }] },
    lessons: STAGES.flatMap(({ units }) => units).flatMap((unit) =>
      unit.lessons.map((lesson) =>
        envelopeOf(lessonId(unit, lesson), lesson, { language, ...library }),
      ),
    ),
  }
}

/** All that a lesson says aloud. */
export function spokenLines({ cards }: CourseEnvelope): Japanese[] {
  return cards
    .flatMap(({ materials = [] }) => materials)
    .flatMap((material) =>
      material.kind === 'audio' && material.text
        ? { text: material.text, reading: material.reading ?? material.text }
        : [],
    )
}

function levelOf(stage: StageSource, language: Language): CourseLevel {
  return {
    id: `${COURSE_ID}:${stage.id}`,
    title: inLanguage(stage.title, language),
    subtitle: inLanguage(stage.subtitle, language),
    entryDescription: inLanguage(stage.entryDescription, language),
    artworkId: stage.artworkId,
    courseCount: stage.units.flatMap(({ lessons }) => lessons).length,
    sections: stage.units.map((unit) => ({
      id: unit.id,
      title: inLanguage(unit.title, language),
      kind: unit.lessons.some(({ alphabet }) => alphabet) ? 'alphabet' : 'lesson',
      nodes: unit.lessons.map((lesson) => nodeOf(lessonId(unit, lesson), lesson, language)),
    })),
  }
}

function nodeOf(id: string, lesson: LessonSource, language: Language): PathNode {
  const { kind = 'practice', artworkId, alphabet, example: subtitle } = lesson
  const node = {
    id,
    lessonId: id,
    title: lesson.shortTitle ?? inLanguage(lesson.title, language),
    kind,
    artworkId,
    subtitle,
  }
  // The path folds rows of kana into one node, and makes their sessions itself.
  return alphabet ? { ...node, alphabet } : { ...node, sessions: [{ lessonId: id, subtitle }] }
}

function envelopeOf(
  id: string,
  { title, revision = 1, cards }: LessonSource,
  edition: CourseLibrary & { language: Language },
): CourseEnvelope {
  const written = cards.map((source, index): CourseCard => {
    const cardId = `${id}:card:${index + 1}`
    const card = source({ ...edition, shuffle: (items) => shuffled(items, cardId) })
    const base = { schemaVersion: 1, id: cardId, revision } as const
    if (['teaching', 'flashcard'].includes(card.activity.kind)) {
      return { ...base, category: 'presentation', ...card }
    }
    // Nobody goes on from an exercise before its answer is right.
    const activity = { ...card.activity, completion: 'correct' }
    return { ...base, category: 'exercise', ...card, activity }
  })
  return { id, title: inLanguage(title, edition.language), revision, cards: written }
}

function shuffled<Item>(items: readonly Item[], seed: string): Item[] {
  const lots = createHash('sha256').update(seed).digest()
  const mixed = items
    .map((item, index) => ({ item, lot: lots[index]! }))
    .sort((a, b) => a.lot - b.lot)
    .map(({ item }) => item)
  // Three and more tiles that come in the author's order would give a sentence away.
  const unchanged = items.length > 2 && mixed.every((item, index) => item === items[index])
  return unchanged ? mixed.reverse() : mixed
}

const lessonId = (unit: UnitSource, { key }: LessonSource) => `${unit.id}:${key}`
