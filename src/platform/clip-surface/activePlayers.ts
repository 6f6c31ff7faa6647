export type MediaWindow = { startMs: number; endMs: number }

type ActivePlayer = {
  preview(window: MediaWindow, fromMs: number): void
  /** Somebody else has paused a sound, after which this clip must not begin aloud. */
  pauseFromOutside?(): void
}

/** In the order in which they became active. A screen that lies under another keeps its own. */
export const activePlayers = new Set<ActivePlayer>()

export function previewOnActivePlayer(window: MediaWindow, fromMs: number): void {
  const player = [...activePlayers].at(-1)
  if (!player) throw new Error('No clip is shown.')
  player.preview(window, fromMs)
}

export const pauseActiveClip = (): void => [...activePlayers].at(-1)?.pauseFromOutside?.()
