import { hashKey, type QueryClient } from '@tanstack/react-query'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/client'
import {
  accountState,
  durableOperationPolicy,
  queryScope,
  scopedContract,
} from '@/lib/state/accountState'
import { ContractError, stateFault } from '@/lib/state/contractFault'
import {
  localOperationObservation,
  type OperationObservation,
  validateWait,
  waitForOperation,
  type WaitOptions,
} from '@/lib/state/deviceOperations'
import type { StateLease } from '@/lib/state/stateRuntime'
import { commandReplicationKey } from '@/lib/sync/commandUploadRecords'
import { debugFail } from '@/lib/telemetry/debugLog'
import { accountOwner } from './accountStore'
import { replicatedCloudOperation, type ReplicatedCloudOperation } from './cloudOperations'
import { type AccountCommandDefinition, decodePayload } from './commandDefinition'
import { StateCommandJournal, stateCommandStore } from './commandJournal'
import type { ReceiptQuery } from './pendingReads'
import {
  cleanUpCommands,
  type CommandMutation,
  commandMutations,
  isUnresolved,
  PersistedCommandRejection,
  persistedRejection,
} from './sessionCommands'
import type { CommandAcceptance, CommandCommit, CommandReceipt, StateCommand } from './stateCommand'
import { readResult, receiptOptions } from './storedCommands'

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

/** The one journal of the application. */
export const commandJournal = new StateCommandJournal(accountState, stateCommandStore)

const byReceipt = new WeakMap<object, CommandOperation>()
const byMutation = new WeakMap<object, CommandOperation>()

/** The operation that this session already has for a command. */
export const operationOfReceipt = (query: ReceiptQuery) => byReceipt.get(query)
export const operationOfMutation = (mutation: CommandMutation) => byMutation.get(mutation)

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

const ACCEPTANCE_KEY = 'state-command-acceptance'

/** The operation of a command, of a new one or, with its receipt, of one that exists already. */
export function constructOperation<Input, Result>(
  definition: AccountCommandDefinition<Input, Result>,
  command: StateCommand,
  client: QueryClient,
  lease: StateLease,
  knownReceipt?: ReceiptQuery,
): CommandOperation<Result> {
  const { id } = command
  const input = decodePayload(definition, command.payload)
  const guard = commandSessionGuard(client)
  const accountId = accountOwner(lease)
  const owner = queryOwner()
  const mutationKey = ['state-command', ...owner, id]
  const acceptanceKey = [ACCEPTANCE_KEY, ...owner, id]
  const receiptQueryOptions = receiptOptions(definition, id, lease)
  const cache = client.getMutationCache()

  let receiptQuery = knownReceipt
  let mutation = knownReceipt && cache.find<CommandCommit, Error>({ mutationKey })
  let accepting: Promise<CommandAcceptance> | undefined
  let executing: Promise<CommandCommit> | undefined

  const acceptOnce = async (): Promise<CommandAcceptance> => {
    guard()
    const known = receiptQuery?.state.data
    if (known) return known.acceptance
    accepting ??= write().catch((error: unknown) => {
      accepting = undefined
      throw commandFailure(error, 'command-acceptance-failed')
    })
    return accepting
  }

  const write = async (): Promise<CommandAcceptance> => {
    await appendEarlier(client, command, lease)
    await appendOnce(lease, command)
    guard()
    const acceptance =
      receiptQuery?.state.data?.acceptance ??
      Object.freeze({ operationId: id, acceptedAt: new Date().toISOString() })
    client.setQueryDefaults([ACCEPTANCE_KEY], {
      gcTime: Infinity,
      enabled: false,
      meta: { languageIndependent: true },
    })
    client.setQueryData(acceptanceKey, acceptance)
    return acceptance
  }

  const execute = (): Promise<CommandCommit> => {
    guard()
    if (!receiptQuery) {
      receiptQuery = client.getQueryCache().build(client, receiptQueryOptions) as ReceiptQuery
      byReceipt.set(receiptQuery, operation)
    }
    if (executing) return executing
    const settled = settledOutcome(id, receiptQuery.state.data)
    if (settled) return settled
    if (mutation?.state.status === 'success') return Promise.resolve(mutation.state.data!)
    if (mutation?.state.status === 'pending') return mutation.continue() as Promise<CommandCommit>
    const refusal = mutation && persistedRejection(mutation as CommandMutation)
    if (refusal) return Promise.reject(refusal)

    mutation ??= build()
    byMutation.set(mutation, operation)
    const run = mutation.execute({ command, context: lease, guard })
    executing = run.finally(() => {
      try {
        cleanUpCommands(client)
      } catch (error) {
        debugFail('state', 'command cleanup failed', { reason: String(error) })
      }
    })
    executing.catch(() => (executing = undefined)) // the next commit runs the same command again
    return executing
  }

  const build = () =>
    cache.build<CommandCommit, Error, CommandMutation['state']['variables'] & {}, unknown>(client, {
      mutationKey,
      meta: {
        ...definition.meta?.(input),
        stateCommand: true,
        stateOperation: command.key,
        statePartition: command.orderingKey,
        stateCommandAcceptanceKey: acceptanceKey,
      },
      gcTime: Infinity,
      retry: false,
      networkMode: 'always',
      mutationFn: async (variables) => {
        try {
          variables.guard()
          await acceptOnce()
          await commandJournal.drain(lease, id)
          guard()
          return await readResult(definition, lease, id)
        } catch (error) {
          throw commandFailure(error, 'command-local-commit-failed')
        }
      },
    })

  const check = () => {
    guard()
    lease.assertCurrent()
  }
  const local = localOperationObservation<Result>({
    id,
    owner: { kind: 'account', identity: accountId },
    client,
    guard: check,
    mutation: () => mutation,
    receipt: () => (receiptQuery?.state.data as CommandReceipt<Result> | null) ?? undefined,
    acceptanceKey,
    receiptKey: receiptQueryOptions.queryKey,
    replicationKey: commandReplicationKey(id, owner),
    rejected: (error) => error instanceof PersistedCommandRejection && error.operationId === id,
    replicated: true,
  })
  const commitOnce = async () => (await execute()) as CommandCommit<Result>

  const operation: CommandOperation<Result> = scopedContract(
    queryScope(client, check),
    {
      id,
      snapshot: local.snapshot,
      subscribe: local.subscribe,
      cloud: replicatedCloudOperation<Result>({
        id,
        client,
        context: lease,
        guard,
        local,
        commit: commitOnce,
      }),
      async commit(wait: WaitOptions = {}) {
        validateWait(wait)
        return waitForOperation(commitOnce(), wait)
      },
      async accept(wait: WaitOptions = {}) {
        validateWait(wait)
        commitOnce().catch((error: unknown) => {
          const reason = String(error)
          debugFail('state', 'accepted command pending', { operation: command.key, reason })
        })
        return waitForOperation(acceptOnce(), wait)
      },
    },
    durableOperationPolicy,
  )
  if (knownReceipt) {
    const receipt = knownReceipt.state.data
    if (!receipt?.committed && !receipt?.rejected) knownReceipt.setOptions(receiptQueryOptions)
    byReceipt.set(knownReceipt, operation)
  }
  return operation
}

