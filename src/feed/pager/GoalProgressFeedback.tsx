import { useEffect, useState } from 'react'
import { View } from 'react-native'
import type { GoalFeedbackReceipt } from '@/learning/progress/goalFeedback'
import { RiveArtwork } from '@/ui/AnimatedArtwork'
import { useAppActive } from '@/ui/useAppActive'
import { useKnownReducedMotion } from '@/ui/useReducedMotion'
import confetti from '../../../assets/animations/goal-confetti.riv'

export type GoalProgressFeedbackProps = {
  cue?: Pick<GoalFeedbackReceipt, 'id' | 'kind'> | null
  active: boolean
  /** Tells whether the cue is new. Another function ends the confetti, so keep it the same. */
  onConsumeCue: (id: number) => boolean
}

const CONFETTI_MS = 3080

/** Confetti over the feed, once, when the day's goal is reached. A cue waits until it can be seen. */
export function GoalProgressFeedback({ cue, active, onConsumeCue }: GoalProgressFeedbackProps) {
  const reduced = useKnownReducedMotion()
  const isLive = useAppActive() && active
  const [shownId, setShownId] = useState<number | null>(null)

  useEffect(() => {
    const frame = requestAnimationFrame(() => {
      const isNew = isLive && reduced !== undefined && !!cue && onConsumeCue(cue.id)
      setShownId(isNew && !reduced && cue.kind === 'goal' ? cue.id : null)
    })
    return () => cancelAnimationFrame(frame)
  }, [cue, isLive, reduced, onConsumeCue])

  if (shownId === null || !isLive || reduced !== false) return null
  return (
    <View
      testID="progress-goal-reward"
      className="pointer-events-none absolute inset-0"
      aria-hidden
    >
      <RiveArtwork
        key={shownId}
        source={confetti}
        playing
        durationMs={CONFETTI_MS}
        onFinish={() => setShownId(null)}
        style={{ flex: 1 }}
      />
    </View>
  )
}
