import type { QueryClient } from '@tanstack/react-query'
import type { CourseCard, CourseMaterial } from '@/course/model/CourseCard'
import type { CourseAttempt } from '@/course/model/courseAttempt'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import type { HapticScope } from '@/ui/haptics'
import type { CourseSpeech } from './CourseSpeech'
import type { TicketKeeper } from './TicketKeeper'

/** What the page's requests are carried out with. */
export type HostContext = {
  lesson: CourseEnvelope
  /** Empty without a learning space. */
  spaceId: string
  ownerId: string
  client: QueryClient
  tickets: Pick<TicketKeeper, 'resolveSource' | 'mediaView'>
  speech: CourseSpeech
  haptics: HapticScope
  /** Ends with the view. */
  signal: AbortSignal
  /** Whether the learner sees the page at this moment, with nothing over it. */
  isActive(): boolean
  completeCourse(lessonId: string, attempt: CourseAttempt): Promise<void>
  leaveReview(): void
  onPath(): void
  onPractice?(lessonId: string): void
}

/** What a request is about. `material` is absent when the card has none of that id. */
export type CardRequest = {
  card: CourseCard
  material: CourseMaterial | undefined
  params: Record<string, unknown>
}
