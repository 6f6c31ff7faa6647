// @vitest-environment jsdom
import { afterEach, expect, it, vi } from 'vitest'
import { scrollGestures } from './index.web'

afterEach(() => void vi.useRealTimers())

it.each([
  { why: 'the list scrolls by itself', input: 'scroll scroll scrollend', told: '' },
  { why: 'a tap comes before that', input: 'touchstart touchend scroll scrollend', told: '' },
  { why: 'a wheel moved nothing before that', input: 'wheel quiet scroll scrollend', told: '' },
  {
    why: 'the finger stops before it lifts',
    input: 'touchstart scroll scroll scrollend touchend quiet',
    told: 'drag stay',
  },
  {
    why: 'the finger flings',
    input: 'touchstart scroll touchend scroll scroll scrollend',
    told: 'drag let-go fling rest',
  },
  {
    why: 'a fling is caught',
    input: 'touchstart scroll touchend scroll touchstart scroll',
    told: 'drag let-go fling rest drag',
  },
  {
    why: 'a wheel turns',
    input: 'wheel scroll wheel scroll scrollend',
    told: 'drag let-go fling rest',
  },
])('tells "$told" when $why', ({ input, told }) => {
  vi.useFakeTimers()
  const element = document.createElement('div')
  const heard: string[] = []
  const stop = scrollGestures.watch(
    { getScrollableNode: () => element },
    {
      onDragBegin: () => heard.push('drag'),
      onDragEnd: ({ flings }) => heard.push(flings ? 'let-go' : 'stay'),
      onFlingBegin: () => heard.push('fling'),
      onFlingEnd: () => heard.push('rest'),
    },
  )
  for (const type of input.split(' ')) {
    if (type === 'quiet') vi.advanceTimersByTime(1000)
    else element.dispatchEvent(Object.assign(new Event(type), { touches: [] }))
  }
  stop()
  expect(heard.join(' ')).toBe(told)
})
