import { Asset } from 'expo-asset'
import { createAudioPlayer } from 'expo-audio'
import type { Audio } from './contract'
import { setMixedMode } from './mixedMode'

// Otherwise the end of a word would end the audio session of the clip behind it.
const KEEP_SESSION = { keepAudioSessionActive: true }

export const audio: Audio = {
  play(uri, { onEnded, onError }) {
    const player = createAudioPlayer({ uri }, KEEP_SESSION)
    const listener = player.addListener('playbackStatusUpdate', (status) => {
      if (status.error) onError()
      else if (status.didJustFinish) onEnded()
    })
    let stopped = false
    void setMixedMode().then(() => stopped || player.play())
    return () => {
      stopped = true
      listener.remove()
      player.pause()
      player.remove()
      player.release()
    }
  },
  createCuePlayer(asset) {
    void setMixedMode()
    const player = createAudioPlayer(asset, KEEP_SESSION)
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
