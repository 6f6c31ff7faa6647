import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { EASE_OUT, springTo, timeTo, useAnimatedNumber } from '../motion'
import { LEARN_BATCH_BOUNDARY_LAYOUT as LAYOUT } from './learnBatchBoundaryLayout'
import { schedule } from './schedule'

/** The page gives a little and comes back, and a hint says why. A nonce above 0 asks for it too. */
export function useOverscrollBounce(nonce: number) {
  const reduced = useReducedMotion({ assumed: false })
  const offset = useAnimatedNumber(0)
  const [showsHint, setShowsHint] = useState(false)
  const cancelSteps = useRef(() => {})

  const spring = (to: number, config: Parameters<typeof springTo>[2]) => () =>
    reduced ? offset.setValue(to) : springTo(offset, to, config).start()

  const bounce = () => {
    cancelSteps.current()
    setShowsHint(true)
    const duration = reduced ? 0 : LAYOUT.overscrollPeakMs
    timeTo(offset, LAYOUT.overscrollPeakY, { duration, easing: EASE_OUT }).start()
    cancelSteps.current = schedule([
      [LAYOUT.overscrollPeakMs, spring(LAYOUT.overscrollRecoilY, LAYOUT.bounceSpring)],
      [LAYOUT.overscrollRecoilMs, spring(0, LAYOUT.settleSpring)],
      [LAYOUT.overscrollHintHoldMs, () => setShowsHint(false)],
    ])
  }

  const bounceForNonce = useEffectEvent(bounce)
  useEffect(() => (nonce > 0 ? schedule([[0, () => bounceForNonce()]]) : undefined), [nonce])
  useEffect(() => () => cancelSteps.current(), [])

  return { offset, showsHint, bounce }
}
