import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { contractError, type ContractFault } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { queryScope } from '@/lib/query/accountState'
import { createQueryRead } from '@/lib/query/reads'
import { bindDeviceResource, type DeviceTransitions } from '@/lib/state/deviceResourceBinding'
import type { StateOwner } from '@/lib/state/operationObservation'
import {
  resourceView,
  StateResource,
  type ResourceContract,
  type ResourceDefinition,
  type ResourceValue,
} from '@/lib/state/stateResource'
import type { StateLease, StateRuntime } from '@/lib/state/stateRuntime'
import { contextScope, type OwnershipObserver } from '@/lib/state/stateScope'
import { debugFail } from '@/lib/telemetry/debugLog'
import { prepareDeviceOperation, type DeviceOperation } from './deviceOperations'
import type { DeviceStorage } from './deviceStorage'
import {
  commitDeviceTransition,
  commitDeviceValue,
  readDeviceValue,
  recoverDeviceTransition,
  type CommittedDeviceValue,
} from './deviceValues'

export type SettingDefinition<T> = ResourceDefinition<T>
export type LocalSetting<T> = ResourceContract<T, DeviceOperation<undefined>>

/** Keeps a setting's payload somewhere else than in the device database. */
export type LocalValueStore = {
  read(validate: (payload: string) => void): Promise<string | null>
  prepare(payload: string | null): (operationId: string) => Promise<CommittedDeviceValue>
}

export type LocalSettingOptions = {
  runtime: StateRuntime
  context: StateLease
  client: QueryClient
  queryKey: QueryKey
  /** The setting's id in its storage. */
  resource: string
  /** Where an older version kept the value. */
  legacyKey: string | null
  owner: StateOwner
  subscribeOwner?: OwnershipObserver
  storage?: DeviceStorage
  store?: LocalValueStore
  /** Lets device actions change a value that isn't kept in the device database. */
  transitions?: DeviceTransitions
}

const INVALID_DATA = {
  code: 'invalid-device-resource-data',
  category: 'storage',
  recovery: 'reconcile',
} as const
const INVALID_INPUT = {
  code: 'invalid-device-resource',
  category: 'validation',
  recovery: 'change-input',
} as const
const STORAGE_FAILED = {
  code: 'device-resource-storage-failed',
  category: 'storage',
  recovery: 'retry',
} as const

/** A setting that stays on this device, over the storage that is handed in. */
export function createLocalSetting<T>(
  definition: SettingDefinition<T>,
  options: LocalSettingOptions,
): LocalSetting<T> {
  const { runtime, context, client, queryKey, resource, owner, subscribeOwner } = options
  const store = options.store ?? databaseStore(options)
  const validate = (payload: string): void =>
    void decodeStored(() => definition.decode(JSON.parse(payload)))
  const decode = (payload: string | null): T =>
    payload === null ? setting.defaultValue : definition.decode(JSON.parse(payload))

  const cancelReads = async (): Promise<void> => {
    try {
      await client.cancelQueries({ queryKey, exact: true })
    } catch (error) {
      debugFail('state', 'device read cancellation failed', { reason: errorText(error) })
    }
  }
  /** Readers see the new value without asking storage. */
  const publish = async (payload: string | null): Promise<void> => {
    try {
      context.assertCurrent()
      await cancelReads()
      context.assertCurrent()
      const origin = payload === null ? 'default' : 'stored'
      client.setQueryData<ResourceValue<T>>(queryKey, { value: decode(payload), origin })
    } catch (error) {
      debugFail('state', 'device resource publication failed', { reason: errorText(error) })
    }
  }

  const setting = new StateResource(definition, runtime, {
    async read() {
      try {
        return { source: 'store', payload: await store.read(validate) }
      } catch (error) {
        throw contractError(error, STORAGE_FAILED)
      }
    },
    prepare(_lease, _key, payload): DeviceOperation<undefined> {
      decode(payload)
      const write = store.prepare(payload)
      return prepareDeviceOperation({
        resource,
        key: 'set',
        context,
        owner,
        client,
        async perform(operationId) {
          try {
            await cancelReads()
            const committed = await write(operationId)
            context.assertCurrent()
            await publish(committed.payload)
            return committed.receipt
          } catch (error) {
            throw contractError(error, STORAGE_FAILED)
          }
        },
      })
    },
  })

  const read = createQueryRead<ResourceValue<T>>(
    {
      queryKey,
      queryFn: async () => {
        const { data, origin } = await setting.read(context)
        return { value: data!.value, origin }
      },
      retry: false,
      networkMode: 'always',
      staleTime: Infinity,
      meta: { languageIndependent: true },
    },
    'local',
    {
      client,
      assertCurrent: context.assertCurrent,
      subscribeOwner,
      scope:
        owner.kind === 'device'
          ? contextScope(context)
          : queryScope(client, context.assertCurrent, subscribeOwner),
    },
  )
  const prepare = (write: () => DeviceOperation<undefined>) => {
    try {
      return write()
    } catch (error) {
      throw contractError(error, INVALID_INPUT)
    }
  }
  const view = resourceView(read, {
    set: (value: T) => prepare(() => setting.set(value, context)),
    reset: () => prepare(() => setting.reset(context)),
  })
  const transitions =
    options.transitions ?? (options.storage && databaseTransitions(options, options.storage))
  if (!transitions) return view
  const persistence = { resource, definition, context, owner, client, transitions, decode, publish }
  return bindDeviceResource(view, persistence)
}

/** Whether a read failed because another version has stored what this one can't use. Only a new value helps. */
export const isUnreadable = (fault: ContractFault | null): boolean =>
  fault?.category === INVALID_DATA.category && fault.recovery === INVALID_DATA.recovery

/** Runs a decoder over what is stored, and says so when that makes no sense. */
export function decodeStored<T>(decode: () => T): T {
  try {
    return decode()
  } catch (error) {
    throw contractError(error, INVALID_DATA)
  }
}

function databaseStore({ resource, legacyKey, storage }: LocalSettingOptions): LocalValueStore {
  if (!storage) throw new Error('Missing local value persistence adapter.')
  return {
    read: (validate) => readDeviceValue(resource, legacyKey, validate, storage),
    prepare: (payload) => (id) => commitDeviceValue({ id, resource, payload }, storage),
  }
}

function databaseTransitions(
  { resource, legacyKey }: LocalSettingOptions,
  storage: DeviceStorage,
): DeviceTransitions {
  return {
    read: (validate) => readDeviceValue(resource, legacyKey, validate, storage),
    commit: (operation, transition, decodeResult) =>
      commitDeviceTransition(operation, transition, decodeResult, storage),
    recover: (operation, decodeResult) => recoverDeviceTransition(operation, decodeResult, storage),
  }
}
