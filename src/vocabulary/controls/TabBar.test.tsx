// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { TabBar } from './TabBar'

afterEach(cleanup)

const bar = (counts: (number | null)[], countScope = '') => (
  <TabBar
    items={counts.map((count, index) => ({ key: `${index}`, label: 'Tab', count }))}
    selected="0"
    onChange={() => {}}
    animateCounts
    countScope={countScope}
  />
)
/**
 * Reads the middle tab, whose key is its index 1. A part that isn't drawn gives undefined.
 */
const part = (name: string) => screen.queryByTestId(`tab-count-1-${name}`)?.textContent

// The measure holds a zero for each digit of the widest count so far: 120 gives 000, and 91 keeps
// it. In the scope "filtered", 40 starts again with 00 and no previous count. A null count shows
// as … and isn't taken for a previous one.
it('rolls counts in a width that only grows, and begins afresh in another scope', async () => {
  const { rerender } = await act(async () => render(bar([5, null, 3])))
  expect(screen.getByRole('tab', { name: 'Tab …' })).toBeDefined()

  rerender(bar([5, 120, 3]))
  expect([part('measure'), part('previous'), part('current')]).toEqual(['000', undefined, '120'])
  rerender(bar([5, 91, 3]))
  expect([part('measure'), part('previous'), part('current')]).toEqual(['000', '120', '91'])
  rerender(bar([5, 40, 3], 'filtered'))
  expect([part('measure'), part('previous'), part('current')]).toEqual(['00', undefined, '40'])
})
