import { useEffect, useMemo, useState } from 'react'
import { debugLog } from '@/lib/telemetry/debugLog'
import { clipPreparation } from '@/platform/clip-preparation'
import type { CourseFeedbackCue } from '@/platform/clip-preparation/contract'
import { useAppActive } from '@/ui/useAppActive'

/** "released": they were given back, but the page needn't be covered for that. */
type SoundsStatus = 'preparing' | 'prepared' | 'released'

const ignore = () => {}

/** Holds the sounds of a lesson while it is on screen. A lesson goes on when they fail. */
export function useFeedbackSounds(
  owner: string,
  { lessonId, wanted }: { lessonId: string; wanted: boolean },
) {
  const offered = clipPreparation.courseFeedbackOffered
  const foreground = useAppActive()
  const [status, setStatus] = useState<SoundsStatus>(offered ? 'preparing' : 'prepared')

  useEffect(() => {
    if (!offered || !wanted || !foreground) return
    let isCurrent = true
    void clipPreparation
      .prepareCourseFeedback(owner)
      .catch(() => false)
      .then((available) => {
        if (!isCurrent) return
        if (!available) debugLog('course_web', 'feedback_unavailable', { lessonId })
        setStatus('prepared')
      })
    return () => {
      isCurrent = false
      setStatus('released')
      clipPreparation.releaseCourseFeedback(owner).catch(ignore)
    }
  }, [offered, owner, lessonId, wanted, foreground])

  const player = useMemo(
    () => ({
      play: (cue: CourseFeedbackCue) =>
        void (offered && clipPreparation.playCourseFeedback(owner, cue).catch(ignore)),
      stop: () => void (offered && clipPreparation.stopCourseFeedback(owner).catch(ignore)),
    }),
    [offered, owner],
  )
  return { status: wanted && status === 'released' ? 'preparing' : status, player }
}
