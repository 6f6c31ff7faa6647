import { useCallback, useEffect, useId, useMemo, useRef } from 'react'
import { appState } from '@/platform/app-state'
import { clipPreparation } from '@/platform/clip-preparation'
import type { CourseFeedbackCue } from '@/platform/clip-preparation/contract'

const isInFront = () => appState.current() === 'active'

/** Plays a sound of the course's set. Of cues that wait for their sounds, only the last is heard. */
export function useCourseSoundCue(enabled: boolean): (cue: CourseFeedbackCue) => void {
  const owner = `sound-cue:${useId()}`
  const usable = useMemo(() => enabled && clipPreparation.supportsCourseSoundSet(), [enabled])
  const waiting = useRef<object>(null)

  useEffect(() => {
    if (!usable) return
    return () => {
      waiting.current = null
      clipPreparation.releaseCourseFeedback(owner).catch(() => {})
    }
  }, [usable, owner])

  return useCallback(
    (cue) => {
      if (!usable || !isInFront()) return
      const request = (waiting.current = {})
      const play = async () => {
        const isPrepared = await clipPreparation.prepareCourseFeedback(owner)
        if (!isPrepared || waiting.current !== request || !isInFront()) return
        await clipPreparation.playCourseFeedback(owner, cue)
      }
      play().catch(() => {}) // the screen says the same without it
    },
    [usable, owner],
  )
}
