import { describe, expect, it } from 'vitest'
import { StateRuntime } from '@/lib/state/stateRuntime'
import { type OutboxSource, StateOutbox } from './stateOutbox'

const runtime = new StateRuntime(() => 'owner')
const lease = runtime.capture()

/** A queue of so many batches, each of which takes a second to send. */
function queue(length: number) {
  let now = 0
  const log: string[] = []
  const outbox = new StateOutbox(runtime, () => now)
  const source: OutboxSource<number> = {
    next: async () => (length > 0 ? length : null),
    send: async (_, batch) => {
      now += 1000
      log.push(`send ${batch}`)
    },
    acknowledge: async (_, batch) => {
      length -= 1
      log.push(`done ${batch}`)
    },
  }
  return { outbox, source, log }
}

describe('a flush', () => {
  it.each([
    { why: 'the queue is empty', maxBatches: 9, deadline: 9000, sent: 3 },
    { why: 'it has sent enough', maxBatches: 2, deadline: 9000, sent: 2 },
    { why: 'its time is up', maxBatches: 9, deadline: 1500, sent: 2 },
    { why: 'its time was up before', maxBatches: 9, deadline: 0, sent: 0 },
  ])('ends when $why', async ({ maxBatches, deadline, sent }) => {
    const { outbox, source, log } = queue(3)
    const options = { maxBatches, deadline, yieldOnDeadline: true }
    expect(await outbox.flush(lease, source, options)).toBe(sent)
    expect(log.filter((line) => line.startsWith('done'))).toHaveLength(sent)
  })

  it('keeps what it sent too late for a hard deadline, and the next one still runs', async () => {
    const { outbox, source, log } = queue(1)
    const hurried = outbox.flush(lease, source, {
      maxBatches: 9,
      deadline: 500,
      yieldOnDeadline: false,
    })
    const patient = outbox.flush(lease, source, {
      maxBatches: 9,
      deadline: 9000,
      yieldOnDeadline: false,
    })
    await expect(hurried).rejects.toThrow('timed out')
    expect(await patient).toBe(1)
    expect(log).toEqual(['send 1', 'send 1', 'done 1'])
  })

  it.each([
    { maxBatches: 0, deadline: 1 },
    { maxBatches: 1, deadline: NaN },
  ])('is refused with $maxBatches batches until $deadline', async (options) => {
    const { outbox, source, log } = queue(1)
    await expect(
      outbox.flush(lease, source, { ...options, yieldOnDeadline: true }),
    ).rejects.toThrow('Outbox')
    expect(log).toEqual([])
  })
})
