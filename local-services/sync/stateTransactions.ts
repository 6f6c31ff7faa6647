/*
 * Turns what a device uploads into changes to its account's rows, and keeps the answer under the
 * key that came with it. `commit` first asks the receipts about the key, then reads the operations
 * and applies them in order inside one database transaction. A `Refused` thrown on the way rolls
 * that transaction back and becomes an answer with `ok: false`, while other errors go on to the
 * caller. When a device sends a row that the account already holds under another id, `joined_rows`
 * notes which id it joined, and later operations are led to the held row.
 */
import type { Database } from '../database.ts'
import { isRecord } from '../http/call.ts'
import { HttpError, problem } from '../http/errors.ts'
import { differentRequest, invalidKey, type Receipts } from '../receipts.ts'
import type { ReplicaRows, Row } from './replicaRows.ts'
import { columnsOf, isReplicaTable, MARKER_TABLE, replicaTables, type TableName } from './tables.ts'

const PROTOCOL_VERSION = 1
/**
 * After `state.1.` come two parts, of at most 64 and 48 characters, and the second may also hold
 * dots and colons. `state.1.device-7.12-15` fits, `state.1.device-7` lacks its second part and
 * doesn't.
 */
const TRANSACTION_KEY = /^state\.1\.[\w-]{1,64}\.[\w.:-]{1,48}$/

export type Rejection = { code: string; table?: string; id?: string; detail?: string }

type Receipt = { protocolVersion: number; key: string; requestDigest: string }

/**
 * `receipt` is there when the answer was saved under its key. A refusal without one leaves the key
 * open, so the same transaction can be sent again and is judged afresh.
 */
export type TransactionAnswer = { ok: boolean; rejections: Rejection[]; receipt?: Receipt }

type Operation = {
  op: 'PUT' | 'PATCH' | 'DELETE'
  table: TableName | typeof MARKER_TABLE
  id: string
  values: Record<string, string | number | null>
}

/** Undoes the whole transaction: the devices drop what they sent. */
class Refused extends Error {
  readonly rejection: Rejection
  /** The server holds something newer. That settles the transaction, so it gets a receipt. */
  readonly settled: boolean

  constructor(rejection: Rejection, settled = false) {
    super(rejection.code)
    this.rejection = rejection
    this.settled = settled
  }
}

export type StateTransactions = ReturnType<typeof createStateTransactions>

