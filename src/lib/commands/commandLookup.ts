/*
 * Turns a command id back into an operation, or tells that there is none. An operation that the
 * session already has for the receipt query is preferred; otherwise one is constructed from the
 * command in the stored receipt. The work runs in the session's query scope, and the session is
 * checked again after the wait, since it can end meanwhile.
 */
import { validateDeviceOperationId } from '@/lib/device/deviceOperations'
import { contractError } from '@/lib/errors/contractFault'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { queryScope } from '@/lib/query/accountState'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { captureAccountLease } from './accountStore'
import type { AccountCommandDefinition } from './commandDefinition'
import {
  type CommandOperation,
  commandSessionGuard,
  constructOperation,
  operationOf,
} from './commandOperation'
import type { ReceiptQuery } from './pendingReads'
import { receiptOptions } from './storedCommands'

export type RecoveredCommand<Result> =
  | { readonly kind: 'found'; readonly operation: CommandOperation<Result> }
  | { readonly kind: 'not-found' }

/** Finds a command again by its id, also one of an earlier run of the application. */
export async function recoverCommand<Input, Result>(
  definition: AccountCommandDefinition<Input, Result>,
  operationId: string,
): Promise<RecoveredCommand<Result>> {
  const lease = captureAccountLease()
  const client = getSessionQueryClient()
  const check = commandSessionGuard(client)
  const found = (operation: CommandOperation): RecoveredCommand<Result> => ({
    kind: 'found',
    operation: operation as CommandOperation<Result>,
  })
  return queryScope(client, check).run(async () => {
    try {
      validateDeviceOperationId(operationId)
      check()
      const options = {
        ...receiptOptions(definition, operationId, lease),
        gcTime: cachePolicy.query.unusedMs,
      }
      const cache = client.getQueryCache()
      const query = cache.build(client, options) as ReceiptQuery
      const bound = operationOf(query)
      const known = query.state.data
      // Without data, or with a settled receipt, a bound operation is returned at once. An open
      // receipt may be out of date, so it is read again first.
      if (bound && (!known || known.committed || known.rejected)) return found(bound)

      await client.query({ ...options, staleTime: 0 })
      check()
      lease.assertCurrent()
      // Asked a second time because another caller may have constructed the operation during the
      // wait. A new one would take its place in the record map.
      const operation = operationOf(query)
      if (operation) return found(operation)
      const receipt = query.state.data
      if (!receipt) return { kind: 'not-found' }
      return found(constructOperation(definition, receipt.command, client, lease, query))
    } catch (error) {
      // These checks come first so that an ended session shows its own error, not a failed
      // recovery.
      check()
      lease.assertCurrent()
      throw contractError(error, {
        code: 'operation-recovery-failed',
        category: 'storage',
        recovery: 'reconcile',
      })
    }
  })
}
