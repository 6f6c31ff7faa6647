import type { Audio, SoundEvents } from './contract'

/** What is sounding now. A test plays the loudspeaker: it ends a sound, or lets it fail. */
export const playingSounds: (SoundEvents & { uri: string })[] = []

/** The cue players that exist now, with what each has played. */
export const cuePlayers: {
  uri: string
  isSounding: boolean
  played: { volume: number; rate: number }[]
}[] = []

export const audio: Audio = {
  play(uri, events) {
    const sound = { uri, ...events }
    playingSounds.push(sound)
    return () => void playingSounds.splice(playingSounds.indexOf(sound), 1)
  },
  createCuePlayer(asset) {
    const player: (typeof cuePlayers)[number] = {
      uri: String(asset),
      isSounding: false,
      played: [],
    }
    cuePlayers.push(player)
    return {
      replay(sound) {
        player.isSounding = true
        player.played.push(sound)
      },
      pause: () => void (player.isSounding = false),
      release: () => void cuePlayers.splice(cuePlayers.indexOf(player), 1),
    }
  },
  packagedUri: String,
}
