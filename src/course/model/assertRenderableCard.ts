import { assertCardRules } from './cardRules'
import type { CourseCard } from './CourseCard'
import { courseTracingImages } from './courseTracingImages'

/** Throws the first rule that keeps a card from being shown. */
export function assertRenderableCard(value: unknown): asserts value is CourseCard {
  assertCardRules(value, courseTracingImages)
}
