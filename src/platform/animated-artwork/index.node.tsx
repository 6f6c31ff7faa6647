import { useEffect, useRef } from 'react'
import type { AnimatedArtwork, AnimationViewProps } from './contract'

type Outcome = 'plays' | 'file is broken' | 'view fails' | "can't start"

let outcome: Outcome = 'plays'

/** The newest view gives up in the middle of its run. */
export let breakRunningAnimation = (): void => {}

/** What becomes of the next animations. */
export function simulateAnimations(next: Outcome): void {
  outcome = next
}

export const animatedArtwork: AnimatedArtwork = {
  async load() {
    if (outcome === 'file is broken') throw new Error('Broken animation')
    return {}
  },
  AnimationView,
}

function AnimationView({ stateMachine, onReady, onError }: AnimationViewProps) {
  const callbacks = useRef({ onReady, onError })
  useEffect(() => {
    if (outcome === 'view fails') return callbacks.current.onError()
    breakRunningAnimation = () => callbacks.current.onError()
    callbacks.current.onReady(async () => {
      if (outcome === "can't start") throw new Error('No state machine')
    })
  }, [])
  return <canvas data-testid={`animation-${stateMachine}`} />
}
