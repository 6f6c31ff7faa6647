import { crc32 } from 'node:zlib'
import type { Database } from '../database.ts'

export type Operation = {
  op_id: string
  op: 'PUT' | 'REMOVE'
  object_type: string
  object_id: string
  checksum: number
  subkey: string
  data: string | null
}

type StoredOperation = Omit<Operation, 'op_id' | 'subkey'> & { op_id: number }

type BucketState = { lastOperation: number; checksum: number; count: number }

export type OperationLog = ReturnType<typeof createOperationLog>

/** What devices download: for each bucket, every change of its rows in order. */
export function createOperationLog(database: Database) {
  const listeners = new Map<string, Set<() => void>>()
  const changed = new Set<string>()

  const insert = database.prepare(
    `INSERT INTO sync_operations (bucket, op, object_type, object_id, data, checksum)
     VALUES (?, ?, ?, ?, ?, ?)`,
  )
  const state = database.prepare<[string], BucketState>(
    `SELECT ifnull(max(op_id), 0) AS lastOperation, count(*) AS count,
            ifnull(sum(checksum), 0) & 0xffffffff AS checksum
     FROM sync_operations WHERE bucket = ?`,
  )
  const range = database.prepare<[string, number, number, number], StoredOperation>(
    `SELECT op_id, op, object_type, object_id, data, checksum FROM sync_operations
     WHERE bucket = ? AND op_id > ? AND op_id <= ? ORDER BY op_id LIMIT ?`,
  )

  /** Tells the waiting streams. Transactions end before the next microtask, so none reads too soon. */
  function announce(bucket: string): void {
    if (changed.size === 0) {
      queueMicrotask(() => {
        const buckets = [...changed]
        changed.clear()
        for (const name of buckets) for (const listener of listeners.get(name) ?? []) listener()
      })
    }
    changed.add(bucket)
  }

  return {
    announce,

    /** `row` is absent for a row that went away. */
    append(bucket: string, table: string, id: string, row?: object): void {
      const data = row ? JSON.stringify(row) : null
      const checksum = crc32(JSON.stringify([table, id, data]))
      insert.run(bucket, row ? 'PUT' : 'REMOVE', table, id, data, checksum)
      announce(bucket)
    },

    state: (bucket: string): BucketState => state.get(bucket)!,

    read(bucket: string, after: number, until: number, limit: number): Operation[] {
      return range.all(bucket, after, until, limit).map((operation) => ({
        ...operation,
        op_id: String(operation.op_id),
        subkey: '',
      }))
    },

    drop(bucket: string): void {
      database.prepare('DELETE FROM sync_operations WHERE bucket = ?').run(bucket)
      announce(bucket)
    },

    subscribe(bucket: string, listener: () => void): () => void {
      const own = listeners.get(bucket) ?? new Set()
      listeners.set(bucket, own.add(listener))
      return () => {
        own.delete(listener)
        if (own.size === 0 && listeners.get(bucket) === own) listeners.delete(bucket)
      }
    },
  }
}
