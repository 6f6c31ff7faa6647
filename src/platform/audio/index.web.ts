import { Asset } from 'expo-asset'
import { returnMediaElement, takeMediaElement } from '../clip-surface/browser/mediaElements'
import type { Audio } from './contract'

export const audio: Audio = {
  play(uri, { onEnded, onError }) {
    const element = takeMediaElement()
    const over = new AbortController()
    const { signal } = over
    element.addEventListener('ended', () => onEnded(), { signal })
    element.addEventListener('error', () => onError(), { signal })
    element.src = uri
    // A refusal to play is no event of the element.
    element.play().catch(() => signal.aborted || onError())
    return () => {
      over.abort()
      returnMediaElement(element)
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
      release() {
        element.pause()
        element.removeAttribute('src')
        element.load()
      },
    }
  },
  packagedUri: (asset) => Asset.fromModule(asset).uri,
}
