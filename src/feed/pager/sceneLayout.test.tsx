// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { subtitleArea } from './ClipSubtitleSlot'
import { FeedControls } from './FeedLayout'
import { scalingDots } from './scalingDots'
import { ScalingDotsWindow } from './ScalingDotsWindow'

afterEach(cleanup)

it.each([
  { total: 3, activeIndex: 1, shift: 0, windowWidth: 40, states: 'full active full' },
  {
    total: 9,
    activeIndex: 0,
    shift: 0,
    windowWidth: 62,
    states: 'active full full mid edge - - - -',
  },
  {
    total: 9,
    activeIndex: 5,
    shift: 33,
    windowWidth: 62,
    states: '- - - edge mid active mid edge -',
  },
  {
    total: 9,
    activeIndex: 7,
    shift: 44,
    windowWidth: 62,
    states: '- - - - edge mid full active full',
  },
  {
    total: 7,
    activeIndex: 0,
    card: true,
    shift: 0,
    windowWidth: 62,
    states: 'full full full mid edge -',
  },
  { total: 2, activeIndex: 1, card: true, shift: 0, windowWidth: 18, states: 'active' },
])(
  'draws page $activeIndex of $total as "$states"',
  ({ card, states, shift, windowWidth, ...place }) => {
    const { dots, ...row } = scalingDots({ ...place, hasLeadingCard: card })
    expect(dots.map(({ state }) => (state === 'hidden' ? '-' : state)).join(' ')).toBe(states)
    expect(row).toEqual({ shift, windowWidth })
  },
)

it('selects the page of a dot, the card counted, but neither the current one nor a hidden one', () => {
  const onSelect = vi.fn()
  render(<ScalingDotsWindow total={9} activeIndex={1} hasLeadingCard top={0} onSelect={onSelect} />)
  for (const dot of ['card', 1, 2, 8]) fireEvent.click(screen.getByTestId(`scaling-dot-${dot}`))
  expect(onSelect.mock.calls.flat()).toEqual([0, 2])
})

const rail = { top: 0, height: 100 }
it.each([
  { why: 'a plain page', area: { top: '70%', maxHeight: 240, paddingTop: 46, right: 0 } },
  {
    why: 'a dock',
    slot: { inset: 100 },
    area: { top: undefined, bottom: 100, maxHeight: 240, paddingTop: 16 },
  },
  { why: 'filling', slot: { fillSpace: true, inset: 40 }, area: { top: '70%', maxHeight: 200 } },
  { why: 'a given top', slot: { top: 500, inset: 40 }, area: { top: 500, maxHeight: 260 } },
  { why: 'a portrait clip', slot: { landscape: false }, area: { top: undefined, paddingTop: 16 } },
  { why: 'actions in the corner', scene: { actionWidth: 48 }, area: { right: 68 } },
  {
    why: 'actions in a rail',
    scene: { actionWidth: 48, utilityViewport: rail },
    area: { right: 0 },
  },
  {
    why: 'an unmeasured scene',
    scene: { height: 0, actionWidth: 48 },
    area: { maxHeight: undefined, right: 0 },
  },
])('places the subtitles for $why', ({ slot = {}, scene, area }) => {
  expect(subtitleArea(slot, { height: 800, actionWidth: 0, ...scene }, 'standard')).toMatchObject(
    area,
  )
})

it('refuses controls outside a feed', () => {
  expect(() => render(<FeedControls />)).toThrow('requires the fixed FeedLayoutProvider')
})
