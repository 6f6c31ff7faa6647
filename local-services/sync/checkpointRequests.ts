import type { Database } from '../database.ts'
import { accountBucket } from './replicaRows.ts'
import type { OperationLog } from './operationLog.ts'

export type CheckpointRequests = ReturnType<typeof createCheckpointRequests>

/**
 * A device asks for a checkpoint that holds all it has uploaded, and knows it by its number. Uploads
 * are applied before they are answered, so the very next checkpoint will do.
 */
export function createCheckpointRequests(database: Database, log: OperationLog) {
  const select = database.prepare<[string, string], { request_id: number }>(
    'SELECT request_id FROM checkpoint_requests WHERE account_id = ? AND client_id = ?',
  )
  const save = database.prepare(
    `INSERT OR REPLACE INTO checkpoint_requests (account_id, client_id, request_id)
     VALUES (?, ?, ?)`,
  )
  const latest = (accountId: string, clientId: string) =>
    select.get(accountId, clientId)?.request_id ?? 0

  return {
    latest,
    /** Gives the highest number seen. An older one, sent again, changes nothing. */
    record(accountId: string, clientId: string, requested: number): number {
      const known = latest(accountId, clientId)
      if (requested <= known) return known
      save.run(accountId, clientId, requested)
      log.announce(accountBucket(accountId))
      return requested
    },
  }
}
