/** Named after the feedback constants of Android's views. */
export type HapticPattern =
  | 'KEYBOARD_TAP'
  | 'CLOCK_TICK'
  | 'SEGMENT_TICK'
  | 'CONTEXT_CLICK'
  | 'LONG_PRESS'
  | 'CONFIRM'
  | 'REJECT'

export type Haptics = {
  /** The Android API level, which decides what patterns there are. Elsewhere: as if it had them all. */
  apiLevel(): number
  /** May throw at once, or fail later. */
  play(pattern: HapticPattern): Promise<void>
}
