/*
 * Works out the bar from the tabs on either side of the pager's position. The functions are
 * worklets, so KanaTabs can call them while the pager moves.
 */
import { KANA_CHART } from './kanaChart'

type Tabs = { count: number; pageWidth: number; labelWidths: Readonly<Record<number, number>> }

const { minimumIndicator } = KANA_CHART

function barUnder(index: number, { count, pageWidth, labelWidths }: Tabs) {
  'worklet'
  // A label that isn't measured yet counts as 0 and gets the minimum of 24.
  const width = Math.max(minimumIndicator, labelWidths[index] ?? 0)
  const left = ((index + 0.5) * pageWidth) / count - width / 2
  return { left, right: left + width }
}

/** The bar under the tabs. Between two of them its leading edge runs ahead, so it stretches. */
export function tabIndicator(position: number, tabs: Tabs): { left: number; width: number } {
  'worklet'
  // Keeps the bar in place when the pager is pulled past either end.
  const within = Math.min(tabs.count - 1, Math.max(0, position))
  const index = Math.floor(within)
  const from = barUnder(index, tabs)
  const to = barUnder(Math.min(tabs.count - 1, index + 1), tabs)
  // A quarter turn per page: halfway, the right edge has covered 71% of its way and the left 29%.
  // Both meet their targets at the next tab.
  const angle = ((within - index) * Math.PI) / 2
  const left = from.left + (to.left - from.left) * (1 - Math.cos(angle))
  const right = from.right + (to.right - from.right) * Math.sin(angle)
  return { left, width: right - left }
}
