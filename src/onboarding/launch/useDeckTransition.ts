import { useState } from 'react'
import { easeOutCubic, lerp } from '@/lib/interpolation'
import { useFrameLoop } from '@/onboarding/shared/useFrameLoop'
import { useReducedMotion } from '@/ui/useReducedMotion'
import type { DeckTransition } from './launchDeckSlots'
import type { DeckPlace, LaunchPosition } from './launchPosition'
import { transitionMs } from './swipes'

/** Plays each change of word or voice. After `carry`, the next one begins that far on its way. */
export function useDeckTransition({ wordIndex, sceneIndex, lastAxis, lastDir }: LaunchPosition) {
  const reduced = useReducedMotion({ assumed: false })
  const [seen, setSeen] = useState<DeckPlace>({ wordIndex, sceneIndex })
  const [carried, carry] = useState(0)
  const [running, setRunning] = useState<(DeckTransition & { begunAt: number }) | null>(null)

  // While rendering: after an effect, the new place would already have been seen at rest.
  if (seen.wordIndex !== wordIndex || seen.sceneIndex !== sceneIndex) {
    const to = { wordIndex, sceneIndex }
    const way = { from: seen, to, axis: lastAxis, dir: lastDir }
    setSeen(to)
    carry(0)
    setRunning(reduced ? null : { ...way, progress: carried, begunAt: carried })
  }

  useFrameLoop(
    running !== null,
    (elapsedMs) => {
      if (!running) return
      const share = elapsedMs / transitionMs(running.axis, running.begunAt)
      const progress = lerp(running.begunAt, 1, easeOutCubic(share))
      setRunning(share < 1 ? { ...running, progress } : null)
    },
    seen,
  )
  return { transition: reduced ? null : running, carry }
}
