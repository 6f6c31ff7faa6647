import type { ContractFault } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { getSessionQueryClient, queryOwner, type QueryOwner } from '@/lib/query/accountSession'
import { cachePolicy } from '@/lib/query/cachePolicy'
import type { StateLease } from '@/lib/state/stateRuntime'
import { debugFail } from '@/lib/telemetry/debugLog'

/** What is known of a command's way to the server. */
export type CommandReplicationEvidence =
  | {
      readonly status: 'confirmed'
      readonly confirmedAt: string
      /** JSON */ readonly receipt: string
    }
  | {
      readonly status: 'blocked'
      readonly error: ContractFault
      /** The server has confirmed later writes to all that this command failed to write. */
      readonly replaced?: true
    }

const KEY = 'state-command-replication'

export function commandReplicationKey(commandId: string, owner: QueryOwner) {
  return [KEY, ...owner, commandId] as const
}

/** Tells those who observe the commands. Only an ended lease fails it. */
export function publishCommandReplication(
  lease: StateLease,
  items: readonly { id: string; evidence: CommandReplicationEvidence }[],
): void {
  if (items.length === 0) return
  lease.assertCurrent()
  try {
    const client = getSessionQueryClient()
    client.setQueryDefaults([KEY], {
      gcTime: cachePolicy.query.unusedMs,
      enabled: false,
      meta: { languageIndependent: true },
    })
    for (const { id, evidence } of items) {
      client.setQueryData(commandReplicationKey(id, queryOwner()), Object.freeze(evidence))
    }
  } catch (error) {
    lease.assertCurrent()
    debugFail('state', 'replication receipt publication failed', { reason: errorText(error) })
  }
}
