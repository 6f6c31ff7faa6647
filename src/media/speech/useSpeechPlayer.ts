import { useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { SpeechPlayer } from './SpeechPlayer'

/** A player that lives as long as its screen. `play` and `stop` never change. */
export function useSpeechPlayer() {
  const [player] = useState(() => new SpeechPlayer())
  // Before the effects of the screen and its children, which may speak at once.
  useLayoutEffect(() => player.start(), [player])
  const { status, error } = useSyncExternalStore(player.subscribe, player.getSnapshot)
  const { play, stop } = player
  return { play, stop, playing: status === 'playing', loading: status === 'loading', error }
}
