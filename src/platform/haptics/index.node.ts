import type { HapticPattern, Haptics } from './contract'

/** What would have been felt, in order. */
export const playedHaptics: HapticPattern[] = []

let apiLevel = 34
let failure: 'at once' | 'later' | null = null

export const haptics: Haptics = {
  apiLevel: () => apiLevel,
  play(pattern) {
    if (failure === 'at once') throw new Error('No vibrator')
    if (failure === 'later') return Promise.reject(new Error('No vibrator'))
    playedHaptics.push(pattern)
    return Promise.resolve()
  },
}

export function simulateHaptics(device: { apiLevel?: number; failure?: typeof failure }): void {
  apiLevel = device.apiLevel ?? 34
  failure = device.failure ?? null
  playedHaptics.length = 0
}
