// What a drag does to a word's row. All of it runs on the interface thread.
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { friction, statusWidth, manageWidth } = nativeVisualTokens.wordSwipe
const statusThreshold = statusWidth / 2
const managementThreshold = manageWidth / 2

/** Whether the row has a panel, and whether that was open when the drag began. */
export type RowPanel = { canAdd: boolean; isOpen: boolean }

export function restingOffset(isOpen: boolean): number {
  'worklet'
  return isOpen ? manageWidth : 0
}

/** Where the content stands once the finger is `x` to the right of where it came down. */
export function dragOffset(x: number, { canAdd, isOpen }: RowPanel): number {
  'worklet'
  const offset = restingOffset(isOpen) + x / friction
  return Math.min(Math.max(offset, -statusWidth), canAdd ? manageWidth : 0)
}

export function releaseRow(
  { x, y }: { x: number; y: number },
  { canAdd, isOpen }: RowPanel,
): { toggles: boolean; isOpen: boolean } {
  'worklet'
  if (Math.abs(y) >= Math.abs(x)) return { toggles: false, isOpen }
  const distance = x / friction
  if (isOpen) return { toggles: false, isOpen: canAdd && distance > -managementThreshold }
  return {
    toggles: distance <= -statusThreshold,
    isOpen: canAdd && distance >= managementThreshold,
  }
}
