/*
 * Checks `StateLifecycle` by the order in which it uses its adapter. The fake adapter and the work
 * write into one `calls` list, so a test can compare the whole sequence.
 */
import { expect, it } from 'vitest'
import { StateLifecycle } from './stateLifecycle'
import { StateRuntime } from './stateRuntime'

function setUp() {
  const calls: string[] = []
  const runtime = new StateRuntime(() => 'anna')
  const lifecycle = new StateLifecycle({
    resume: async () => void calls.push('resume'),
    suspend: async () => void calls.push('suspend'),
    cancel: () => void calls.push('cancel'),
  })
  return { calls, lifecycle, lease: runtime.capture(), runtime }
}

it('acts on the latest of several requests only', async () => {
  const { calls, lifecycle, lease } = setUp()
  await Promise.all([lifecycle.request(lease), lifecycle.request()])
  // The stop cancels at once, before any queued step runs. The first step then finds revision 1
  // replaced by 2 and returns, which is why there is no `resume`.
  expect(calls).toEqual(['cancel', 'suspend'])
})

it('resumes once for one lease, and refuses an ended one at once', async () => {
  const { calls, lifecycle, lease, runtime } = setUp()
  await lifecycle.request(lease)
  // Leases are compared by owner and epoch, so a copy counts as the same lease.
  await lifecycle.request({ ...lease })
  expect(calls).toEqual(['resume'])
  runtime.invalidate()
  expect(() => lifecycle.request(lease)).toThrow('ended session')
})

it('runs work on the connection, and keeps it only when it is wanted anyway', async () => {
  const { calls, lifecycle, lease } = setUp()
  const work = async () => calls.push('work')
  await lifecycle.run(lease, work)
  await lifecycle.request(lease)
  await lifecycle.run(lease, work)
  // The first run suspends because nothing asked for the connection. The second finds it already
  // resumed and wanted, so it adds only `work`.
  expect(calls).toEqual(['resume', 'work', 'suspend', 'resume', 'work'])
})

it("doesn't start work that a request to stop has overtaken", async () => {
  const { calls, lifecycle, lease } = setUp()
  const result = lifecycle.run(lease, async () => calls.push('work'))
  const stopped = lifecycle.request()
  await expect(result).rejects.toMatchObject({ fault: { code: 'lifecycle-suspended' } })
  await stopped
  // The work fails its revision check after resuming. The first `suspend` is that run cleaning up,
  // the second is the stop itself.
  expect(calls).toEqual(['cancel', 'resume', 'suspend', 'suspend'])
})

it('drops queued requests when invalidated, and leaves the closing to the caller', async () => {
  const { calls, lifecycle, lease } = setUp()
  void lifecycle.request(lease)
  lifecycle.invalidate()
  await lifecycle.settled()
  expect(calls).toEqual(['cancel'])
})

it('goes on after a failed step', async () => {
  const { calls, lifecycle, lease } = setUp()
  const failed = lifecycle.run(lease, () => Promise.reject(new Error('of the work')))
  const next = lifecycle.run(lease, async () => calls.push('next'))
  await expect(failed).rejects.toThrow('of the work')
  await next
  // The queue swallows the failure for the next step, while the caller of the failed run still
  // receives it.
  expect(calls).toEqual(['resume', 'suspend', 'resume', 'next', 'suspend'])
})
