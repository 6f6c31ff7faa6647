import { immutableCommandInput as frozen } from '@/lib/commands/immutableCommandInput'
import {
  prepareDeviceOperation,
  validateDeviceOperationId,
  type DeviceOperation,
} from '@/lib/device/deviceOperations'
import type { DeviceTransition } from '@/lib/device/deviceValues'
import { contractError, type FaultDefaults } from '@/lib/errors/contractFault'
import { deviceResourceBinding } from '@/lib/state/deviceResourceBinding'
import { actionPolicy, scopedContract, scopeOf } from '@/lib/state/scopedContract'
import { isStateKey } from '@/lib/state/stateNames'
import type { ResourceContract } from '@/lib/state/stateResource'
import { utf8Length } from '@/lib/utf8Length'

export type DeviceActionDefinition<Value, Input, Result> = {
  key: string
  /** The version of input and result. A receipt is read back only by the version that wrote it. */
  version: number
  /** A setting that is kept in the device database. */
  resource: ResourceContract<Value>
  decode(input: unknown): Input
  /** Works out the new value inside the transaction that stores it, so it must be pure. */
  reduce(value: Value, input: Input): { value: Value; result: Result }
  result(value: unknown): Result
}

export type DeviceAction<Input, Result> = Readonly<{
  prepare(input: Input): DeviceOperation<Result>
  /** Finds what an operation did in an earlier run, by its id. */
  recover(
    operationId: string,
  ): Promise<{ kind: 'found'; operation: DeviceOperation<Result> } | { kind: 'not-found' }>
}>

const MAX_BYTES = 65_536

/** A change to a stored setting that happens once for each operation id, and leaves a receipt. */
export function deviceAction<Value, Input, Result>(
  definition: DeviceActionDefinition<Value, Input, Result>,
): DeviceAction<Input, Result> {
  const { key, version } = definition
  if (!isStateKey(key) || !Number.isSafeInteger(version) || version < 1) {
    throw new Error('Invalid device action definition.')
  }
  const storage = deviceResourceBinding(definition.resource)
  const { resource, context, owner, client, transitions } = storage
  const described = { resource, key, context, owner, client }
  const decodeResult = (text: string): Result => frozen(readResult(text, definition.result))

  const transition =
    (input: string): DeviceTransition =>
    (payload) => {
      const value = failingAs(INVALID_DATA, () => frozen(storage.decode(payload)))
      return failingAs(DEFINITION_FAILED, () => {
        const next = definition.reduce(value, frozen(definition.decode(JSON.parse(input))))
        const stored = JSON.stringify(storage.definition.decode(next.value)) as string | undefined
        if (stored === undefined) {
          throw new Error('A device transition must encode a JSON value.')
        }
        storage.decode(stored)
        const result = writeResult(definition.result(next.result))
        decodeResult(result)
        return { payload: stored, result }
      })
    }

  return scopedContract<DeviceAction<Input, Result>>(
    scopeOf(definition.resource),
    {
      prepare(given) {
        context.assertCurrent()
        const input = failingAs(INVALID_INPUT, () => encodeInput(given, definition.decode))
        return prepareDeviceOperation<Result>({
          ...described,
          async perform(id) {
            // Moves a value that an older version kept elsewhere, or the change would start anew.
            await transitions.read((payload) => void storage.decode(payload))
            context.assertCurrent()
            const operation = { id, resource, operation: key, version, input }
            const committed = await transitions.commit(operation, transition(input), decodeResult)
            context.assertCurrent()
            await storage.publish(committed.payload)
            return committed.receipt
          },
        })
      },
      async recover(id) {
        try {
          validateDeviceOperationId(id)
          context.assertCurrent()
          const operation = { id, resource, operation: key, version }
          const receipt = await transitions.recover(operation, decodeResult)
          context.assertCurrent()
          if (!receipt) return { kind: 'not-found' }
          const perform = async () => receipt
          return {
            kind: 'found',
            operation: prepareDeviceOperation<Result>({ ...described, receipt, perform }),
          }
        } catch (error) {
          throw contractError(error, STORAGE_FAILED)
        }
      },
    },
    actionPolicy,
  )
}

function encodeInput<Input>(given: Input, decode: (input: unknown) => Input): string {
  const text = JSON.stringify(decode(given)) as string | undefined
  if (text === undefined || utf8Length(text) > MAX_BYTES) {
    throw new Error('Invalid device action input.')
  }
  decode(JSON.parse(text))
  return text
}

function writeResult(result: unknown): string {
  const text = JSON.stringify(
    result === undefined ? { kind: 'void' } : { kind: 'value', value: result },
  )
  if (utf8Length(text) > MAX_BYTES) {
    throw new Error('Device action result exceeds its receipt limit.')
  }
  return text
}

function readResult<Result>(text: string, decode: (value: unknown) => Result): Result {
  const stored = JSON.parse(text) as { kind?: unknown; value?: unknown } | null
  if (stored?.kind === 'void') return decode(undefined)
  if (stored?.kind === 'value' && Object.hasOwn(stored, 'value')) return decode(stored.value)
  throw new Error('Invalid device action result.')
}

const INVALID_INPUT = {
  code: 'invalid-device-action-input',
  category: 'validation',
  recovery: 'change-input',
} as const
const INVALID_DATA = {
  code: 'invalid-device-resource-data',
  category: 'storage',
  recovery: 'reconcile',
} as const
const DEFINITION_FAILED = {
  code: 'device-transition-definition-failed',
  category: 'dependency',
  recovery: 'reconcile',
} as const
const STORAGE_FAILED = {
  code: 'device-action-storage-failed',
  category: 'storage',
  recovery: 'retry',
} as const

function failingAs<T>(defaults: FaultDefaults, work: () => T): T {
  try {
    return work()
  } catch (error) {
    throw contractError(error, defaults)
  }
}
