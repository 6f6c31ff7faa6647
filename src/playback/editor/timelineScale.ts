/*
 * Converts between clip time and timeline pixels at one shared scale, and formats times for
 * display.
 */
import { PLAYBACK_WINDOW_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'

const MS_PER_PIXEL = 1000 / PLAYBACK_WINDOW_PRESENTATION.pxPerSecond

export const toPixels = (ms: number) => ms / MS_PER_PIXEL
export const toMs = (pixels: number) => pixels * MS_PER_PIXEL

/** 65400 is 01:05. */
export function minutesAndSeconds(ms: number): string {
  // Rounds to the nearest second: 59600 becomes 01:00, and a negative time 00:00.
  const seconds = Math.max(0, Math.round(ms / 1000))
  return [Math.floor(seconds / 60), seconds % 60].map((n) => String(n).padStart(2, '0')).join(':')
}
