import { isRemaining, type ShownPath } from './shownPath'

/** `skippedCount` leaves out the lessons that aren't published: the learner misses nothing there. */
export type PathJumpPrompt = { title: string; skippedCount: number }

export type LessonChoiceOutcome =
  | { kind: 'ignored' | 'direct' }
  | { kind: 'jump'; skippedLessonIds: string[]; prompt: PathJumpPrompt }

/** What it means to choose a lesson from a node's list. */
export function lessonChoiceOutcome(path: ShownPath, lessonId: string): LessonChoiceOutcome {
  const { slots, current, published } = path
  const index = slots.findIndex((slot) => slot.lessonId === lessonId)
  const [slot, lesson] = [slots[index], published.get(lessonId)]
  if (!slot || !lesson) return { kind: 'ignored' }
  if (slot.nodeId === current?.nodeId) return { kind: slot === current ? 'direct' : 'ignored' }
  if (!isRemaining(path, slot)) return { kind: 'direct' }

  // The current lesson is the first that remains, so it leads this list.
  const skippedLessonIds = slots
    .slice(0, index)
    .filter((passed) => isRemaining(path, passed))
    .map((passed) => passed.lessonId)
  const skippedCount = skippedLessonIds.filter((id) => published.has(id)).length
  return { kind: 'jump', skippedLessonIds, prompt: { title: lesson.title, skippedCount } }
}