/** Applies what devices upload: each transaction whole or not at all, and once for its key. */
export function createStateTransactions(
  database: Database,
  rows: ReplicaRows,
  receipts: Receipts,
  /** What else changes with an account setting, by its key. */
  followUps: Record<string, (accountId: string) => void> = {},
) {
  const findJoined = database.prepare<[string, string, string], { joined_id: string }>(
    'SELECT joined_id FROM joined_rows WHERE account_id = ? AND table_name = ? AND id = ?',
  )
  const saveJoined = database.prepare(
    `INSERT OR REPLACE INTO joined_rows (account_id, table_name, id, joined_id)
     VALUES (?, ?, ?, ?)`,
  )

  // The look-up comes before the request is even read, so a repeated upload gets its first answer
  // back and changes no row. A key that comes back with another request is an error, not a
  // refusal.
  function commit(accountId: string, sentKey: unknown, request: unknown): TransactionAnswer {
    const key = readKey(sentKey)
    const known = receipts.lookUp<TransactionAnswer>(accountId, key, request)
    if (known.status === 'found') return known.answer
    if (known.status === 'different-request') throw differentRequest()
    const { requestDigest } = known
    const receipt: Receipt = { protocolVersion: PROTOCOL_VERSION, key, requestDigest }
    // A success is saved inside the transaction, so a failure to save undoes the rows too. A
    // settled refusal is saved after the rollback, where it is out of the rollback's reach.
    const settle = (answer: TransactionAnswer) => {
      receipts.save(accountId, key, requestDigest, answer)
      return answer
    }
    try {
      return database.transaction(() => {
        for (const operation of readOperations(request)) {
          apply(accountId, operation)
          // Runs once `apply` has returned, also when that kept the held value, and still inside
          // the transaction: a follow-up that throws undoes the rows.
          if (operation.table === 'account_settings')
            followUps[String(operation.values.key)]?.(accountId)
        }
        return settle({ ok: true, rejections: [], receipt })
      })()
    } catch (error) {
      if (!(error instanceof Refused)) throw error
      const refused = { ok: false, rejections: [error.rejection] }
      return error.settled ? settle({ ...refused, receipt }) : refused
    }
  }

  function apply(accountId: string, operation: Operation): void {
    const { op, table, values } = operation
    if (table === MARKER_TABLE) return // its receipt is all there is to it
    const definition = replicaTables[table]
    if (definition.writer === 'server') {
      throw new Refused({ code: 'FACT_NOT_ALLOWED', table, id: operation.id })
    }
    if (typeof values.user_id === 'string' && values.user_id !== accountId) {
      throw new Refused({ code: 'WRONG_SUBJECT', table, id: operation.id })
    }
    // If id `c` has joined the row `a`, a change or deletion sent for `c` is applied to `a` from
    // here on.
    const id = findJoined.get(accountId, table, operation.id)?.joined_id ?? operation.id

    if (op === 'DELETE') {
      if (definition.retained) {
        throw new Refused({ code: 'FACT_NOT_ALLOWED', table, id, detail: 'These rows are kept.' })
      }
      // The members are found by the wordbook's held id and removed along with it, so none stays
      // behind pointing at a wordbook that is gone.
      if (table === 'personal_wordbooks') {
        for (const { id: member } of rows.list(accountId, 'personal_wordbook_members', {
          wordbook_id: id,
        })) {
          rows.remove(accountId, 'personal_wordbook_members', member)
        }
      }
      rows.remove(accountId, table, id)
      return
    }

    // Spread after the sent values further down, so the row belongs to the signed-in account even
    // when the device left `user_id` out.
    const owned: Record<string, string> = columnsOf(table).includes('user_id')
      ? { user_id: accountId }
      : {}
    const same = rows.get(accountId, table, id)
    const whole = op === 'PUT' || patchesWholeRow(table, values)
    // A row is first sought by its id, then by its natural key. The second search needs a whole
    // row, as a partial change may lack the key's columns.
    const held = same ?? (whole ? findTwin(accountId, table, values) : undefined)
    if (!held) {
      // A row that another device has deleted stays deleted, whatever is changed in it here.
      if (whole) rows.put(accountId, table, stamped(table, { ...values, ...owned, id }))
      return
    }
    // Noted before the rules below can drop the sent values, because later operations on this id
    // must reach the held row even then. A revision conflict rolls this note back with the rest.
    if (!same) saveJoined.run(accountId, table, id, held.id)

    if (definition.revisionConflict) {
      // The daily target is sent by itself, past the device's replica and without a revision. The
      // replica's next change may not know of it yet: that must neither be refused, nor undo it.
      const fromReplica = values.revision != null
      const next = values.revision ?? Number(held.revision)
      // With revision 5 held, 6 is accepted, while 5 and 4 are refused. A change without a
      // revision skips this check and leaves the number at 5.
      if (fromReplica && Number(next) <= Number(held.revision)) {
        const detail = `Revision ${held.revision} is held, ${next} came.`
        throw new Refused({ code: definition.revisionConflict, table, id: held.id, detail }, true)
      }
      const merged: Row = { ...held, ...values, ...owned, revision: next, id: held.id }
      // If 20 is held and the replica sends 10 with a newer revision, the row takes the revision
      // and the other values but stays at 20.
      if (fromReplica && 'daily_new_target' in held)
        merged.daily_new_target = held.daily_new_target!
      rows.put(accountId, table, stamped(table, merged, values))
      return
    }
    // A value that an import brings along only fills a gap.
    if (op === 'PUT' && values.import_only === 1) return
    // No row under the sent id means that `held` was found by its natural key, so this is a second
    // row for the same thing. A change to the first row itself goes on.
    if (!same && definition.onSecond === 'keep-first') return
    if (definition.onSecond === 'keep-newest' && isOlder(values, held)) return
    // A PUT replaces the row, so held columns that it leaves out aren't carried over. A PATCH is
    // laid over the held ones.
    const base = op === 'PUT' ? {} : held
    rows.put(
      accountId,
      table,
      stamped(table, { ...base, ...values, ...owned, id: held.id }, values),
    )
  }

  // Gives nothing for a table without a natural key, or when one of the key's columns is absent or
  // null: half a key could match an unrelated row.
  function findTwin(accountId: string, table: TableName, values: Operation['values']) {
    const { naturalKey } = replicaTables[table]
    if (!naturalKey?.every((column) => values[column] != null)) return undefined
    const where = Object.fromEntries(naturalKey.map((column) => [column, values[column]!]))
    return rows.list(accountId, table, where)[0]
  }

  return {
    commit,

    /** Answers in order, and stops before a transaction that can't be judged under its key. */
    commitAll(accountId: string, transactions: unknown): TransactionAnswer[] {
      if (!Array.isArray(transactions) || transactions.length === 0) {
        throw problem(400, 'INVALID_BATCH', 'A batch needs at least one transaction.')
      }
      const results: TransactionAnswer[] = []
      for (const transaction of transactions as unknown[]) {
        try {
          if (!isRecord(transaction)) throw problem(400, 'INVALID_BATCH', 'Not a transaction.')
          results.push(commit(accountId, transaction.key, transaction.request))
        } catch (error) {
          // If the second of three transactions fails with an `HttpError`, the first one's answer
          // is returned and the third isn't tried. With no answer yet, the error itself goes out.
          // A refusal is an ordinary answer and doesn't stop the batch.
          if (results.length === 0 || !(error instanceof HttpError)) throw error
          break
        }
      }
      return results
    },

    // Looks without applying anything. A key that was used for another request is reported as a
    // status here, where `commit` throws.
    receipt(accountId: string, key: unknown, request: unknown) {
      const known = receipts.lookUp<TransactionAnswer>(accountId, readKey(key), request)
      const { status } = known
      return status === 'found' ? { status, ...known.answer } : { status }
    },
  }
}

