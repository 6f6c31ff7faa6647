import { requireOptionalNativeModule } from 'expo'
import type { MediaTransfer, MediaTransfers } from './contract'

type PlaybackModule = {
  setMediaTransferSampleRate?(rate: number): void
  addListener?(event: 'onMediaTransfer', listener: (transfer: MediaTransfer) => void): unknown
}

const playback = requireOptionalNativeModule<PlaybackModule>('PeltoPlayback')

export const mediaTransfers: MediaTransfers = {
  subscribe(listener) {
    try {
      playback?.setMediaTransferSampleRate?.(1)
      playback?.addListener?.('onMediaTransfer', listener)
    } catch {
      // An older player has no such event.
    }
  },
}
