import type { QueryClient } from '@tanstack/react-query'
import type { DeviceReceipt, TransitionIdentity } from '@/lib/device/deviceReceipts'
import type {
  CommittedDeviceValue,
  DeviceTransition,
  TransitionOperation,
} from '@/lib/device/deviceValues'
import type { StateOwner } from './operationObservation'
import type { ResourceContract, ResourceDefinition } from './stateResource'
import type { StateLease } from './stateRuntime'

/** Changes of a stored value that are worked out from the value itself, each with a receipt. */
export type DeviceTransitions = {
  read(validate: (payload: string) => void): Promise<string | null>
  commit<Result>(
    operation: TransitionOperation,
    transition: DeviceTransition,
    decodeResult: (text: string) => Result,
  ): Promise<CommittedDeviceValue<Result>>
  recover<Result>(
    operation: TransitionIdentity,
    decodeResult: (text: string) => Result,
  ): Promise<DeviceReceipt<Result> | null>
}

/** How a device action reaches the storage behind a setting. */
export type DevicePersistence<T = unknown> = {
  /** Its id in the device database. */
  resource: string
  definition: ResourceDefinition<T>
  context: StateLease
  owner: StateOwner
  client: QueryClient
  transitions: DeviceTransitions
  /** Without a payload, the default. */
  decode(payload: string | null): T
  /** Puts the new value into the setting's read without asking storage again. */
  publish(payload: string | null): Promise<void>
}

const bindings = new WeakMap<object, unknown>()

/** Records how a setting is stored. The first record stays. */
export function bindDeviceResource<T, Write>(
  resource: ResourceContract<T, Write>,
  persistence: DevicePersistence<T>,
): ResourceContract<T, Write> {
  if (!bindings.has(resource)) bindings.set(resource, persistence)
  return resource
}

export function deviceResourceBinding<T, Write>(
  resource: ResourceContract<T, Write>,
): DevicePersistence<T> {
  const persistence = bindings.get(resource)
  if (!persistence) throw new Error('The resource has no device persistence adapter.')
  return persistence as DevicePersistence<T>
}
