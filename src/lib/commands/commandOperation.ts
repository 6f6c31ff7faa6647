import type { QueryClient } from '@tanstack/react-query'
import { errorText } from '@/lib/errors/errorText'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { queryScope } from '@/lib/query/accountState'
import {
  localOperationObservation,
  type OperationObservation,
} from '@/lib/state/operationObservation'
import { validateWait, waitForOperation, type WaitOptions } from '@/lib/state/operationWait'
import { durableOperationPolicy, scopedContract } from '@/lib/state/scopedContract'
import type { StateLease } from '@/lib/state/stateRuntime'
import { commandReplicationKey } from '@/lib/sync/commandReplication'
import { type CommandMutation, PersistedCommandRejection } from '@/lib/sync/sessionCommands'
import { debugFail } from '@/lib/telemetry/debugLog'
import { accountOwner } from './accountStore'
import { replicatedCloudOperation, type ReplicatedCloudOperation } from './cloudOperations'
import { type AccountCommandDefinition, decodePayload } from './commandDefinition'
import { CommandExecution } from './commandExecution'
import type { ReceiptQuery } from './pendingReads'
import type { CommandAcceptance, CommandCommit, StateCommand } from './stateCommand'

/** One command, to be watched and waited for. Waits only bound the caller: the command goes on. */
export type CommandOperation<Result = unknown> = Readonly<
  OperationObservation<Result> & {
    id: string
    /** The same command, complete only when the server has confirmed it. */
    cloud: ReplicatedCloudOperation<Result>
    /** Resolves once the change is in the replica. */
    commit(wait?: WaitOptions): Promise<CommandCommit<Result>>
    /** Resolves once the command is written down, and can't be lost any more. */
    accept(wait?: WaitOptions): Promise<CommandAcceptance>
  }
>

const operations = new WeakMap<object, CommandOperation>()

/** The operation that this session already has for a command, found by one of its records. */
export const operationOf = (record: ReceiptQuery | CommandMutation) => operations.get(record)

/** Passes while the session query client is the one it is now. */
export function commandSessionGuard(client: QueryClient): () => void {
  const guard = queryGuard()
  return () => {
    guard()
    if (client !== getSessionQueryClient()) {
      throw new Error('State command belongs to an ended query session.')
    }
  }
}

/** The operation of a command: of a new one or, with its receipt, of one that exists already. */
export function constructOperation<Input, Result>(
  definition: AccountCommandDefinition<Input, Result>,
  command: StateCommand,
  client: QueryClient,
  lease: StateLease,
  receipt?: ReceiptQuery,
): CommandOperation<Result> {
  const { id } = command
  decodePayload(definition, command.payload) // an invalid payload throws now, not in a render
  const guard = commandSessionGuard(client)
  const check = () => {
    guard()
    lease.assertCurrent()
  }
  const onRecord = (record: object) => void operations.set(record, operation)
  const run = new CommandExecution({ definition, command, client, lease, guard, onRecord, receipt })
  const local = localOperationObservation<Result>({
    id,
    owner: { kind: 'account', identity: accountOwner(lease) },
    client,
    guard: check,
    mutation: () => run.mutation,
    receipt: () => run.receipt,
    acceptanceKey: run.acceptanceKey,
    receiptKey: run.receiptKey,
    replicationKey: commandReplicationKey(id, queryOwner()),
    rejected: (error) => error instanceof PersistedCommandRejection && error.operationId === id,
    replicated: true,
  })
  const commit = () => run.commit()

  const operation: CommandOperation<Result> = scopedContract(
    queryScope(client, check),
    {
      id,
      ...local,
      cloud: replicatedCloudOperation({ id, client, context: lease, guard, local, commit }),
      async commit(wait: WaitOptions = {}) {
        validateWait(wait)
        return waitForOperation(commit(), wait)
      },
      async accept(wait: WaitOptions = {}) {
        validateWait(wait)
        commit().catch((error: unknown) => {
          const reason = errorText(error)
          debugFail('state', 'accepted command pending', { operation: command.key, reason })
        })
        return waitForOperation(run.accept(), wait)
      },
    },
    durableOperationPolicy,
  )
  if (receipt) onRecord(receipt)
  return operation
}
