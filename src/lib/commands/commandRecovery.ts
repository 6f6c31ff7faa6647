/*
 * Moves stored commands on without anyone asking for each of them. A recovery runs the session's
 * failed commands again, drains the journal, prunes old rows, and fails if failed commands remain.
 * It is itself a mutation in the session's cache, and that is the state the parts share: the
 * watcher sees there whether a recovery is pending, so that it doesn't start another, and whether
 * the last one failed, so that its timer tries again.
 */
import { focusManager, type Mutation, onlineManager, type QueryClient } from '@tanstack/react-query'
import { errorText } from '@/lib/errors/errorText'
import { getSessionQueryClient, queryOwner, accountState } from '@/lib/query/accountSession'
import { queryScope } from '@/lib/query/accountState'
import type { StateLease } from '@/lib/state/stateRuntime'
import type { Stop } from '@/lib/state/stateScope'
import { IS_NOT_REPLACED } from '@/lib/sync/replacedRefusals'
import {
  cleanUpCommands,
  commandIdOf,
  type CommandMutation,
  commandMutations,
  findCommandMutation,
  isUnresolved,
  persistedRejection,
} from '@/lib/sync/sessionCommands'
import { debugFail } from '@/lib/telemetry/debugLog'
import { commandJournal } from './accountJournal'
import { accountOwner, accountTransaction } from './accountStore'
import { commandSessionGuard } from './commandOperation'
import type { CommandCommit } from './stateCommand'

const RETRY_MS = 5_000
const RETENTION_MS = 86_400_000

/** Applies whatever still waits to be applied, of this session and of earlier ones. */
export async function recoverAccountCommands(
  client: QueryClient = getSessionQueryClient(),
): Promise<void> {
  const check = commandSessionGuard(client)
  const cache = client.getMutationCache()
  await queryScope(client, check).run(async () => {
    check()
    const lease = accountState.capture()
    const recovery = cache.build<void, Error, void, unknown>(client, {
      mutationKey: ['state-command-recovery', ...queryOwner()],
      meta: { stateCommandRecovery: true },
      gcTime: Infinity,
      retry: false,
      networkMode: 'always',
      mutationFn: () => recover(client, lease, check),
    })
    try {
      await recovery.execute()
    } finally {
      keepLastFailure(client)
    }
  })
}

async function recover(client: QueryClient, lease: StateLease, check: () => void): Promise<void> {
  check()
  for (const mutation of failedCommands(client)) {
    // One failure must not keep the next command from its turn, so it is swallowed here and
    // counted at the end.
    await outcomeOf(mutation).catch(() => {}) // it stays in the session with its failure
    check()
  }
  cleanUpCommands(client)
  // Without an id the drain goes through all waiting commands. It throws if an ordering key stays
  // blocked, and pruning is then left to a later recovery.
  await commandJournal.drain(lease)
  check()
  await prune(client, lease)
  check()
  // Looked up afresh, because the failures swallowed above would otherwise let the recovery pass
  // as a success and remove the reason to retry.
  if (failedCommands(client).length > 0)
    throw new Error('Local changes are still awaiting durable acceptance.')
}

function failedCommands(client: QueryClient): CommandMutation[] {
  return commandMutations(client).filter(
    (mutation) => mutation.state.status === 'error' && isUnresolved(mutation),
  )
}

/** The last failure tells the watcher that there is something left to recover. */
function keepLastFailure(client: QueryClient): void {
  const cache = client.getMutationCache()
  const recoveries = cache.getAll().filter(isRecovery)
  for (const mutation of recoveries) {
    const { status } = mutation.state
    if (status === 'pending') continue
    // Of two failed recoveries only the second stays. With a failure followed by a success both
    // go, so nothing old keeps the timer retrying.
    if (status === 'success' || mutation !== recoveries.at(-1)) cache.remove(mutation)
  }
}

function isRecovery(mutation: Mutation): boolean {
  return mutation.meta?.stateCommandRecovery === true
}

/** Forgets commands that were settled more than a day ago, unless the session still holds them. */
export async function prune(client: QueryClient, lease: StateLease): Promise<void> {
  // Pending and failed mutations may still need their stored rows, so their ids are kept out of
  // the deletion.
  const held = commandMutations(client)
    .filter(({ state }) => state.status !== 'success')
    .map(commandIdOf)
  const owner = accountOwner(lease)
  // 86,400,000 ms is 24 hours. ISO texts in UTC sort by time, so the limit can be compared as
  // text.
  const before = new Date(Date.now() - RETENTION_MS).toISOString()
  // In SQL a comparison with NULL is not true, so a command without a time of application or
  // rejection is never deleted, however old it is.
  await accountTransaction(lease, (store) =>
    store.execute(
      `DELETE FROM local_state_commands
       WHERE owner = ?
         AND (applied_at < ? AND (confirmed_at < ? OR NOT ${IS_NOT_REPLACED}) OR rejected_at < ?)
         AND id NOT IN (SELECT value FROM json_each(?))`,
      [owner, before, before, before, JSON.stringify(held)],
    ),
  )
}

/** Recovers at once, on every return to the application or the network, and while anything fails. */
export function observeAccountCommands(client: QueryClient): Stop {
  const check = commandSessionGuard(client)
  const cache = client.getMutationCache()
  let stopped = false

  // Timer, focus and network can all ask at about the same time; a pending recovery makes the
  // others return. Once the session is over the check throws, and the call quietly does nothing.
  const retry = () => {
    if (
      stopped ||
      cache.getAll().some((each) => isRecovery(each) && each.state.status === 'pending')
    ) {
      return
    }
    try {
      check()
    } catch {
      return
    }
    recoverAccountCommands(client).catch((error: unknown) => {
      if (!stopped)
        debugFail('state', 'local command recovery failed', { reason: errorText(error) })
    })
  }
  const hasFailure = () =>
    failedCommands(client).length > 0 ||
    cache.getAll().some((each) => isRecovery(each) && each.state.status === 'error')
  // Every five seconds the cache is looked at, but a recovery starts only if a command or the last
  // recovery has failed.
  const timer = setInterval(() => {
    if (hasFailure()) retry()
  }, RETRY_MS)
  const stops = [
    focusManager.subscribe((focused) => {
      if (focused) retry()
    }),
    onlineManager.subscribe((online) => {
      if (online) retry()
    }),
    () => clearInterval(timer),
  ]
  retry()
  return () => {
    // Set before the subscriptions end, so that a recovery still under way can fail without being
    // logged. Emptying the list makes a second stop harmless.
    stopped = true
    stops.splice(0).forEach((stop) => stop())
  }
}

/** Runs one command of this session again. */
export async function retryAccountCommand(
  commandId: string,
  client: QueryClient = getSessionQueryClient(),
): Promise<CommandCommit> {
  const check = commandSessionGuard(client)
  return queryScope(client, check).run(async () => {
    check()
    const mutation = findCommandMutation(client, commandId)
    if (!mutation) throw new Error('State command is not available in this session.')
    const refusal = persistedRejection(mutation)
    // A persisted refusal is final, so it is thrown again instead of running the command.
    if (refusal) throw refusal
    const commit = await outcomeOf(mutation)
    check()
    return commit
  })
}

/** What the command came to, or comes to while it runs. After a failure it runs again. */
async function outcomeOf(mutation: CommandMutation): Promise<CommandCommit> {
  const { status, data, variables } = mutation.state
  if (status === 'success' && data) return data
  if (status === 'pending') return mutation.continue() as Promise<CommandCommit>
  // A failed mutation still has the variables of its earlier run, so the command runs again with
  // the same lease and guard.
  return mutation.execute(variables!)
}
