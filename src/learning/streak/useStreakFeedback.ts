import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import type { LearningDay } from '@/learning/progress/learningDay'
import type { StreakProjection } from '@/learning/progress/projectStreak'
import { useAppActive } from '@/ui/useAppActive'
import { projectStreakCelebration, type StreakCelebration } from './projectStreakCelebration'

export type StreakFeedbackInputs = {
  data: StreakProjection | null
  /** A celebration is due today. */
  pending: boolean
  /** The feed may show one. */
  active: boolean
  /** Showing it now would interrupt something. */
  blocked: boolean
  /** Called when the notice appears, so that nothing brings it back on that day. */
  acknowledge: (day: LearningDay) => void
}

export type StreakNotice = { data: StreakCelebration }

/** Decides when the day's celebration appears, and when it goes. */
export function useStreakFeedback(inputs: StreakFeedbackInputs) {
  const { data, pending, blocked, acknowledge } = inputs
  const isSeen = useAppActive() && inputs.active
  const [notice, setNotice] = useState<StreakNotice | null>(null)
  const [shownOn, setShownOn] = useState<LearningDay>()
  const isOver = !isSeen || notice?.data.streak.today !== data?.today
  if (notice && isOver) setNotice(null)

  const show = useEffectEvent((celebration: StreakCelebration) => {
    setShownOn(celebration.streak.today)
    setNotice({ data: celebration })
    acknowledge(celebration.streak.today)
  })
  const isDue = isSeen && pending && !blocked && data?.today !== shownOn
  useEffect(() => {
    const celebration = isDue ? projectStreakCelebration(data) : null
    if (!celebration) return
    // A turn later: what has just ended may be followed at once by something else that blocks.
    const timer = setTimeout(() => show(celebration), 0)
    return () => clearTimeout(timer)
  }, [isDue, data])

  return { notice: isOver ? null : notice, close: useCallback(() => setNotice(null), []) }
}
