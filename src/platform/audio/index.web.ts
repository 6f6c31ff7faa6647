import { Asset } from 'expo-asset'
import type { Audio } from './contract'

export const audio: Audio = {
  play(uri, { onEnded, onError }) {
    const element = new globalThis.Audio(uri)
    element.onended = () => onEnded()
    element.onerror = () => onError()
    // A refusal to play is no event of the element.
    element.play().catch(() => element.onerror?.('refused'))
    return () => {
      element.onended = element.onerror = null
      unload(element)
    }
  },
  createCuePlayer(asset) {
    const element = new globalThis.Audio(audio.packagedUri(asset))
    element.preservesPitch = false
    return {
      replay({ volume, rate }) {
        Object.assign(element, { volume, playbackRate: rate, currentTime: 0 })
        element.play().catch(() => {})
      },
      pause: () => element.pause(),
      release: () => unload(element),
    }
  },
  packagedUri: (asset) => Asset.fromModule(asset).uri,
}

function unload(element: HTMLAudioElement): void {
  element.pause()
  element.removeAttribute('src')
  element.load()
}
