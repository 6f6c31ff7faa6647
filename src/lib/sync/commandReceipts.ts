import { hashKey, type QueryClient } from '@tanstack/react-query'
import type { CommandReceipt, StateCommand } from '@/lib/commands/stateCommand'
import {
  ContractError,
  type ContractFault,
  FAULT_CATEGORIES,
  FAULT_RECOVERIES,
} from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { parseJson } from '@/lib/ids/publicIds'
import type { QueryOwner } from '@/lib/query/accountSession'
import { debugFail } from '@/lib/telemetry/debugLog'
import { asRecord } from '@/lib/valueChecks'

export function commandReceiptKey(
  command: Pick<StateCommand, 'id' | 'key' | 'version'>,
  owner: QueryOwner,
) {
  return ['state-command-receipt', ...owner, command.key, command.version, command.id] as const
}

/** Stored evidence about a command contradicts itself: damaged storage, never the command's own failure. */
export function invalidCommandReceipt(): ContractError {
  return new ContractError({
    code: 'invalid-command-receipt',
    category: 'storage',
    recovery: 'reconcile',
    message: 'The stored operation identity or outcome is invalid.',
  })
}

const COMMAND_FIELDS = ['id', 'key', 'version', 'orderingKey', 'payload', 'createdAt'] as const

/** Which of two receipts of one command to keep. An outcome is never replaced, nor is the first acceptance. */
export function mergeCommandReceipt(
  previous: CommandReceipt | null | undefined,
  next: CommandReceipt | null,
): CommandReceipt | null {
  if (!previous) return next
  if (!next) return previous
  if (COMMAND_FIELDS.some((field) => previous.command[field] !== next.command[field]))
    throw invalidCommandReceipt()
  if (previous.committed || previous.rejected) return previous
  return Object.freeze({ ...next, acceptance: previous.acceptance })
}

/** Tells those who observe a command what became of it. Never fails the operation that publishes. */
export function publishCommandReceipt(
  client: QueryClient,
  owner: QueryOwner,
  receipt: CommandReceipt,
): void {
  const query = client.getQueryCache().get(hashKey(commandReceiptKey(receipt.command, owner)))
  if (!query) return // nobody observes this command
  try {
    query.setData(receipt, { manual: true })
  } catch (error) {
    debugFail('state', 'command receipt notification failed', { reason: errorText(error) })
  }
  if (!(receipt.committed || receipt.rejected) || query.state.fetchStatus === 'fetching') return
  try {
    client.getQueryCache().remove(query)
  } catch (error) {
    debugFail('state', 'command receipt cleanup failed', { reason: errorText(error) })
  }
}

/** Reads a fault that was stored on a journal row. */
export function decodeCommandFault(text: string): ContractFault {
  const { code, category, recovery, message } = asRecord(parseJson(text)) as Partial<ContractFault>
  if (
    typeof code !== 'string' ||
    code === '' ||
    typeof message !== 'string' ||
    !category ||
    !FAULT_CATEGORIES.includes(category) ||
    !recovery ||
    !FAULT_RECOVERIES.includes(recovery)
  ) {
    throw invalidCommandReceipt()
  }
  return Object.freeze({ code, category, recovery, message })
}
