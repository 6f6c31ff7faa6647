import type { Audio, SoundEvents } from './contract'

/** What is sounding now. A test plays the loudspeaker: it ends a sound, or lets it fail. */
export const playingSounds: (SoundEvents & { uri: string })[] = []

export const audio: Audio = {
  play(uri, events) {
    const sound = { uri, ...events }
    playingSounds.push(sound)
    return () => void playingSounds.splice(playingSounds.indexOf(sound), 1)
  },
  packagedUri: String,
}
