import type { Statement } from 'better-sqlite3'
import type { Database } from '../database.ts'
import type { OperationLog } from './operationLog.ts'
import { columnsOf, type TableName } from './tables.ts'

export type Row = { id: string; [column: string]: string | number | null }

export type ReplicaRows = ReturnType<typeof createReplicaRows>

export const accountBucket = (accountId: string) => `account["${accountId}"]`

/** The accounts' rows as this server holds them. Every change goes out to the account's devices. */
export function createReplicaRows(database: Database, log: OperationLog) {
  const statements = new Map<string, Statement>()
  /** The same few statements serve all uploads, and preparing one takes longer than running it. */
  const prepared = (sql: string): Statement => {
    const known = statements.get(sql) ?? database.prepare(sql)
    statements.set(sql, known)
    return known
  }
  const rowSql = (table: TableName) => `SELECT id, ${columnsOf(table).join(', ')} FROM ${table}`

  const list = (
    accountId: string,
    table: TableName,
    where: Record<string, string | number> = {},
  ): Row[] => {
    const conditions = Object.keys(where).map((column) => ` AND ${column} = @${column}`)
    const sql = `${rowSql(table)} WHERE account_id = @account${conditions.join('')}`
    return prepared(sql).all({ ...where, account: accountId }) as Row[]
  }

  return {
    list,
    get: (accountId: string, table: TableName, id: string): Row | undefined =>
      list(accountId, table, { id })[0],

    /** Stores the whole row. A column that is left out becomes empty. */
    put(accountId: string, table: TableName, row: Row): void {
      const columns = columnsOf(table)
      const values = Object.fromEntries(columns.map((column) => [column, row[column] ?? null]))
      prepared(
        `INSERT OR REPLACE INTO ${table} (account_id, id, ${columns.join(', ')})
           VALUES (@account_id, @id, ${columns.map((column) => `@${column}`).join(', ')})`,
      ).run({ ...values, account_id: accountId, id: row.id })
      log.append(accountBucket(accountId), table, row.id, values)
    },

    remove(accountId: string, table: TableName, id: string): void {
      const { changes } = prepared(`DELETE FROM ${table} WHERE account_id = ? AND id = ?`).run(
        accountId,
        id,
      )
      if (changes > 0) log.append(accountBucket(accountId), table, id)
    },
  }
}
