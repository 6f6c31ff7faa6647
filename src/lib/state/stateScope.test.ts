/*
 * Exercises a scope through a check whose outcome the test can switch and a set of observers that
 * are told of each switch. The first tests cover calls and runs that meet the end of the scope at
 * different moments; the `subscribe` group does the same for a source of notices. Empty observer
 * and source sets at the end show that nothing stays subscribed.
 */
import { describe, expect, it, vi } from 'vitest'
import { StateScope } from './stateScope'

function setUp() {
  let failure: Error | null = null
  const observers = new Set<() => void>()
  const scope = new StateScope(
    () => {
      if (failure) throw failure
    },
    (onChange) => {
      observers.add(onChange)
      return () => void observers.delete(onChange)
    },
  )
  const setFailure = (next: Error | null) => {
    failure = next
    // Goes over a copy, because an observer that sees the end removes itself from the set during
    // the loop.
    for (const observer of [...observers]) observer()
  }
  return { scope, setFailure, observers }
}

const ended = new Error('ended')

it('stays closed with its first failure, even if the check would pass again', () => {
  const { scope, setFailure } = setUp()
  setFailure(ended)
  expect(() => scope.assertCurrent()).toThrow(ended)
  setFailure(null)
  expect(scope.active).toBe(false)
  expect(scope.failure).toBe(ended)
})

it("lets its failure win over the work's own", async () => {
  const { scope, setFailure } = setUp()
  const work = () => {
    setFailure(ended)
    throw new Error('of the work')
  }
  expect(() => scope.call(work)).toThrow(ended)
  // `call` has already closed the scope, so `run` rejects at its first check and doesn't start the
  // work again.
  await expect(scope.run(work)).rejects.toThrow(ended)
})

it('fails pending work at once when it ends', async () => {
  const { scope, setFailure, observers } = setUp()
  // `run` subscribes its observer before it returns, so the very next line already reaches it.
  const result = scope.run(() => new Promise(() => {}))
  setFailure(ended)
  await expect(result).rejects.toThrow(ended)
  expect(observers.size).toBe(0)
})

it("doesn't deliver a result that was ready before the end but not yet handed over", async () => {
  const { scope, setFailure } = setUp()
  const result = scope.run(() => 'ready')
  // The result's own microtask was queued first, so the inner promise resolves with 'ready' and
  // drops its observer. The failure comes next, and the last check in `run` turns the result into
  // a rejection.
  queueMicrotask(() => setFailure(ended))
  await expect(result).rejects.toThrow(ended)
})

describe('subscribe', () => {
  const source = () => {
    const notifies = new Set<() => void>()
    return {
      notifies,
      subscribe(notify: () => void) {
        notifies.add(notify)
        return () => void notifies.delete(notify)
      },
    }
  }

  it('tells of the end once, and then no more', () => {
    const { scope, setFailure, observers } = setUp()
    const { subscribe, notifies } = source()
    const listener = vi.fn()
    scope.subscribe(subscribe, listener)
    const [notify] = notifies
    notify?.()
    setFailure(ended)
    notify?.()
    // One call for the source's notice and one for the end; the notice after that finds the
    // subscription stopped.
    expect(listener).toHaveBeenCalledTimes(2)
    expect(notifies.size + observers.size).toBe(0)
  })

  it('goes on after a listener that throws, until it is stopped', () => {
    const { scope, observers } = setUp()
    const { subscribe, notifies } = source()
    const listener = vi.fn(() => {
      throw new Error('of the listener')
    })
    const stop = scope.subscribe(subscribe, listener)
    for (let times = 0; times < 2; times += 1) notifies.forEach((notify) => notify())
    expect(listener).toHaveBeenCalledTimes(2)
    stop()
    expect(notifies.size + observers.size).toBe(0)
  })

  it('keeps nothing of a source that ended the scope while it was being subscribed', () => {
    const { scope, setFailure } = setUp()
    const { subscribe, notifies } = source()
    const listener = vi.fn()
    scope.subscribe((notify) => {
      setFailure(ended)
      return subscribe(notify)
    }, listener)
    // The end arrives before the source has returned its stop function. The listener hears of it
    // at once, and the late stop function is still called, which empties `notifies`.
    expect(listener).toHaveBeenCalledTimes(1)
    expect(notifies.size).toBe(0)
  })

  it('never calls anybody on an ended scope', () => {
    const { scope, setFailure } = setUp()
    setFailure(ended)
    const subscribe = vi.fn()
    scope.subscribe(subscribe, vi.fn())()
    expect(subscribe).not.toHaveBeenCalled()
  })
})
