import type { Database } from '../database.ts'
import type { OperationLog } from './operationLog.ts'
import { columnsOf, type TableName } from './tables.ts'

export type Row = { id: string; [column: string]: string | number | null }

export type ReplicaRows = ReturnType<typeof createReplicaRows>

export const accountBucket = (accountId: string) => `account["${accountId}"]`

/** The accounts' rows as this server holds them. Every change goes out to the account's devices. */
export function createReplicaRows(database: Database, log: OperationLog) {
  const rowSql = (table: TableName) => `SELECT id, ${columnsOf(table).join(', ')} FROM ${table}`

  const list = (accountId: string, table: TableName, where: Partial<Row> = {}): Row[] => {
    const conditions = Object.keys(where).map((column) => ` AND ${column} IS @${column}`)
    return database
      .prepare<[object], Row>(`${rowSql(table)} WHERE account_id = @account${conditions.join('')}`)
      .all({ ...where, account: accountId })
  }

  return {
    list,
    get: (accountId: string, table: TableName, id: string): Row | undefined =>
      list(accountId, table, { id })[0],

    /** Stores the whole row. A column that is left out becomes empty. */
    put(accountId: string, table: TableName, row: Row): void {
      const columns = columnsOf(table)
      const values = Object.fromEntries(columns.map((column) => [column, row[column] ?? null]))
      database
        .prepare(
          `INSERT OR REPLACE INTO ${table} (account_id, id, ${columns.join(', ')})
           VALUES (@account_id, @id, ${columns.map((column) => `@${column}`).join(', ')})`,
        )
        .run({ ...values, account_id: accountId, id: row.id })
      log.append(accountBucket(accountId), table, row.id, values)
    },

    remove(accountId: string, table: TableName, id: string): void {
      const { changes } = database
        .prepare(`DELETE FROM ${table} WHERE account_id = ? AND id = ?`)
        .run(accountId, id)
      if (changes > 0) log.append(accountBucket(accountId), table, id)
    },
  }
}
