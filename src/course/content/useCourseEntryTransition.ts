import { useEffect, useState, useSyncExternalStore } from 'react'
import { CourseEntryTransition } from './CourseEntryTransition'

export function useCourseEntryTransition() {
  const [transition] = useState(() => new CourseEntryTransition())
  useEffect(() => transition.clear, [transition])
  return { transition, phase: useSyncExternalStore(transition.subscribe, transition.getPhase) }
}
