/*
 * Checks that `notify` carries on past a listener that throws, and skips one that was removed
 * earlier in the same round.
 */
import { expect, it } from 'vitest'
import { createListeners } from './listeners'

it('calls the others when one listener throws, but none that has left meanwhile', () => {
  const { subscribe, notify } = createListeners()
  const called: string[] = []
  subscribe(() => {
    leave()
    throw new Error('Broken.')
  })
  const leave = subscribe(() => called.push('left'))
  subscribe(() => called.push('stayed'))
  notify()
  expect(called).toEqual(['stayed'])
})