/** A setting whose first write was refused stays on the device, so its next write comes as a PATCH. */
const patchesWholeRow = (table: TableName, values: Operation['values']) =>
  table === 'account_settings' && typeof values.key === 'string'

function readKey(key: unknown): string {
  if (typeof key !== 'string' || !TRANSACTION_KEY.test(key)) throw invalidKey()
  return key
}

function readOperations(request: unknown): Operation[] {
  // A malformed envelope throws past `commit`, whereas a malformed entry in the batch is a
  // `Refused` and comes back as an answer.
  if (!isRecord(request) || request.protocolVersion !== PROTOCOL_VERSION) {
    throw problem(400, 'UNKNOWN_PROTOCOL', 'This protocol version is not spoken here.')
  }
  const { batch } = request
  if (!Array.isArray(batch) || batch.length === 0) {
    throw problem(400, 'INVALID_TRANSACTION', 'A transaction needs at least one operation.')
  }
  return (batch as unknown[]).map(readOperation)
}

function readOperation(entry: unknown): Operation {
  if (!isRecord(entry)) throw new Refused({ code: 'INVALID_OPERATION' })
  const { op, table, id, opData = {} } = entry
  if (typeof table !== 'string' || typeof id !== 'string' || id === '') {
    throw new Refused({ code: 'INVALID_OPERATION' })
  }
  if (op !== 'PUT' && op !== 'PATCH' && op !== 'DELETE') {
    throw new Refused({ code: 'INVALID_OPERATION', table, id })
  }
  if (table !== MARKER_TABLE && !isReplicaTable(table)) {
    throw new Refused({ code: 'FACT_NOT_ALLOWED', table, id })
  }
  if (opData !== null && !isRecord(opData)) {
    throw new Refused({ code: 'INVALID_OPERATION', table, id })
  }
  const values: Operation['values'] = {}
  const known = table === MARKER_TABLE ? ['protocol_version'] : columnsOf(table)
  for (const [column, value] of Object.entries(opData ?? {})) {
    if (column === 'id') continue
    // Fractions, booleans, nested objects and integers beyond 2^53 - 1 are refused, and one such
    // value refuses the whole transaction.
    const storable = value === null || typeof value === 'string' || Number.isSafeInteger(value)
    if (!known.includes(column) || !storable) {
      throw new Refused({ code: 'INVALID_FACT', table, id, detail: `Column ${column}` })
    }
    values[column] = value as string | number | null
  }
  return { op, table, id, values }
}

/** Rows that are sent without their time get it here. */
function stamped(table: TableName, row: Row, sent: Operation['values'] = row): Row {
  const now = new Date().toISOString()
  // Judged by what was sent, not by the finished row: a merged row still carries the held time,
  // which would otherwise pass for the time of this change.
  const times = columnsOf(table).includes('updated_at') && sent.updated_at == null
  return times ? { ...row, updated_at: now } : row
}

/**
 * Equal times don't count as older, so the later arrival wins a tie. A missing time parses to
 * `NaN`, which compares as false, so that change is applied too.
 */
const isOlder = (values: Operation['values'], held: Row) =>
  Date.parse(String(values.updated_at)) < Date.parse(String(held.updated_at))
