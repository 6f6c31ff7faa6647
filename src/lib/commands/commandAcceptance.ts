import { hashKey, type QueryClient, type QueryKey } from '@tanstack/react-query'
import type { StateLease } from '@/lib/state/stateRuntime'
import { type CommandMutation, commandMutations, isUnresolved } from '@/lib/sync/sessionCommands'
import { commandJournal } from './accountJournal'
import type { CommandAcceptance, StateCommand } from './stateCommand'

const ACCEPTANCE = 'state-command-acceptance'

export const acceptanceKeyOf = (owner: readonly unknown[], id: string): QueryKey => [
  ACCEPTANCE,
  ...owner,
  id,
]

/**
 * Writes a command down, after those that the session made before it: whichever is asked for first,
 * their order in the journal is the order in which they were made.
 */
export async function writeCommand(
  client: QueryClient,
  lease: StateLease,
  command: StateCommand,
): Promise<void> {
  for (const mutation of commandMutations(client)) {
    const { variables } = mutation.state
    if (variables?.command.id === command.id) break
    const isEarlier =
      variables?.command.orderingKey === command.orderingKey &&
      variables.context.owner === lease.owner &&
      variables.context.epoch === lease.epoch &&
      isUnresolved(mutation)
    if (!isEarlier || isAccepted(client, mutation)) continue
    variables.guard()
    await appendOnce(lease, variables.command)
  }
  await appendOnce(lease, command)
}

/** Lets the session know that a command can't be lost any more. */
export function publishAcceptance(
  client: QueryClient,
  acceptanceKey: QueryKey,
  acceptance: CommandAcceptance,
): void {
  client.setQueryDefaults([ACCEPTANCE], {
    gcTime: Infinity,
    enabled: false,
    meta: { languageIndependent: true },
  })
  client.setQueryData(acceptanceKey, acceptance)
}

function isAccepted(client: QueryClient, { meta }: CommandMutation): boolean {
  return client.getQueryData(meta?.stateCommandAcceptanceKey as QueryKey) !== undefined
}

// Appends that are under way, so that commands made at once don't write each other again.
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
