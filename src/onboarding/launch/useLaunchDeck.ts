/*
 * Keeps the deck's place and sound, and hands both to the stage with the handlers that change
 * them. A timer advances the place until the learner slides, scrolls, picks a voice or presses the
 * sound button; that sets `interacted`, which is never reset. A touch or hold alone only makes the
 * timer skip its ticks.
 */
import { useEffect, useRef, useState } from 'react'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { advance, chooseVoice, FIRST_POSITION, scrollWord, slideVoice } from './launchPosition'
import type { Direction, LaunchPosition } from './launchPosition'

const ADVANCE_MS = 3900

/** The deck moves on by itself until the learner first moves it. */
export function useLaunchDeck() {
  const reduced = useReducedMotion({ assumed: false })
  const [position, setPosition] = useState(FIRST_POSITION)
  const [interacted, setInteracted] = useState(false)
  const [sound, setSound] = useState({ muted: true, replayNonce: 0 })
  // A ref, so that the running interval reads the newest value, and a touch neither renders nor
  // restarts the wait.
  const isHeld = useRef(false)

  useEffect(() => {
    // Reduced motion stops only the timer; moves by hand still work.
    if (interacted || reduced) return
    // Not under a finger or a mouse, which is about to move the card that it sees.
    const timer = setInterval(() => isHeld.current || setPosition(advance), ADVANCE_MS)
    return () => clearInterval(timer)
  }, [interacted, reduced])

  function moveTo(next: LaunchPosition) {
    setInteracted(true)
    setPosition(next)
  }
  const onHold = (held: boolean) => void (isHeld.current = held)

  return {
    touches: {
      // These and the stage's `onHold` write the same flag, and the last call wins.
      onTouchStart: () => onHold(true),
      onTouchEnd: () => onHold(false),
      onTouchCancel: () => onHold(false),
    },
    stage: {
      ...position,
      ...sound,
      onHold,
      onSlideHorizontal(dir: Direction) {
        triggerOnboardingFeedback('card_flick', 'Launch 手动横滑切原声')
        moveTo(slideVoice(position, dir))
      },
      onScrollVertical(dir: Direction) {
        triggerOnboardingFeedback('card_flick', 'Launch 手动竖刷换词')
        moveTo(scrollWord(position, dir))
      },
      onSetScene(voice: number) {
        triggerOnboardingFeedback('tick', `Launch 切原声 ${voice + 1}/3`)
        moveTo(chooseVoice(position, voice))
      },
      onToggleMuted() {
        const { muted, replayNonce } = sound
        triggerOnboardingFeedback('tick', muted ? 'Launch 开启日语原声' : 'Launch 静音')
        setInteracted(true)
        // Only unmuting raises the nonce: 0 becomes 1 with sound on, and stays 1 when muted again.
        setSound({ muted: !muted, replayNonce: muted ? replayNonce + 1 : replayNonce })
      },
    },
  }
}
