import type { Focus } from './contract'

/** A phone does this by itself. */
export const focus: Focus = {
  noteOpening: () => () => {},
  enterWindow: () => () => {},
  goOnIn() {},
}
