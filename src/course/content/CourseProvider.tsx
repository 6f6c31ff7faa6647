import { createContext, useContext, useMemo, type ReactNode } from 'react'
import type { PathStage } from '@/course/model/coursePathPosition'
import { useCoursesState, type CoursesState } from './useCoursesState'

type CourseProviderProps = {
  /** Account id or "anonymous", a colon, learning space id or "none". Key the provider by it. */
  scope: string
  /** The stage that was chosen in onboarding. */
  startingPoint?: PathStage | null
  children?: ReactNode
}

const CoursesContext = createContext<CoursesState | null>(null)

export function CourseProvider({ scope, startingPoint, children }: CourseProviderProps) {
  // A new record of the same stage must not start the preparation of a release over.
  const { courseId, levelId } = startingPoint ?? {}
  const stage = useMemo(
    () => (courseId && levelId ? { courseId, levelId } : null),
    [courseId, levelId],
  )
  return <CoursesContext value={useCoursesState(scope, stage)}>{children}</CoursesContext>
}

export function useCourses(): CoursesState {
  const courses = useContext(CoursesContext)
  if (!courses) throw new Error('CourseProvider is required.')
  return courses
}
