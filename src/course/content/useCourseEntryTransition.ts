/*
 * Keeps one lesson entry transition per scope in session memory, hands it out with its current
 * phase, and clears it on unmount.
 */
import { useEffect, useSyncExternalStore } from 'react'
import { useSessionState } from '@/lib/session/sessionMemory'
import { CourseEntryTransition } from './CourseEntryTransition'

export function useCourseEntryTransition(scope: string) {
  const [transition] = useSessionState(`lesson-entry:${scope}`, () => new CourseEntryTransition())
  useEffect(() => transition.clear, [transition])
  return { transition, phase: useSyncExternalStore(transition.subscribe, transition.getPhase) }
}
