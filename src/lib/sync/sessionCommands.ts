import type { Mutation, QueryClient, QueryKey } from '@tanstack/react-query'
import type { CommandCommit, StateCommand } from '@/lib/commands/stateCommand'
import { ContractError, type ContractFault } from '@/lib/errors/contractFault'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import type { StateLease } from '@/lib/state/stateRuntime'

/** A command that was refused for good: trying it again would fail the same way. */
export class PersistedCommandRejection extends ContractError {
  readonly operationId: string
  readonly rejectedAt: string

  constructor(operationId: string, fault: ContractFault, rejectedAt: string) {
    super(fault)
    this.operationId = operationId
    this.rejectedAt = rejectedAt
  }
}

export type CommandVariables = {
  command: StateCommand
  context: StateLease
  /** Throws once the session that made the command is over. */
  guard: () => void
}

/** The session's record of a command that it runs or has run. */
export type CommandMutation = Mutation<CommandCommit, Error, CommandVariables>

export function isCommandMutation(mutation: Mutation): boolean {
  return mutation.meta?.stateCommand === true
}

/** In the order in which the session made them. */
export function commandMutations(client: QueryClient): CommandMutation[] {
  return client
    .getMutationCache()
    .getAll()
    .filter(isCommandMutation) as unknown[] as CommandMutation[]
}

export function commandIdOf(mutation: CommandMutation): unknown {
  return mutation.options.mutationKey?.at(-1)
}

export function findCommandMutation(client: QueryClient, id: string): CommandMutation | undefined {
  return commandMutations(client).find((mutation) => commandIdOf(mutation) === id)
}

/** The refusal that a command ended with, as opposed to a failure that may pass. */
export function persistedRejection(
  mutation: CommandMutation,
): PersistedCommandRejection | undefined {
  const { error } = mutation.state
  const isOwn =
    error instanceof PersistedCommandRejection && error.operationId === commandIdOf(mutation)
  return isOwn ? error : undefined
}

export function isUnresolved(mutation: CommandMutation): boolean {
  return mutation.state.status !== 'success' && !persistedRejection(mutation)
}

/** Whether the session holds a command that isn't applied or refused yet, other than the one given. */
export function hasPendingAccountCommands(
  client: QueryClient = getSessionQueryClient(),
  exceptId?: string,
): boolean {
  return commandMutations(client).some(
    (mutation) => isUnresolved(mutation) && commandIdOf(mutation) !== exceptId,
  )
}

/** Drops what the session no longer needs of its commands. Failures stay, for recovery to repeat. */
export function cleanUpCommands(client: QueryClient): void {
  const cache = client.getMutationCache()
  // The newest write of each setting stays: it tells which of the pending ones is the latest.
  const newestOfResource = new Map<unknown, Mutation>()
  for (const mutation of cache.getAll()) {
    const resource = mutation.meta?.stateResourceKey
    if (resource !== undefined) newestOfResource.set(resource, mutation)
  }
  for (const mutation of commandMutations(client)) {
    if (isUnresolved(mutation)) continue
    const acceptanceKey = mutation.meta?.stateCommandAcceptanceKey as QueryKey | undefined
    if (acceptanceKey) client.removeQueries({ queryKey: acceptanceKey, exact: true })
    const isNewest = newestOfResource.get(mutation.meta?.stateResourceKey) === mutation
    if (mutation.state.status === 'success' && !isNewest) cache.remove(mutation)
  }
}
