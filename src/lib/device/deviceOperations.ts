/*
 * Wraps a write to the device database in a TanStack Query mutation, so that it can be watched,
 * queued and tried again. A commit validates its wait, starts or joins the one execution, and then
 * waits for it; the mutation calls `perform` with the operation's id. The id is fixed when the
 * operation is prepared and stays the same over all attempts. The lease in `context` is checked
 * before and after the write, so an operation whose session has ended doesn't report success. An
 * operation that comes with a receipt is complete from the start and never calls `perform`.
 */
import type { Mutation, QueryClient } from '@tanstack/react-query'
import { ContractError, stateFault } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { queryScope } from '@/lib/query/accountState'
import { getDeviceQueryClient } from '@/lib/query/client'
import {
  localOperationObservation,
  type OperationObservation,
  type StateOwner,
} from '@/lib/state/operationObservation'
import { validateWait, waitForOperation, type WaitOptions } from '@/lib/state/operationWait'
import { localOperationPolicy, scopedContract } from '@/lib/state/scopedContract'
import type { StateLease } from '@/lib/state/stateRuntime'
import { contextScope } from '@/lib/state/stateScope'
import { debugFail } from '@/lib/telemetry/debugLog'
import { crypto } from '@/platform/crypto'
import type { DeviceReceipt } from './deviceReceipts'

export type DeviceOperationDescription<Result> = {
  resource: string
  /** What is done to the resource: "set", or a device action's key. */
  key: string
  context: StateLease
  owner: StateOwner
  client?: QueryClient
  /**
   * May be called again with the same id after a failure, even if the earlier write did take
   * effect. It has to treat that as a repetition, not as a second write.
   */
  perform: (operationId: string) => Promise<DeviceReceipt<Result>>
  /** Found by recovery: the operation was done in an earlier run. */
  receipt?: DeviceReceipt<Result>
}

export type DeviceOperation<Result = unknown> = Readonly<
  OperationObservation<Result> & {
    id: string
    /**
     * The options limit the wait, not the work: after a timeout the write goes on, and another
     * commit can pick up its result.
     */
    commit(wait?: WaitOptions): Promise<DeviceReceipt<Result>>
  }
>

/** A write to the device database that can be watched, committed again and found again by its id. */
export function prepareDeviceOperation<Result>(
  description: DeviceOperationDescription<Result>,
): DeviceOperation<Result> {
  const { context, owner, receipt, client = getDeviceQueryClient() } = description
  context.assertCurrent()
  const id = receipt?.operationId ?? crypto.randomUuid()
  validateDeviceOperationId(id)

  // Kept after a failure, so that a new attempt runs the same mutation and its observers see the
  // phases continue.
  let mutation: DeviceMutation<Result> | undefined
  // Set while an attempt runs and after one has succeeded. Commits that find it share its promise
  // and thus the very same receipt.
  let execution: Promise<DeviceReceipt<Result>> | undefined

  const execute = (): Promise<DeviceReceipt<Result>> => {
    context.assertCurrent()
    if (receipt) return Promise.resolve(receipt)
    if (execution) return execution
    const cache = client.getMutationCache()
    // The mutation left the cache when its last attempt ended. It has to be added again to take
    // its place in the queue of its resource.
    if (mutation) cache.add(mutation)
    else mutation = buildMutation(client, id, description)
    const running = mutation
    const forget = () => {
      // Runs inside `finally`, where a throw would replace the outcome of the write. A failed
      // removal is therefore logged and nothing more.
      try {
        cache.remove(running)
      } catch (error) {
        debugFail('state', 'device mutation cleanup failed', { reason: errorText(error) })
      }
    }
    execution = running.execute().finally(forget)
    execution.catch(() => (execution = undefined)) // the next commit tries again, with the same id
    return execution
  }

  // Has the shape of a finished mutation, so the observation reads a recovered receipt the same
  // way as a fresh success.
  const done = receipt && { state: { status: 'success' as const, data: receipt, error: null } }
  const observation = localOperationObservation<Result>({
    id,
    owner,
    client,
    guard: context.assertCurrent,
    mutation: () => done ?? mutation,
    replicated: false,
  })
  const scope =
    owner.kind === 'device' ? contextScope(context) : queryScope(client, context.assertCurrent)
  return scopedContract(
    scope,
    {
      id,
      ...observation,
      async commit(wait: WaitOptions = {}) {
        // Has to come before `execute()`, which starts the write as soon as it is evaluated. A
        // timeout of 0 is thus refused with nothing written.
        validateWait(wait)
        return waitForOperation(execute(), wait)
      },
    },
    localOperationPolicy,
  )
}

const DEVICE_WRITE = 'device-resource-write'

/**
 * Recognises the mutations built below by the first part of their key, whatever their resource.
 */
export const isDeviceWrite = ({ options }: Mutation): boolean =>
  options.mutationKey?.[0] === DEVICE_WRITE

type DeviceMutation<Result> = Mutation<DeviceReceipt<Result>, Error, void>

function buildMutation<Result>(
  client: QueryClient,
  id: string,
  { resource, key, context, perform }: DeviceOperationDescription<Result>,
): DeviceMutation<Result> {
  // 'always' lets the write run offline, where TanStack Query would otherwise pause it. Retrying
  // is left to the next commit, and the infinite `gcTime` leaves the removal from the cache to
  // `forget`.
  return client.getMutationCache().build(client, {
    mutationKey: [DEVICE_WRITE, resource, key],
    // Writes to one resource run strictly one after another.
    scope: { id: JSON.stringify(['device-resource', resource]) },
    networkMode: 'always',
    retry: false,
    gcTime: Infinity,
    mutationFn: async () => {
      try {
        context.assertCurrent()
        const receipt = await perform(id)
        // The session may have ended while `perform` was running. The value is then stored, but
        // its receipt must not reach whoever is signed in now.
        context.assertCurrent()
        return receipt
      } catch (error) {
        throw new ContractError(
          stateFault(error, {
            code: 'device-operation-storage-failed',
            category: 'storage',
            recovery: 'retry',
          }),
        )
      }
    },
  })
}

/**
 * Checks the form 8-4-4-4-12 in hexadecimal digits of either case, without looking at the UUID's
 * version.
 */
const UUID = /^[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}$/i

export function validateDeviceOperationId(id: unknown): asserts id is string {
  if (typeof id === 'string' && UUID.test(id)) return
  throw new ContractError({
    code: 'invalid-operation-id',
    category: 'validation',
    recovery: 'change-input',
    message: 'A valid operation identity is required.',
  })
}
