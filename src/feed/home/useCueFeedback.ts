import { useCallback } from 'react'
import type { CueFeedback } from '@/feed/pager/CueFeedback'
import { useHapticScope } from '@/ui/haptics'
import { useCourseSoundCue } from '@/ui/useCourseSoundCue'

const SOUNDS = {
  perfect: 'milestone',
  milestone: 'milestone',
  next: 'next',
  correct: 'next',
  choice: undefined,
} as const

/** Lets the learner hear and feel what a closing page asks for, while the feed is in view. */
export function useCueFeedback(visible: boolean): (cue: CueFeedback) => void {
  const haptics = useHapticScope(visible)
  const play = useCourseSoundCue(visible)
  return useCallback(
    ({ sound, haptic }) => {
      haptics.capture().emit(haptic, `completion:${sound}`)
      const courseSound = SOUNDS[sound]
      if (courseSound) play(courseSound)
    },
    [haptics, play],
  )
}
