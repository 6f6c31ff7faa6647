import { createContext, useContext, type ReactNode } from 'react'
import { useCourses } from '@/course/content/CourseProvider'
import { useDailyStudyProgress, type DailyStudyProgress } from '@/learning/progress/dailyProgress'
import { useHomeVisible } from './LearningNavigation'
import { useLearningSetup } from './LearningSetup'

const ProgressContext = createContext<DailyStudyProgress | null>(null)

export const useLearningProgress = (): DailyStudyProgress | null => useContext(ProgressContext)

/** Today's numbers, kept current while the home feed is in view. */
export function DailyProgressProvider({ children }: { children?: ReactNode }) {
  const { session, learning } = useLearningSetup()
  const { activeLessonId } = useCourses()
  const active = useHomeVisible() && !activeLessonId
  const progress = useDailyStudyProgress(session?.user.id, learning?.scopeId, active)
  return <ProgressContext value={progress}>{children}</ProgressContext>
}
