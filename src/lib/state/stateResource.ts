import { ContractError, stateFault } from '@/lib/errors/contractFault'
import type { ReadContract, ReadSnapshot } from '@/lib/query/reads'
import type { WaitOptions } from './operationWait'
import { resourcePolicy, scopedContract, scopeOf } from './scopedContract'
import type { StateLease, StateRuntime } from './stateRuntime'
import type { Stop } from './stateScope'

/** One persisted JSON value. */
export type ResourceDefinition<T> = {
  key: string
  defaultValue: unknown
  /** Checks and normalises any value, and throws when it can't. */
  decode(value: unknown): T
}

export type ResourceOrigin = 'stored' | 'default' | 'unknown'

/** What storage says. Payloads are JSON texts, or null where nothing is stored. */
export type PortReading =
  | { source: 'store'; payload: string | null }
  | {
      /** A write that is accepted but not applied yet, or a value found in older storage. */
      source: 'intent' | 'legacy'
      payload: string | null
      /** What is stored now, where that is known. */
      storedPayload?: string | null
    }

/** Where the value lives. */
export type ResourcePort<Write> = {
  read(lease: StateLease, key: string): Promise<PortReading>
  /** A write that the caller commits. Without a payload it goes back to the default. */
  prepare(lease: StateLease, key: string, payload: string | null): Write
}

export type ResourceReading<T> = {
  data: { value: T } | null
  origin: ResourceOrigin
  /** What the value will be once a pending write or an older value has arrived. */
  preview: { value: T; source: 'intent' | 'legacy' } | null
}

export class StateResource<T, Write> {
  readonly definition: ResourceDefinition<T>
  readonly runtime: StateRuntime
  readonly port: ResourcePort<Write>
  readonly key: string
  readonly defaultValue: T

  constructor(definition: ResourceDefinition<T>, runtime: StateRuntime, port: ResourcePort<Write>) {
    this.definition = definition
    this.runtime = runtime
    this.port = port
    this.key = definition.key
    this.defaultValue = definition.decode(definition.defaultValue)
  }

  async read(lease: StateLease = this.runtime.capture()): Promise<ResourceReading<T>> {
    return this.runtime.run(lease, async () => {
      const reading = await this.port.read(lease, this.key)
      const value = this.#decode(reading.payload)
      if (reading.source === 'store') return { ...stored(reading.payload, value), preview: null }
      const { source, storedPayload } = reading
      const now =
        storedPayload === undefined
          ? { data: null, origin: 'unknown' as const }
          : stored(storedPayload, this.#decode(storedPayload))
      return { ...now, preview: { value, source } }
    })
  }

  set(value: unknown, lease: StateLease = this.runtime.capture()): Write {
    return this.runtime.run(lease, () => {
      const payload = JSON.stringify(this.definition.decode(value)) as string | undefined
      if (payload === undefined) throw new Error('State resource must encode a JSON value.')
      return this.port.prepare(lease, this.key, payload)
    })
  }

  reset(lease: StateLease = this.runtime.capture()): Write {
    return this.runtime.run(lease, () => this.port.prepare(lease, this.key, null))
  }

  #decode(payload: string | null): T {
    if (payload === null) return this.defaultValue
    try {
      return this.definition.decode(JSON.parse(payload))
    } catch (error) {
      throw new ContractError(
        stateFault(error, {
          code: 'invalid-resource-data',
          category: 'storage',
          recovery: 'reconcile',
        }),
      )
    }
  }
}

function stored<T>(payload: string | null, value: T) {
  return { data: { value }, origin: payload === null ? ('default' as const) : ('stored' as const) }
}

/** What the read under a resource delivers. */
export type ResourceValue<T> = Readonly<{ value: T; origin: ResourceOrigin }>

export type ResourceSnapshot<T = unknown> = ReadSnapshot<T> & Readonly<{ origin: ResourceOrigin }>

export type ResourceContract<T = unknown, Write = unknown> = Readonly<{
  snapshot(): ResourceSnapshot<T>
  subscribe(listener: () => void): Stop
  get(wait?: WaitOptions): Promise<T>
  refresh(wait?: WaitOptions): Promise<T>
  /** Prepares a write; nothing is written before it is committed. */
  set(value: T): Write
  reset(): Write
}>

const views = new WeakMap<object, unknown>()

/** The resource that screens hold, over a read of its value. There is one for each read. */
export function resourceView<T, Write>(
  read: ReadContract<ResourceValue<T>>,
  writes: { set(value: T): Write; reset(): Write },
): ResourceContract<T, Write> {
  const known = views.get(read)
  if (known) return known as ResourceContract<T, Write>
  let seen: ReadSnapshot<ResourceValue<T>> | undefined
  let last: ResourceSnapshot<T> | undefined
  const view = scopedContract<ResourceContract<T, Write>>(
    scopeOf(read),
    {
      snapshot() {
        const now = read.snapshot()
        if (last && now === seen) return last
        seen = now
        const data = now.data && Object.freeze({ value: now.data.value.value })
        last = Object.freeze({ ...now, data, origin: now.data?.value.origin ?? 'unknown' })
        return last
      },
      subscribe: read.subscribe,
      get: (wait) => valueOf(() => read.get(wait)),
      refresh: (wait) => valueOf(() => read.refresh(wait)),
      set: writes.set,
      reset: writes.reset,
    },
    resourcePolicy,
  )
  views.set(read, view)
  return view
}

/** A write cancels the reads that began before it, which then read again. */
async function valueOf<T>(read: () => Promise<ResourceValue<T>>): Promise<T> {
  for (;;) {
    try {
      return (await read()).value
    } catch (error) {
      if (!(error instanceof ContractError) || error.fault.code !== 'source-cancelled') throw error
    }
  }
}
