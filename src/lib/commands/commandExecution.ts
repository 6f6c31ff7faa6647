/*
 * Carries one command through two stages: it is written to the journal, then drained from there
 * into the replica, after which its result is read back. `accept` covers the first stage and
 * `commit` both, because the mutation that `commit` executes calls `accept` before it drains. Each
 * stage keeps its promise in a private field, so overlapping callers share one attempt, and a
 * failure clears the field for the next. What is known of the outcome comes from the receipt query
 * first and from the session's mutation second.
 */
import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { contractError, type ContractError } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { queryOwner } from '@/lib/query/accountSession'
import type { StateLease } from '@/lib/state/stateRuntime'
import {
  cleanUpCommands,
  type CommandMutation,
  type CommandVariables,
  findCommandMutation,
  PersistedCommandRejection,
  persistedRejection,
} from '@/lib/sync/sessionCommands'
import { debugFail } from '@/lib/telemetry/debugLog'
import { commandJournal } from './accountJournal'
import { acceptanceKeyOf, publishAcceptance, writeCommand } from './commandAcceptance'
import { type AccountCommandDefinition, decodePayload } from './commandDefinition'
import type { ReceiptQuery } from './pendingReads'
import type { CommandAcceptance, CommandCommit, CommandReceipt, StateCommand } from './stateCommand'
import { readResult, receiptOptions } from './storedCommands'

type CommandRun<Input, Result> = {
  definition: AccountCommandDefinition<Input, Result>
  command: StateCommand
  client: QueryClient
  lease: StateLease
  /** Throws once the session that made the command is over. */
  guard: () => void
  /** Hears of each record that the session keeps of the command. */
  onRecord: (record: object) => void
  /** The receipt of a command that exists already. */
  receipt?: ReceiptQuery
}

/** Takes one command from its preparation to the replica: one run at a time, whoever asks for it. */
export class CommandExecution<Input, Result> {
  readonly acceptanceKey: QueryKey
  readonly receiptKey: QueryKey
  mutation: CommandMutation | undefined
  readonly #run: CommandRun<Input, Result>
  #receipt: ReceiptQuery | undefined
  #accepting: Promise<CommandAcceptance> | undefined
  #executing: Promise<CommandCommit> | undefined

  constructor(run: CommandRun<Input, Result>) {
    const { definition, command, client, lease, receipt } = run
    const options = receiptOptions(definition, command.id, lease)
    this.#run = run
    this.acceptanceKey = acceptanceKeyOf(queryOwner(), command.id)
    this.receiptKey = options.queryKey
    if (!receipt) return
    this.#receipt = receipt
    this.mutation = findCommandMutation(client, command.id)
    // An open receipt still has to learn its outcome, so it gets the options built from this
    // definition and lease. A settled one, committed or rejected, keeps what it has.
    if (!receipt.state.data?.committed && !receipt.state.data?.rejected) receipt.setOptions(options)
  }

