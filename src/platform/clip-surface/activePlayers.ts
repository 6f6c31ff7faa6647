export type MediaWindow = { startMs: number; endMs: number }

type Previewing = { preview(window: MediaWindow, fromMs: number): void }

/** In the order in which they became active. A screen that lies under another keeps its own. */
export const activePlayers = new Set<Previewing>()

export function previewOnActivePlayer(window: MediaWindow, fromMs: number): void {
  const player = [...activePlayers].at(-1)
  if (!player) throw new Error('No clip is shown.')
  player.preview(window, fromMs)
}
