/*
 * Tests the scheduler with fake timers and with jobs that end only when told: `job` writes its
 * name into `started` and puts its end into `finish`, so a test sees the order of starts and
 * decides when a lane gets free. Queue, lanes and leases belong to the scheduler's module and
 * outlive a test, so the cleanup has to empty them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { InteractionScope, WorkOwner } from './workScheduler'

const ENDED = { name: 'AbortError', message: 'Work owner ended or task cancelled.' }

let owner: WorkOwner
let screen: InteractionScope
let started: string[]
let finish: Record<string, () => void>

beforeEach(() => {
  vi.useFakeTimers()
  owner = new WorkOwner()
  screen = new InteractionScope()
  started = []
  finish = {}
})
// Disposing the owner doesn't end running jobs, which would keep their lanes taken in the next
// test. So their promises are resolved, and time passes once more before the real timers return.
afterEach(async () => {
  screen.dispose()
  owner.dispose()
  for (const end of Object.values(finish)) end()
  await pass()
  vi.useRealTimers()
})

// A timer of 0 ms that is set while time passes is due one millisecond later.
const pass = (ms = 1) => vi.advanceTimersByTimeAsync(ms)
const job = (name: string) => () => {
  started.push(name)
  return new Promise<string>((resolve) => {
    finish[name] = () => resolve(name)
  })
}
const defer = (name: string, priority: Parameters<WorkOwner['defer']>[2]) =>
  owner.defer(name, job(name), priority)

it('fills each lane up to its width', async () => {
  for (const name of ['c1', 'c2', 'c3']) defer(name, 'current')
  for (const name of ['p1', 'p2']) defer(name, 'prepare')
  defer('r1', 'refresh')
  await pass()
  expect(started).toEqual(['c1', 'c2', 'r1', 'p1'])
  finish.p1!()
  finish.c2!()
  await pass()
  // p1 ends first, yet c3 starts first: both places are free before the queue is looked at again,
  // and then the rank decides.
  expect(started.slice(4)).toEqual(['c3', 'p2'])
})

it('starts the next job when one only waits for the server, and counts that one once', async () => {
  const request = job('request')
  const waiting = owner.run('request', 'refresh', (_signal, leaveLane) => {
    leaveLane()
    return request()
  })
  for (const name of ['r1', 'r2']) defer(name, 'refresh')
  await pass()
  expect(started).toEqual(['request', 'r1'])
  finish.request!()
  expect(await waiting).toBe('request')
  await pass()
  // `request` has already given up its lane. If its end freed the lane once more, r2 would start
  // beside r1.
  expect(started).toEqual(['request', 'r1'])
})

it('waits while the learner interacts, but not for ever', async () => {
  defer('refresh', 'refresh')
  const end = screen.begin('tab')
  defer('current', 'current')
  await pass(1500)
  expect(started).toEqual(['current'])
  end()
  await pass()
  expect(started).toEqual(['current', 'refresh'])

  screen.begin('forgotten')
  defer('prepare', 'prepare')
  // The lease ends at 2000 ms and the waiting job starts a turn later, so 1999 is just too early
  // and 2001 enough.
  await pass(1999)
  expect(started).not.toContain('prepare')
  await pass(2)
  expect(started).toContain('prepare')
})

it('starts work that has waited too long in the middle of an interaction, oldest first', async () => {
  screen.begin('swipe')
  defer('old maintenance', 'maintenance')
  await pass(1000)
  defer('younger prepare', 'prepare')
  // Each `begin` replaces the lease before its deadline of 2000 ms. At the end the old job has
  // waited 5050 ms, past the limit of 5000, and the younger one 4050.
  for (let second = 1; second < 5; second += 1) {
    screen.begin('swipe')
    await pass(1000)
  }
  screen.begin('swipe')
  await pass(50)
  expect(started).toEqual(['old maintenance'])
})

it('does the same work once, as urgently as anyone wants it', async () => {
  const first = owner.run('page', 'maintenance', job('first'))
  defer('other', 'prepare')
  const second = owner.run('page', 'current', job('second'))
  expect(second).toBe(first)
  await pass()
  // Both run side by side only because `page` moved to the current lane. As maintenance it would
  // share the single speculative place with `other`.
  expect(started).toEqual(['first', 'other'])
  finish.first!()
  expect(await first).toBe('first')
  owner.defer('page', job('again'), 'current')
  await pass()
  expect(started).toContain('again')
})

it('cancels waiting work at once and running work when it returns', async () => {
  const waiting = owner.run('waiting', 'prepare', job('waiting'))
  owner.cancel('waiting')
  await expect(waiting).rejects.toMatchObject(ENDED)

  const settled = vi.fn()
  const running = owner.run('running', 'prepare', job('running'))
  running.catch(settled)
  await pass()
  owner.cancel('running')
  await pass()
  // The job ignores its signal, so the promise stays open until the job returns, and then rejects
  // in spite of the value.
  expect([started, settled.mock.calls.length]).toEqual([['running'], 0])
  finish.running!()
  await expect(running).rejects.toMatchObject(ENDED)
})

it('takes no more work after its end', async () => {
  const waiting = owner.run('a', 'current', job('a'))
  owner.dispose()
  await expect(waiting).rejects.toMatchObject(ENDED)
  await expect(owner.run('b', 'current', job('b'))).rejects.toMatchObject(ENDED)
  await pass()
  expect(started).toEqual([])
})

it('passes a failure on and goes on with the next', async () => {
  const broken = new Error('broken')
  const failing = owner.run('a', 'refresh', () => {
    throw broken
  })
  defer('next', 'refresh')
  // Attached before time passes, so the rejection has a handler when it comes.
  const failure = expect(failing).rejects.toBe(broken)
  await pass()
  await failure
  await pass()
  expect(started).toEqual(['next'])
})

it('keeps leases of the same name apart in two scopes', async () => {
  const other = new InteractionScope()
  const endFirst = screen.begin('tab')
  other.begin('tab')
  defer('prepare', 'prepare')
  // Leases are told apart by object, not by name: this one ends, while that of `other` still holds
  // `prepare` back.
  endFirst()
  await pass()
  expect(started).toEqual([])
  other.dispose()
  await pass()
  expect(started).toEqual(['prepare'])
})
