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
      element.pause()
      element.removeAttribute('src')
      element.load()
    }
  },
  packagedUri: (asset) => Asset.fromModule(asset).uri,
}
