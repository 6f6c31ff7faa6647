/*
 * Keeps a small store of the tokens that sound at the player's position. Positions go in through
 * onPosition, and subscribers are notified only when the tokens differ, so the component that owns
 * the player needn't render for each position. The store takes positions only between mounting and
 * unmounting.
 */
import { useLayoutEffect, useMemo } from 'react'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { createListeners } from '@/lib/state/listeners'
import { playingSubtitleWords } from './playingSubtitleWords'

export type SubtitlePlaybackStore = ReturnType<typeof createSubtitlePlayback>

type SubtitlePlaybackInputs = { scope: string; transcript: ClipTranscript; enabled?: boolean }

/** Turns the player's positions into the tokens that sound, without drawing its screen again. */
export function useSubtitlePlayback({ scope, transcript, enabled = true }: SubtitlePlaybackInputs) {
  // Another scope, transcript or enabled flag makes a new store with nothing playing, so its
  // subscribers have to move to it.
  const store = useMemo(
    () => createSubtitlePlayback({ scope, transcript, enabled }),
    [scope, transcript, enabled],
  )
  useLayoutEffect(() => {
    store.setMounted(true)
    return () => store.setMounted(false)
  }, [store])
  return store
}

function createSubtitlePlayback({ scope, transcript, enabled }: SubtitlePlaybackInputs) {
  const { subscribe, notify } = createListeners()
  let mounted = false
  let playing: readonly string[] = []
  return {
    scope,
    subscribe,
    getSnapshot: () => playing,
    setMounted: (value: boolean): void => void (mounted = value),
    onPosition(positionMs: number): void {
      if (!mounted || !enabled) return
      const next = playingSubtitleWords(transcript, positionMs)
      // Keeping the old array for equal tokens gives getSnapshot the same reference until
      // something changes.
      if (next.length === playing.length && next.every((id, at) => id === playing[at])) return
      playing = next
      notify()
    },
  }
}
