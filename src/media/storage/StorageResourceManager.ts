/*
 * Measures stores of data together with the device's disk, and clears chosen stores one after
 * another. Work on a store runs through `outcomeOf`, which turns a failure into an error name
 * beside the other results. An abort is different: it rejects the whole call. `storageGroup` then
 * sums up the measured resources of one group.
 */
import type { StorageUsage } from '@/media/cache/StorageUsage'
import type { DeviceUsage } from '@/platform/device-storage/contract'

/** "cache" is rebuilt or fetched again by itself; "downloads" are the installed content packages. */
export type StorageGroup = 'cache' | 'downloads'

/**
 * The manager takes `measure` and `clear` off the object and calls them alone, so neither may rely
 * on `this`.
 */
export type StorageResource = {
  id: string
  group: StorageGroup
  measure(signal: AbortSignal): Promise<StorageUsage>
  clear(signal: AbortSignal): Promise<unknown>
}

/** Errors are given by their names. */
export type StorageSnapshot = {
  device: DeviceUsage | null
  deviceError: string | null
  resources: readonly MeasuredResource[]
}

export type MeasuredResource = Pick<StorageResource, 'id' | 'group'> & {
  usage: StorageUsage | null
  error: string | null
}

export type ClearResult = { id: string; error: string | null }

/** Measures and clears stores of data. One that fails never keeps the others from their turn. */
export class StorageResourceManager {
  readonly #resources: readonly StorageResource[]
  readonly #measureDevice: () => Promise<DeviceUsage>
  /**
   * Holds back a second `clear` only; `inspect` may run meanwhile.
   */
  #clearing = false

  constructor(resources: readonly StorageResource[], measureDevice: () => Promise<DeviceUsage>) {
    // `#find` takes the first match, so a second resource with the same id could never be cleared.
    if (new Set(resources.map(({ id }) => id)).size < resources.length) {
      throw new Error('Duplicate storage resource')
    }
    this.#resources = resources
    this.#measureDevice = measureDevice
  }

  async inspect(signal: AbortSignal): Promise<StorageSnapshot> {
    signal.throwIfAborted()
    const [device, resources] = await Promise.all([
      outcomeOf(this.#measureDevice),
      Promise.all(
        this.#resources.map(async ({ id, group, measure }) => {
          const { value, error } = await outcomeOf(() => measure(signal))
          return { id, group, usage: value, error }
        }),
      ),
    ])
    // `outcomeOf` swallows abort errors as well. Without this check an aborted inspection would
    // pass for a snapshot of failed stores.
    signal.throwIfAborted()
    return { device: device.value, deviceError: device.error, resources }
  }

  async clear(ids: readonly string[], signal: AbortSignal): Promise<ClearResult[]> {
    if (this.#clearing) throw new Error('Storage operation already running')
    // Every id is looked up before any store is cleared, so one unknown id leaves all of them
    // untouched. Repeated ids are dropped, and the caller's order is kept.
    const chosen = [...new Set(ids)].map((id) => this.#find(id))
    this.#clearing = true
    try {
      const results: ClearResult[] = []
      for (const { id, clear } of chosen) {
        // Stores cleared before an abort stay cleared, although the call rejects and their results
        // are lost.
        signal.throwIfAborted()
        const { error } = await outcomeOf(() => clear(signal))
        results.push({ id, error })
      }
      signal.throwIfAborted()
      return results
    } finally {
      this.#clearing = false
    }
  }

  #find(id: string): StorageResource {
    const resource = this.#resources.find((each) => each.id === id)
    if (!resource) throw new Error(`Unknown storage resource: ${id}`)
    return resource
  }
}

/** A group's resources and what clearing them would free. Rather no figure than one that is too low. */
export function storageGroup(resources: readonly MeasuredResource[], group: StorageGroup) {
  const own = resources.filter((resource) => resource.group === group)
  // One missing usage makes the sum null for good: 5, null, 5 gives null. An empty group gives 0.
  const bytes = own.reduce<number | null>(
    (sum, { usage }) => (sum === null || !usage ? null : sum + usage.reclaimableBytes),
    0,
  )
  return { ids: own.map(({ id }) => id), bytes }
}

/**
 * Calling `work` inside the `try` also catches what it throws before it returns a promise.
 */
async function outcomeOf<T>(work: () => Promise<T>) {
  try {
    return { value: await work(), error: null }
  } catch (error) {
    return { value: null, error: error instanceof Error ? error.name : 'StorageError' }
  }
}
