import type { SqlDatabase } from '@/platform/sql/contract'

export type StoredValue = { payload: string | null }

type Batch = { resources: Set<string>; rows: Promise<({ id: string } & StoredValue)[]> }

/** For each database, the batch that still waits for its turn. */
const waiting = new WeakMap<SqlDatabase, Batch>()

/**
 * The row of a value, or null. All who ask while the database is busy share one query: a start reads
 * some thirty values, and in a browser each turn is three messages to another thread and back.
 */
export async function readStoredValue(
  database: SqlDatabase,
  resource: string,
): Promise<StoredValue | null> {
  const batch = waiting.get(database) ?? beginBatch(database)
  batch.resources.add(resource)
  return (await batch.rows).find(({ id }) => id === resource) ?? null
}

function beginBatch(database: SqlDatabase): Batch {
  const resources = new Set<string>()
  const close = () => waiting.get(database) === batch && waiting.delete(database)
  const rows: Batch['rows'] = database
    .readLock((connection) => {
      close()
      return connection.getAll<{ id: string } & StoredValue>(
        'SELECT id, payload FROM local_device_values WHERE id IN (SELECT value FROM json_each(?))',
        [JSON.stringify([...resources])],
      )
    })
    .finally(close)
  const batch = { resources, rows }
  waiting.set(database, batch)
  return batch
}
