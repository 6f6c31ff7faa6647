import { MINUTE_MS } from './listeningLabel'

const STEPS = [10, 15, 20, 30, 45, 60, 90, 120, 180, 240, 360]

/** Where the week chart's axis ends. Always even, so that its middle is a whole minute too. */
export function axisTopMinutes(largestMs: number): number {
  const needed = Math.ceil(largestMs / MINUTE_MS)
  const step = STEPS.find((minutes) => minutes >= needed) ?? Math.ceil(needed / 60) * 60
  return Math.ceil(step / 2) * 2
}
