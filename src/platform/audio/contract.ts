export type SoundEvents = {
  onEnded(): void
  /** It couldn't be loaded, or broke off, or wasn't allowed to play. */
  onError(): void
}

/** Holds one sound ready, to be heard again and again without a delay. */
export type CuePlayer = {
  /** From the beginning, also while it still sounds. Another rate is another pitch. */
  replay(sound: { volume: number; rate: number }): void
  pause(): void
  release(): void
}

/** Plays short sounds, beside whatever else is playing. */
export type Audio = {
  /** Starts a sound. Returns what stops it and frees its player: call that after its end too. */
  play(uri: string, events: SoundEvents): () => void
  createCuePlayer(asset: number): CuePlayer
  /** The address of a sound that was imported from the assets. */
  packagedUri(asset: number | string): string
}
