/*
 * Replaces the start and end of a lesson's video materials with the current playback windows,
 * looked up by clip id. The lesson passed in is not changed; changed cards are copies.
 */
import type { CourseMaterial } from '@/course/model/CourseCard'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import type { CourseDocumentGrant } from './courseDocument'

/** The lesson with its videos cut as their clips are today, where they are still the same media. */
export function withSharedWindows(
  lesson: CourseEnvelope,
  playbackWindows: CourseDocumentGrant['playbackWindows'],
): CourseEnvelope {
  const windows = new Map(Object.entries(playbackWindows ?? {}))
  if (windows.size === 0) return lesson
  const recut = (material: CourseMaterial): CourseMaterial => {
    if (material.kind !== 'video') return material
    const window = windows.get(material.clipId)
    // A missing window ends here too, since its digest is undefined.
    if (window?.digest !== material.digest) return material
    const { startMs, endMs } = window
    // Only a real span is taken over: 1000 to 4000 passes, but 4000 to 4000, a negative start or a
    // fraction leaves the material as it was.
    const isSpan =
      Number.isSafeInteger(startMs) &&
      Number.isSafeInteger(endMs) &&
      0 <= startMs &&
      startMs < endMs
    return isSpan ? { ...material, startMs, endMs } : material
  }
  const cards = lesson.cards.map((card) =>
    card.materials ? { ...card, materials: card.materials.map(recut) } : card,
  )
  return { ...lesson, cards }
}
