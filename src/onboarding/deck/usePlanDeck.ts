import { useLayoutEffect, useMemo, useSyncExternalStore } from 'react'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { useStableActions } from '@/ui/useStableActions'
import { PlanDeck } from './PlanDeck'
import type { DeckPreviewMode } from './PlanDeck'

type PlanDeckInputs = { cardCount: number; previewMode: DeckPreviewMode; onContinue: () => void }

/** Another mode, count or wish for motion makes a new deck, and the screen starts over with it. */
export function usePlanDeck({ cardCount, previewMode, ...actions }: PlanDeckInputs) {
  // A deal begins unseen, so nothing has moved yet when the system's answer comes.
  const reducedMotion = useReducedMotion({ assumed: false })
  const { onContinue } = useStableActions(actions)
  const deck = useMemo(
    () => new PlanDeck({ cardCount, previewMode, reducedMotion, onContinue }),
    [cardCount, previewMode, reducedMotion, onContinue],
  )
  useLayoutEffect(() => deck.start(), [deck])
  return { deck, ...useSyncExternalStore(deck.shown.subscribe, deck.shown.getSnapshot) }
}
