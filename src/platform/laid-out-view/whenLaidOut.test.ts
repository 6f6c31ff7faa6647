// @vitest-environment jsdom
import { afterEach, expect, it, vi } from 'vitest'
import { whenLaidOut } from './index.web'

afterEach(() => vi.unstubAllGlobals())

it('measures a view at once, but on a page that is not displayed only when it is', () => {
  const observers = new Set<() => void>()
  class Observer {
    constructor(readonly notify: () => void) {}
    observe = () => observers.add(this.notify)
    disconnect = () => observers.delete(this.notify)
  }
  vi.stubGlobal('ResizeObserver', Observer)
  const view = document.createElement('div')
  const measure = vi.fn()
  const measureView = () => whenLaidOut(view as never, measure)
  measureView()
  expect(measure).toHaveBeenCalledTimes(1)

  view.checkVisibility = () => false
  measureView()() // gives up
  measureView()
  expect(measure).toHaveBeenCalledTimes(1)
  observers.forEach((notify) => notify())
  expect(measure).toHaveBeenCalledTimes(2)
  expect(observers.size).toBe(0)
})
