export type SoundEvents = {
  onEnded(): void
  /** It couldn't be loaded, or broke off, or wasn't allowed to play. */
  onError(): void
}

/** Plays short sounds, beside whatever else is playing. */
export type Audio = {
  /** Starts a sound. Returns what stops it and frees its player: call that after its end too. */
  play(uri: string, events: SoundEvents): () => void
  /** The address of a sound that was imported from the assets. */
  packagedUri(asset: number | string): string
}
