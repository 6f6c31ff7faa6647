/** One range of a video or a sound that the player has asked the media service for. */
export type MediaTransfer = {
  durationMs: number
  /** Whether the application was shown. */
  foreground: boolean
  outcome: string
  status?: number
}

/** Tells what the player downloads by itself. One that can't tell never calls. */
export type MediaTransfers = { subscribe(listener: (transfer: MediaTransfer) => void): void }
