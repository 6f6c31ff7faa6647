import { expect, it, vi } from 'vitest'
import { simulateAppState } from '../app-state/index.node.ts'
import { repeatOnReturn } from './repeatOnReturn'

it('begins again when the learner returns, and reports what fails while they are there', async () => {
  let breakOff = () => {}
  const attempt = vi.fn(() => new Promise((_, reject) => (breakOff = () => reject('lost'))))
  const { signal } = new AbortController()
  const download = expect(repeatOnReturn(attempt, signal)).rejects.toBe('lost')

  simulateAppState('background')
  breakOff()
  await new Promise(setImmediate)
  expect(attempt).toHaveBeenCalledTimes(1)
  simulateAppState('active')
  await expect.poll(() => attempt).toHaveBeenCalledTimes(2)
  breakOff()
  await download
})

it('ends with its signal while the learner is elsewhere', async () => {
  const caller = new AbortController()
  simulateAppState('background')
  const download = expect(
    repeatOnReturn(() => Promise.reject('lost'), caller.signal),
  ).rejects.toMatchObject({ name: 'AbortError' })
  await new Promise(setImmediate)
  caller.abort()
  await download
  simulateAppState('active')
})