  get receipt(): CommandReceipt<Result> | undefined {
    // The data can be null as well as undefined. Both come out as undefined, so callers need only
    // one test for a missing receipt.
    return (this.#receipt?.state.data as CommandReceipt<Result> | null) ?? undefined
  }

  /** Resolves once the command is written down. */
  async accept(): Promise<CommandAcceptance> {
    this.#run.guard()
    if (this.receipt) return this.receipt.acceptance
    // The field is set before anything is awaited, so a second call joins the write under way. A
    // failure empties it, and the next call writes again.
    this.#accepting ??= this.#write().catch((error: unknown) => {
      this.#accepting = undefined
      throw commandFailure(error, 'command-acceptance-failed')
    })
    return this.#accepting
  }

  /** Resolves once the command is applied. After a passing failure the next call tries again. */
  async commit(): Promise<CommandCommit<Result>> {
    const { command, client, lease, guard, onRecord } = this.#run
    guard()
    this.#watchReceipt()
    if (!this.#executing) {
      // Asked only while nothing runs here. A settled command is answered without executing it
      // again, and a mutation that is already pending is joined.
      const known = this.#outcome()
      if (known) return known as Promise<CommandCommit<Result>>
      const mutation = (this.mutation ??= this.#buildMutation())
      // Reported before it executes, so that the operation can be found by this record while the
      // command is still running. A retry reuses the same mutation.
      onRecord(mutation)
      const executing = mutation.execute({ command, context: lease, guard }).finally(() => {
        // An error thrown inside `finally` would replace the outcome of the command, so a failed
        // cleanup is only logged.
        try {
          cleanUpCommands(client)
        } catch (error) {
          debugFail('state', 'command cleanup failed', { reason: errorText(error) })
        }
      })
      // Only a failure clears the field; after a success later calls get the same commit. Callers
      // still see the rejection, since they hold `executing` and not the promise that this `catch`
      // returns.
      executing.catch(() => (this.#executing = undefined))
      this.#executing = executing
    }
    return this.#executing as Promise<CommandCommit<Result>>
  }

  async #write(): Promise<CommandAcceptance> {
    const { command, client, lease, guard } = this.#run
    await writeCommand(client, lease, command)
    // The session can end during the write. The command then stays in the journal, but its
    // acceptance isn't published to a session that is over.
    guard()
    const acceptance =
      this.receipt?.acceptance ??
      Object.freeze({ operationId: command.id, acceptedAt: new Date().toISOString() })
    publishAcceptance(client, this.acceptanceKey, acceptance)
    return acceptance
  }

  /** The journal tells the outcome to this query, which must exist before that. */
  #watchReceipt(): void {
    if (this.#receipt) return
    const { definition, command, client, lease, onRecord } = this.#run
    const options = receiptOptions(definition, command.id, lease)
    this.#receipt = client.getQueryCache().build(client, options) as ReceiptQuery
    onRecord(this.#receipt)
  }

  /** What is known already, or what another run of the same command will tell. */
  #outcome(): Promise<CommandCommit> | undefined {
    // The receipt goes before the mutation: a command whose mutation failed may have been applied
    // by a later drain, and then it must not run again.
    const { committed, rejected } = this.receipt ?? {}
    if (committed) return Promise.resolve(committed)
    if (rejected) {
      const { fault, rejectedAt } = rejected
      return Promise.reject(new PersistedCommandRejection(this.#run.command.id, fault, rejectedAt))
    }
    const { mutation } = this
    if (mutation?.state.data) return Promise.resolve(mutation.state.data)
    if (mutation?.state.status === 'pending') return mutation.continue() as Promise<CommandCommit>
    // A failure that isn't a persisted rejection leaves this undefined, which sends `commit` on to
    // execute the mutation once more.
    const refusal = mutation && persistedRejection(mutation)
    return refusal && Promise.reject(refusal)
  }

  #buildMutation(): CommandMutation {
    const { definition, command, client, lease } = this.#run
    // The definition's own metadata is spread first, so it can't override the entries that other
    // code finds commands by. `writeCommand`, for one, reads the acceptance key from here.
    return client
      .getMutationCache()
      .build<CommandCommit, Error, CommandVariables, unknown>(client, {
        mutationKey: ['state-command', ...queryOwner(), command.id],
        meta: {
          ...definition.meta?.(decodePayload(definition, command.payload)),
          stateCommand: true,
          stateOperation: command.key,
          statePartition: command.orderingKey,
          stateCommandAcceptanceKey: this.acceptanceKey,
        },
        gcTime: Infinity,
        retry: false,
        networkMode: 'always',
        mutationFn: async ({ guard }) => {
          try {
            guard()
            await this.accept()
            // The command has to be written before this, as a drain only applies what the journal
            // holds. It resolves without a value, so the result is read from storage afterwards.
            await commandJournal.drain(lease, command.id)
            guard()
            return await readResult(definition, lease, command.id)
          } catch (error) {
            throw commandFailure(error, 'command-local-commit-failed')
          }
        },
      })
  }
}

function commandFailure(
  error: unknown,
  code: 'command-acceptance-failed' | 'command-local-commit-failed',
): ContractError {
  return contractError(error, { code, category: 'storage', recovery: 'retry' })
}
