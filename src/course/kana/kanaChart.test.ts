/*
 * Pins the tint at its start, its first step and its cap, and the panel width in middling, wide
 * and very narrow windows.
 */
import { expect, it } from 'vitest'
import { kanaClickTint, kanaDialogPanelWidth } from './kanaChart'

it.each([
  [0, 0.2],
  [1, 0.3],
  [8, 1],
  [100, 1],
])('tints a kana tapped %i times by %d', (clicks, tint) => {
  expect(kanaClickTint(clicks)).toBe(tint)
})

it.each([
  [375, 295],
  [1024, 420],
  [60, 0],
])('gives the dialog in a window %i wide a panel of %i', (window, panel) => {
  expect(kanaDialogPanelWidth(window)).toBe(panel)
})
