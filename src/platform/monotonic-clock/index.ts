import { requireOptionalNativeModule } from 'expo'
import type { MonotonicClock } from './contract'

type PlaybackModule = { clock(): { uptimeMs: number; elapsedMs: number } }

const playback = requireOptionalNativeModule<PlaybackModule>('PeltoPlayback')

// Without the module there is one such clock. Whether it counts sleep differs between systems.
export const monotonicClock: MonotonicClock = {
  now: () => playback?.clock() ?? { uptimeMs: performance.now(), elapsedMs: performance.now() },
}
