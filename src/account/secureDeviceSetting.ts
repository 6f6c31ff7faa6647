import { getDeviceQueryClient } from '@/lib/query/client'
import {
  createLocalSetting,
  type LocalSetting,
  type LocalValueStore,
  type SettingDefinition,
} from '@/lib/device/localSetting'
import { ContractError, type ContractFault } from '@/lib/errors/contractFault'
import { prepareDeviceOperation, type DeviceOperation } from '@/lib/device/deviceOperations'
import { StateRuntime } from '@/lib/state/stateRuntime'
import { utf8Length } from '@/lib/utf8Length'
import { isFilled, isTime } from '@/lib/valueChecks'
import { secureStore } from '@/platform/secure-store'

/** The largest value that the secure store is sure to take. */
const MAX_RECORD_BYTES = 2048

type SecureDeviceRecord = {
  format: 1
  /** The value's JSON text; null once the setting went back to its default. */
  payload: string | null
  /** The write that this record comes from, so that a repeated one is recognised. */
  operationId: string
  committedAt: string
}

const runtime = new StateRuntime(() => 'device')
const context = runtime.capture()
const owner = Object.freeze({ kind: 'device', identity: 'device' } as const)

/** A device setting whose value is a secret: it lives in the system's secure store. */
export function secureDeviceSetting<T>(
  definition: SettingDefinition<T>,
  secureKey: string,
): LocalSetting<T> {
  return createLocalSetting(definition, {
    runtime,
    context,
    client: getDeviceQueryClient(),
    queryKey: ['secure-device-resource', definition.key],
    resource: definition.key,
    legacyKey: null,
    owner,
    store: secureValueStore(secureKey, definition.decode),
  })
}

type Provision<T> = { prepare(): DeviceOperation<NonNullable<T>> }

/** Makes a setting's value once. Whoever asks, and however often, gets the same one. */
export function deviceProvision<T>(
  key: string,
  resource: LocalSetting<T>,
  create: () => NonNullable<T>,
): Provision<T> {
  return {
    prepare: () =>
      prepareDeviceOperation({
        resource: `provision:${key}`,
        key: 'initialize',
        context,
        owner,
        async perform(operationId) {
          const existing = await resource.get({ freshness: 'source-current' })
          if (existing != null) {
            return { operationId, result: existing, committedAt: new Date().toISOString() }
          }
          const result = create()
          const { committedAt } = await resource.set(result as T).commit()
          return { operationId, result, committedAt }
        },
      }),
  }
}

function secureValueStore(key: string, decode: (value: unknown) => unknown): LocalValueStore {
  const read = async () => {
    const text = await secureStore.getItem(key)
    return { text, record: text === null ? null : readRecord(text, decode) }
  }
  return {
    read: async () => (await read()).record?.payload ?? null,

    prepare(payload) {
      // What the first attempt found. A later one may only go on from there: if the store changed
      // since, a newer write would be undone.
      let base: { text: string | null } | undefined
      return async (operationId) => {
        const { text: found, record } = await read()
        if (record?.operationId === operationId) {
          if (record.payload !== payload) throw new ContractError(WRITE_UNRESOLVED)
          return written(record)
        }
        base ??= { text: found }
        if (base.text !== found) throw new ContractError(WRITE_UNRESOLVED)

        const committedAt = new Date().toISOString()
        const next: SecureDeviceRecord = { format: 1, payload, operationId, committedAt }
        const text = JSON.stringify(next)
        if (utf8Length(text) > MAX_RECORD_BYTES) throw new ContractError(VALUE_TOO_LARGE)
        try {
          await secureStore.setItem(key, text)
        } catch (error) {
          // The store may report a failure although the text arrived.
          const arrived = await secureStore.getItem(key).catch(() => null)
          if (arrived !== text) throw error
        }
        return written(next)
      }
    },
  }
}

function written({ operationId, committedAt, payload }: SecureDeviceRecord) {
  return { receipt: { operationId, committedAt, result: undefined }, payload }
}

function readRecord(text: string, decode: (value: unknown) => unknown): SecureDeviceRecord {
  try {
    const stored = JSON.parse(text) as SecureDeviceRecord | null
    if (stored?.format !== 1) return bareRecord(decode(stored))
    const { payload, operationId, committedAt } = stored
    const isRecord =
      (payload === null || typeof payload === 'string') &&
      isFilled(operationId) &&
      isTime(committedAt)
    if (!isRecord) throw new Error('Not a record.')
    if (payload !== null) decode(JSON.parse(payload))
    return stored
  } catch {
    throw new ContractError(DATA_INVALID)
  }
}

/** Older versions kept the value alone. The next write makes a record of it. */
function bareRecord(value: unknown): SecureDeviceRecord {
  return {
    format: 1,
    payload: JSON.stringify(value),
    operationId: 'legacy',
    committedAt: new Date(0).toISOString(),
  }
}

const DATA_INVALID: ContractFault = {
  code: 'secure-data-invalid',
  category: 'storage',
  recovery: 'reconcile',
  message: 'The stored secure value is invalid and has been retained.',
}
const WRITE_UNRESOLVED: ContractFault = {
  code: 'secure-write-unresolved',
  category: 'storage',
  recovery: 'reconcile',
  message: 'A later secure value exists; the earlier uncertain write cannot be replayed.',
}
const VALUE_TOO_LARGE: ContractFault = {
  code: 'secure-value-too-large',
  category: 'validation',
  recovery: 'change-input',
  message: 'The secure value exceeds its storage limit.',
}
