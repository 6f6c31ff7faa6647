import { Asset } from 'expo-asset'
import { createAudioPlayer } from 'expo-audio'
import { pauseActiveClip } from '../clip-surface/activePlayers'
import type { Audio } from './contract'
import { prepareAudioSession } from './audioSession'

/** At its end a sound stands still, too, and may tell only then that it was the end. */
const STANDSTILL_MS = 500

export const audio: Audio = {
  play(uri, { onEnded, onError }) {
    const player = createAudioPlayer({ uri })
    let hasPlayed = false
    let standstill: ReturnType<typeof setTimeout> | undefined
    const endByPause = () => {
      pauseActiveClip()
      onEnded()
    }
    const listener = player.addListener('playbackStatusUpdate', (status) => {
      clearTimeout(standstill)
      if (status.error) return onError()
      if (status.didJustFinish) return onEnded()
      hasPlayed ||= status.playing
      // A call, or headphones that were pulled out. A player that waits for data isn't "paused".
      if (hasPlayed && status.timeControlStatus === 'paused')
        standstill = setTimeout(endByPause, STANDSTILL_MS)
    })
    let stopped = false
    void prepareAudioSession().then(() => stopped || player.play())
    return () => {
      stopped = true
      clearTimeout(standstill)
      listener.remove()
      player.pause()
      player.remove()
      player.release()
    }
  },
  createCuePlayer(asset) {
    void prepareAudioSession()
    const player = createAudioPlayer(asset)
    player.shouldCorrectPitch = false
    return {
      replay({ volume, rate }) {
        player.volume = volume
        player.setPlaybackRate(rate)
        player.seekTo(0).catch(() => {})
        player.play()
      },
      pause: () => player.pause(),
      release() {
        player.remove()
        player.release()
      },
    }
  },
  packagedUri(asset) {
    const { localUri, uri } = Asset.fromModule(asset)
    return localUri ?? uri
  },
}
