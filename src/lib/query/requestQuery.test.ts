/*
 * Checks that callers with one key share a run of the source, that each can leave alone, and that
 * the source is aborted once nobody waits. A source held open by hand keeps callers waiting
 * together, and isAborted reads the signal its first call received.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createSessionQueryClient } from './accountSession'
import { requestQuery } from './requestQuery'

// A new client for each test, so no cached word or shared request carries over.
beforeEach(() => void createSessionQueryClient())

function slowSource() {
  const answer = Promise.withResolvers<string | undefined>()
  const source = vi.fn((_signal: AbortSignal) => answer.promise)
  return { source, answer, isAborted: () => source.mock.calls[0]![0].aborted }
}

it('runs once for all who ask meanwhile, and again for whoever asks afterwards', async () => {
  const { source, answer } = slowSource()
  // gcTime Infinity keeps the answer cached, so the second run below shows that it isn't used to
  // reply.
  const ask = () => requestQuery(['word'], source, undefined, { gcTime: Infinity })
  const both = Promise.all([ask(), ask()])
  answer.resolve('猫')
  expect(await both).toEqual(['猫', '猫'])
  expect(source).toHaveBeenCalledTimes(1)
  await ask()
  expect(source).toHaveBeenCalledTimes(2)
})

it('goes on when one caller leaves', async () => {
  const { source, answer, isAborted } = slowSource()
  const leaving = new AbortController()
  const left = requestQuery(['word'], source, leaving.signal)
  const staying = requestQuery(['word'], source)
  leaving.abort(new Error('gone'))
  await expect(left).rejects.toThrow('gone')
  expect(isAborted()).toBe(false)
  answer.resolve(undefined) // work without a result is no failure
  expect(await staying).toBeUndefined()
})

it('is aborted when the last caller leaves, and the next caller starts afresh', async () => {
  const { source, isAborted } = slowSource()
  const leaving = new AbortController()
  const left = requestQuery(['word'], source, leaving.signal)
  leaving.abort()
  // Asked before the rejection is awaited: leaving has already removed the old request, so this
  // caller doesn't join the aborted run.
  const next = requestQuery(['word'], async () => '犬')
  await expect(left).rejects.toMatchObject({ name: 'AbortError' })
  expect(isAborted()).toBe(true)
  expect(await next).toBe('犬')
})

it('starts nothing for a caller that has left already', async () => {
  const { source } = slowSource()
  await expect(requestQuery(['word'], source, AbortSignal.abort())).rejects.toThrow()
  expect(source).not.toHaveBeenCalled()
})
