/*
 * Tests `StateResource` over a fake port, and `resourceView` over a real query read. The first
 * part feeds in stored texts and checks what value, origin and preview come out, and what a write
 * hands to the port. The second is about identity: which snapshot, view and storage binding stay
 * the same.
 */
import { describe, expect, it, vi } from 'vitest'
import { createQueryClient } from '@/lib/query/createQueryClient'
import { createQueryRead } from '@/lib/query/reads'
import {
  bindDeviceResource,
  deviceResourceBinding,
  type DevicePersistence,
} from './deviceResourceBinding'
import { resourceView, StateResource, type PortReading, type ResourceValue } from './stateResource'
import { StateRuntime } from './stateRuntime'
import { contextScope } from './stateScope'

const runtime = new StateRuntime(() => 'device')
const definition = {
  key: 'daily-target',
  defaultValue: 10,
  // Covers three outcomes: a number passes, `nothing` becomes undefined, which JSON can't encode,
  // and the rest throws. The default of 10 goes through here too, when the resource is
  // constructed.
  decode(value: unknown) {
    if (value === 'nothing') return undefined
    if (typeof value !== 'number') throw new Error('not a number')
    return value
  },
}

function setUp(reading: PortReading = { source: 'store', payload: null }) {
  // Returns what it was given, less the lease, so that the result of `set` or `reset` shows the
  // exact payload.
  const prepare = vi.fn((_lease: unknown, key: string, payload: string | null) => ({
    key,
    payload,
  }))
  const port = { read: async () => reading, prepare }
  return { resource: new StateResource(definition, runtime, port), prepare }
}

describe('reading', () => {
  // The origin depends on whether the payload is null, not on the value: the text `10` decodes to
  // the default and still counts as stored. With an intent of `20` over a null `storedPayload`,
  // the data stays 10 and 20 is the preview. The legacy case leaves `storedPayload` out, so its
  // data is null.
  it.each<{ why: string; reading: PortReading; expected: object }>([
    {
      why: 'nothing is stored',
      reading: { source: 'store', payload: null },
      expected: { data: { value: 10 }, origin: 'default', preview: null },
    },
    {
      why: 'the default itself is stored',
      reading: { source: 'store', payload: '10' },
      expected: { data: { value: 10 }, origin: 'stored', preview: null },
    },
    {
      why: 'a first write is pending',
      reading: { source: 'intent', payload: '20', storedPayload: null },
      expected: {
        data: { value: 10 },
        origin: 'default',
        preview: { value: 20, source: 'intent' },
      },
    },
    {
      why: 'only an older value is known',
      reading: { source: 'legacy', payload: '20' },
      expected: { data: null, origin: 'unknown', preview: { value: 20, source: 'legacy' } },
    },
  ])('tells where the value comes from when $why', async ({ reading, expected }) => {
    await expect(setUp(reading).resource.read()).resolves.toEqual(expected)
  })

  // The first text fails in `JSON.parse`, the second parses but is refused by `decode`. Both have
  // to end in the same fault.
  it.each(['{', '"ten"'])('fails on the stored text %s', async (payload) => {
    await expect(setUp({ source: 'store', payload }).resource.read()).rejects.toMatchObject({
      fault: { code: 'invalid-resource-data', category: 'storage', recovery: 'reconcile' },
    })
  })
})

it('prepares writes of valid values only', () => {
  const { resource, prepare } = setUp()
  expect(resource.set(20)).toEqual({ key: 'daily-target', payload: '20' })
  expect(resource.reset()).toEqual({ key: 'daily-target', payload: null })
  // Forgets the two valid writes above, so that the last check speaks of the refused ones alone.
  prepare.mockClear()
  expect(() => resource.set('ten')).toThrow('not a number')
  expect(() => resource.set('nothing')).toThrow('State resource must encode a JSON value.')
  expect(prepare).not.toHaveBeenCalled()
})

describe('a view', () => {
  // Makes its own client and runtime on each call, so no cached value passes from one test to the
  // next.
  const makeRead = () => {
    const client = createQueryClient()
    const lease = new StateRuntime(() => 'device').capture()
    const queryFn = async (): Promise<ResourceValue<number>> => ({ value: 10, origin: 'default' })
    return createQueryRead({ queryKey: ['target'], queryFn }, 'local', {
      client,
      scope: contextScope(lease),
      assertCurrent: lease.assertCurrent,
    })
  }
  const writes = { set: (value: number) => value, reset: () => 0 }

  it('shows the value beside its origin, as one object for one state', async () => {
    const view = resourceView(makeRead(), writes)
    // Nothing has been read yet, so there is no origin to take over and `unknown` stands in.
    expect(view.snapshot()).toMatchObject({ data: null, origin: 'unknown' })
    await expect(view.get()).resolves.toBe(10)
    expect(view.snapshot()).toMatchObject({ data: { value: 10 }, origin: 'default' })
    // `toBe` asks for the same object, not an equal one: a screen would otherwise see a change at
    // every look.
    expect(view.snapshot()).toBe(view.snapshot())
  })

  it('is one for each read, and keeps the storage it was first bound to', () => {
    const read = makeRead()
    const view = resourceView(read, writes)
    // The spread makes a different `writes` object. The view is looked up by its read alone, so
    // the writes of the first call stay in force.
    expect(resourceView(read, { ...writes })).toBe(view)
    expect(() => deviceResourceBinding(view)).toThrow('no device persistence adapter')
    const first = { resource: 'first' } as DevicePersistence<number>
    // The inner call runs first, so `first` is the binding that must survive the second attempt.
    bindDeviceResource(bindDeviceResource(view, first), { ...first, resource: 'second' })
    expect(deviceResourceBinding(view)).toBe(first)
  })
})
