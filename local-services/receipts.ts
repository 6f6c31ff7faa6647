import type { Database } from './database.ts'
import { canonicalJson, sha256 } from './http/call.ts'
import { problem } from './http/errors.ts'

export type Receipts = ReturnType<typeof createReceipts>

/** What was answered under each idempotency key, so that a repeated request changes nothing twice. */
export function createReceipts(database: Database) {
  const find = database.prepare<[string, string], { request_digest: string; answer: string }>(
    'SELECT request_digest, answer FROM receipts WHERE account_id = ? AND key = ?',
  )
  const insert = database.prepare(
    'INSERT INTO receipts (account_id, key, request_digest, answer) VALUES (?, ?, ?, ?)',
  )

  return {
    lookUp<T>(accountId: string, key: string, request: unknown) {
      const requestDigest = sha256(canonicalJson(request))
      const kept = find.get(accountId, key)
      if (!kept) return { status: 'absent' as const, requestDigest }
      if (kept.request_digest !== requestDigest) return { status: 'different-request' as const }
      return { status: 'found' as const, answer: JSON.parse(kept.answer) as T }
    },
    save(accountId: string, key: string, requestDigest: string, answer: unknown): void {
      insert.run(accountId, key, requestDigest, JSON.stringify(answer))
    },
  }
}

export const invalidKey = () =>
  problem(400, 'INVALID_IDEMPOTENCY_KEY', 'This request needs an idempotency key of its own.')
export const differentRequest = () =>
  problem(409, 'DIFFERENT_REQUEST', 'This key was used for another request.')
