/*
 * Exercises the two serial queues of this folder with real leases from `StateRuntime`. The first
 * two tests drive `StateInitialization` with a counting step, so each expected number is the sum
 * of all openings so far. The last drives `StateReplica` with an adapter that logs the start and
 * end of each step, which would show any overlap.
 */
import { expect, it, vi } from 'vitest'
import { StateOperationEndedError, StateRuntime } from '@/lib/state/stateRuntime'
import { StateInitialization } from './stateInitialization'
import { StateReplica } from './stateReplica'

const runtime = new StateRuntime(() => 'me')

it('opens once for each lease, and again after a failure or a reset', async () => {
  const initialization = new StateInitialization(runtime)
  const step = vi.fn(async () => {})
  const lease = runtime.capture()
  await Promise.all([initialization.run(lease, step), initialization.run(runtime.capture(), step)])
  expect(step).toHaveBeenCalledTimes(1)

  initialization.reset()
  step.mockRejectedValueOnce(new Error('disk full'))
  await expect(initialization.run(lease, step)).rejects.toThrow('disk full')
  await initialization.run(lease, step)
  // One opening before the reset, one that failed and one retry. The failed run forgets itself, so
  // the retry needs no `reset`.
  expect(step).toHaveBeenCalledTimes(3)

  runtime.invalidate()
  await expect(initialization.run(lease, step)).rejects.toThrow(StateOperationEndedError)
  await initialization.run(runtime.capture(), step)
  expect(step).toHaveBeenCalledTimes(4)
})

it('opens anew for a lease that joined an opening whose own lease ended', async () => {
  let lifetime = {}
  const session = new StateRuntime(() => 'me', {
    current: () => lifetime,
    subscribe: () => () => {},
  })
  const initialization = new StateInitialization(session)
  const step = vi.fn(async () => {})
  const ended = initialization.run(session.capture(), step)
  // Ends the first lease before its step begins, since `run` defers the step behind `settled()`.
  // The second call joins that opening, sees it end and starts its own, so the step runs once.
  lifetime = {}
  await Promise.all([
    expect(ended).rejects.toThrow(StateOperationEndedError),
    initialization.run(session.capture(), step),
  ])
  expect(step).toHaveBeenCalledTimes(1)
})

it('shares one synchronisation, queues another behind it, and closes last', async () => {
  const log: string[] = []
  const log1 = (name: string) => async () => {
    log.push(`${name}…`)
    await new Promise((resolve) => setTimeout(resolve, 1))
    log.push(name)
  }
  const replica = new StateReplica(runtime, {
    open: log1('open'),
    pull: log1('pull'),
    prepare: () => Promise.reject(new Error('only makes reads faster')),
    settle: log1('settle'),
    close: log1('close'),
    clear: log1('clear'),
  })
  const lease = runtime.capture()
  await Promise.all([
    replica.synchronize(lease),
    replica.synchronize(lease),
    replica.synchronize(lease, { afterCurrent: true }),
    replica.synchronize(lease),
    replica.close(),
  ])
  // Four calls make two rounds: the second joins the first, the third queues a new round, and the
  // fourth joins the third.
  const once = ['open…', 'open', 'pull…', 'pull', 'settle…', 'settle']
  expect(log).toEqual([...once, ...once, 'close…', 'close'])
})
