import type { HapticPattern, Haptics } from './contract'

export const haptics: Haptics = {
  apiLevel: () => Infinity,
  // Browsers know only lengths, and some can't vibrate at all.
  async play(pattern) {
    navigator.vibrate?.(LENGTHS_MS[pattern])
  },
}

const LENGTHS_MS: Record<HapticPattern, number | number[]> = {
  KEYBOARD_TAP: 8,
  CLOCK_TICK: 5,
  SEGMENT_TICK: 5,
  CONTEXT_CLICK: 12,
  LONG_PRESS: 25,
  CONFIRM: [12, 60, 20],
  REJECT: [20, 50, 20, 50, 20],
}
