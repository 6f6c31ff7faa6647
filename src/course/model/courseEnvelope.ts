import { isFilled, isRecord } from '@/lib/valueChecks'
import { isRevision } from './catalogRule'
import type { CourseCard } from './CourseCard'

/** A lesson. */
export type CourseEnvelope = {
  id: string
  title: string
  revision: number
  cards: readonly CourseCard[]
}

/** The value itself, with all that a newer release may have added, when it is this lesson. */
export function decodeCourseEnvelope(value: unknown, lessonId: string): CourseEnvelope {
  const isLesson =
    isRecord(value) &&
    value.id === lessonId &&
    isFilled(value.title) &&
    isRevision(value.revision) &&
    Array.isArray(value.cards) &&
    value.cards.length > 0 &&
    value.cards.every((card) => isRecord(card) && isFilled(card.id) && isRevision(card.revision)) &&
    new Set(value.cards.map(({ id }) => id)).size === value.cards.length
  if (!isLesson) throw new Error('Invalid course resource envelope')
  return value as CourseEnvelope
}
