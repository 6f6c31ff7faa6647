import { expect, it } from 'vitest'
import { popoverSide } from './popoverSide'

it.each([
  { preferred: 'bottom', pageY: 380, height: 160, side: 'bottom', why: 'it fits there' },
  { preferred: 'bottom', pageY: 400, height: 160, side: 'top', why: 'its pointer would not fit' },
  { preferred: 'top', pageY: 100, height: 160, side: 'bottom', why: 'the node is too high' },
  { preferred: 'top', pageY: 320, height: 400, side: 'top', why: 'the other side is no better' },
] as const)('stands at the $side when $why', ({ preferred, pageY, height, side }) => {
  const measures = { node: { pageY, height: 65 }, popover: { height }, window: { height: 640 } }
  expect(popoverSide(preferred, measures)).toBe(side)
})
