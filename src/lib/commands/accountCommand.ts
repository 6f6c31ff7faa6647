import type { QueryClient } from '@tanstack/react-query'
import { ContractError } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { getSessionQueryClient, accountState } from '@/lib/query/accountSession'
import { queryScope } from '@/lib/query/accountState'
import type { ReadContract } from '@/lib/query/reads'
import { isSubject } from '@/lib/state/stateNames'
import { registerManagedAccountAction, type UploadField } from '@/lib/sync/accountActionCatalog'
import { invalidCommandReceipt } from '@/lib/sync/commandReceipts'
import { debugFail } from '@/lib/telemetry/debugLog'
import { utf8Length } from '@/lib/utf8Length'
import { crypto } from '@/platform/crypto'
import { commandJournal } from './accountJournal'
import { type AccountCommandDefinition, decodePayload } from './commandDefinition'
import { isOrderingKey, type StateCommandHandler } from './commandJournal'
import { type RecoveredCommand, recoverCommand } from './commandLookup'
import { type CommandOperation, commandSessionGuard, constructOperation } from './commandOperation'
import { immutableCommandInput } from './immutableCommandInput'
import { type PendingCommand, pendingCommands, type PendingFilter } from './pendingCommands'
import type { StateCommand } from './stateCommand'
import { readResult } from './storedCommands'

/** One kind of write. Calling it makes the change and waits until it is in the replica. */
export type AccountCommand<Input, Result> = {
  (input: unknown, client?: QueryClient): Promise<Result>
  /** Writes nothing yet: the caller accepts or commits the operation. */
  prepare(input: unknown, client?: QueryClient): CommandOperation<Result>
  recover(operationId: string): Promise<RecoveredCommand<Result>>
  result(operationId: string): Promise<Result>
  /** What the server has not confirmed yet, without what was refused. */
  pending(filter?: PendingFilter): ReadContract<readonly PendingCommand<Input, Result>[]>
  /** Makes the change without waiting for anything. */
  emit(input: unknown): void
}

const PAYLOAD_BYTES = 65_536

/**
 * Defines one kind of write to the account's data, the only way in which a learner's change gets
 * there: it is written down first, then applied in order, then uploaded, and at last confirmed.
 */
export function accountCommand<Input, Result>(
  definition: AccountCommandDefinition<Input, Result> & { result(value: unknown): Result },
): AccountCommand<Input, Result>
export function accountCommand<Input, Applied>(
  definition: AccountCommandDefinition<Input, Applied>,
): AccountCommand<Input, undefined>
export function accountCommand<Input, Result>(
  definition: AccountCommandDefinition<Input, Result>,
): AccountCommand<Input, Result> {
  const { key, version } = definition
  commandJournal.register(commandHandler(definition))
  registerManagedAccountAction({
    key,
    version,
    bind: () => pendingCommands(definition, undefined, { keepRejected: true }),
    ...(definition.uploadFields && { uploadFields: storedUploadFields(definition) }),
  })

  const prepare = (input: unknown, client: QueryClient = getSessionQueryClient()) => {
    const command = makeCommand(definition, input)
    return constructOperation(definition, command, client, accountState.capture())
  }
  const dispatch = (input: unknown, client: QueryClient = getSessionQueryClient()) =>
    queryScope(client, commandSessionGuard(client)).run(async () => {
      const { result } = await prepare(input, client).commit()
      return result
    })
  const emit = (input: unknown) => {
    prepare(input)
      .accept()
      .catch((error: unknown) => {
        const reason = errorText(error)
        debugFail('state', 'local command did not complete', { operation: key, reason })
      })
  }
  const result = (operationId: string) => {
    const client = getSessionQueryClient()
    return queryScope(client, commandSessionGuard(client)).run(async () => {
      const stored = await readResult(definition, accountState.capture(), operationId)
      return stored.result
    })
  }
  return Object.assign(dispatch, {
    prepare,
    recover: (operationId: string) => recoverCommand(definition, operationId),
    result,
    pending: (filter?: PendingFilter) =>
      pendingCommands(definition, filter, { keepRejected: false }),
    emit,
  })
}

function makeCommand<Input, Result>(
  definition: AccountCommandDefinition<Input, Result>,
  raw: unknown,
): StateCommand {
  const input = definition.decode(raw)
  const payload: string | undefined = JSON.stringify(input)
  if (payload === undefined || utf8Length(payload) > PAYLOAD_BYTES) {
    throw new Error('Invalid state command payload.')
  }
  const orderingKey = definition.orderingKey?.(input) ?? definition.key
  if (!isOrderingKey(orderingKey)) throw new Error('Invalid state command ordering key.')
  if (definition.subject && !isSubject(definition.subject(input))) {
    throw new ContractError({
      code: 'invalid-action-subject',
      category: 'validation',
      recovery: 'change-input',
      message: 'A declared action subject must be a non-empty domain identifier.',
    })
  }
  const id = crypto.randomUuid()
  if (!/^[\da-f-]{36}$/i.test(id)) throw invalidCommandReceipt()
  const { key, version } = definition
  const createdAt = new Date().toISOString()
  return Object.freeze({ id, key, orderingKey, version, payload, createdAt })
}

function commandHandler<Input, Result>(
  definition: AccountCommandDefinition<Input, Result>,
): StateCommandHandler {
  const { key, version } = definition
  return {
    key,
    version,
    validate: (payload) => void decodePayload(definition, payload),
    async apply(context, payload, lease) {
      const applied = await definition.apply(context, decodePayload(definition, payload), lease)
      if (!definition.result) return applied
      const result = definition.result(applied)
      const text: string | undefined = JSON.stringify(result)
      if (text === undefined || utf8Length(text) > PAYLOAD_BYTES) {
        throw new Error('Invalid state command result.')
      }
      await context.store.execute(
        `UPDATE local_state_commands SET result = ?
         WHERE id = ? AND applied_at IS NULL AND rejected_at IS NULL`,
        [text, context.commandId],
      )
      return result
    },
    async committed(payload, lease, result) {
      try {
        await definition.committed?.(decodePayload(definition, payload), lease, result as Result)
      } catch (error) {
        lease.assertCurrent()
        const reason = errorText(error)
        debugFail('state', 'commit projection notification failed', { operation: key, reason })
      }
    },
  }
}

function storedUploadFields<Input, Result>(
  definition: AccountCommandDefinition<Input, Result>,
): Record<string, Record<string, UploadField>> {
  const tables = Object.entries(definition.uploadFields ?? {}).map(([table, columns]) => {
    const fields = Object.entries(columns).map(([column, field]): [string, UploadField] => [
      column,
      (payload, row) => field(immutableCommandInput(decodePayload(definition, payload)), row),
    ])
    return [table, Object.freeze(Object.fromEntries(fields))] as const
  })
  return Object.freeze(Object.fromEntries(tables))
}
