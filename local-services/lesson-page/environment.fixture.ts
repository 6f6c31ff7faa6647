import type { CourseCard } from '@/course/model/CourseCard'
import type { CourseEnvironment } from '@/course/player/host/protocol'

/** What an application of few abilities tells the page, with a lesson of one card. */
export const environmentWith = (only: CourseCard): CourseEnvironment => ({
  session: 'session',
  lesson: { id: 'lesson', title: 'Lesson', revision: 1, cards: [only] },
  language: 'en',
  colors: {},
  appearance: 'light',
  fontScale: 1,
  safeArea: { top: 0, left: 0, right: 0 },
  active: true,
  canPractice: true,
  coachLimits: true,
  nativeCourseFeedback: false,
  nativeCourseSpeech: true,
})