/** Journal order follows the order in which the session made its commands, whoever is written first. */
async function appendEarlier(
  client: QueryClient,
  command: StateCommand,
  lease: StateLease,
): Promise<void> {
  for (const mutation of commandMutations(client)) {
    const { variables } = mutation.state
    if (variables?.command.id === command.id) return
    const isEarlier =
      variables?.command.orderingKey === command.orderingKey &&
      variables.context.owner === lease.owner &&
      variables.context.epoch === lease.epoch &&
      isUnresolved(mutation)
    if (!isEarlier || isAccepted(client, mutation)) continue
    variables.guard()
    await appendOnce(lease, variables.command)
  }
}

function isAccepted(client: QueryClient, { meta }: CommandMutation): boolean {
  return client.getQueryData(meta?.stateCommandAcceptanceKey as string[]) !== undefined
}

// Of many commands made at once, each would otherwise write all those before it again.
const appending = new Map<string, Promise<void>>()

function appendOnce(lease: StateLease, command: StateCommand): Promise<void> {
  const name = hashKey([lease.owner, lease.epoch, command.id])
  let append = appending.get(name)
  if (!append) {
    append = commandJournal.append(lease, command).finally(() => appending.delete(name))
    appending.set(name, append)
  }
  return append
}

function settledOutcome(
  id: string,
  receipt: CommandReceipt | null | undefined,
): Promise<CommandCommit> | undefined {
  if (receipt?.committed) return Promise.resolve(receipt.committed)
  if (!receipt?.rejected) return undefined
  const { fault, rejectedAt } = receipt.rejected
  return Promise.reject(new PersistedCommandRejection(id, fault, rejectedAt))
}

function commandFailure(
  error: unknown,
  code: 'command-acceptance-failed' | 'command-local-commit-failed',
): ContractError {
  if (error instanceof ContractError) return error
  return new ContractError(stateFault(error, { code, category: 'storage', recovery: 'retry' }))
}
