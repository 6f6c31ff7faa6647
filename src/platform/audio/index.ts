import { Asset } from 'expo-asset'
import { createAudioPlayer } from 'expo-audio'
import type { Audio } from './contract'

export const audio: Audio = {
  play(uri, { onEnded, onError }) {
    // Otherwise the end of a word would end the audio session of the clip behind it.
    const player = createAudioPlayer({ uri }, { keepAudioSessionActive: true })
    const listener = player.addListener('playbackStatusUpdate', (status) => {
      if (status.error) onError()
      else if (status.didJustFinish) onEnded()
    })
    player.play()
    return () => {
      listener.remove()
      player.pause()
      player.remove()
      player.release()
    }
  },
  createCuePlayer(asset) {
    const player = createAudioPlayer(asset, { keepAudioSessionActive: true })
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
