/*
 * Fills in columns that a queued upload operation lacks, using the journalled command that wrote
 * the row. Operations are first scanned for missing declared columns, and when none is missing
 * they go back unchanged without a database read. Otherwise the journal is queried under the
 * lease, each incomplete operation is matched to exactly one command by its queue position, and
 * that command's payload is run through the field functions of its own action version. Doubtful
 * matches are not guessed: the original operations come back together with a fault.
 */
import { ContractError, type ContractFault, stateFault } from '@/lib/errors/contractFault'
import { currentAccountId } from '@/lib/http/accessTokens'
import type { StateLease } from '@/lib/state/stateRuntime'
import { utf8Length } from '@/lib/utf8Length'
import type { SqlDatabase } from '@/platform/sql/contract'
import { managedAccountActions, type UploadField } from './accountActionCatalog'
import { readUnderLease } from './leasedTransactions'
import { parsePositions, SHARES_UPLOAD_POSITION } from './uploadPositions'
import type { StateUploadOperation } from './uploadReceipts'

export type PreparedUploadFields = {
  readonly operations: readonly StateUploadOperation[]
  /** The rows are older than a column, so an earlier attempt may have reached the server without it. */
  readonly needsReconciliation: boolean
  readonly error: ContractFault | null
}

/**
 * Limit for one restored column, measured on its JSON text. A string's two quotes count, so 65,534
 * plain ASCII characters just fit and 65,535 don't.
 */
const FIELD_BYTES = 65_536

/**
 * Completes rows that were queued before one of their columns existed: the journalled command that
 * wrote the row still knows what belongs there.
 */
export async function prepareUploadFields(
  lease: StateLease,
  database: Pick<SqlDatabase, 'readTransaction'>,
  clientId: string,
  positions: readonly number[],
  operations: readonly StateUploadOperation[],
): Promise<PreparedUploadFields> {
  lease.assertCurrent()
  // Stays parallel to `operations` by index, as `positions` must be too; the restore step below
  // joins all three lists on that index.
  const missing = operations.map(missingColumns)
  if (missing.every((columns) => columns.length === 0)) {
    return { operations, needsReconciliation: false, error: null }
  }
  try {
    const owner = currentAccountId()
    // Operations and positions are paired by index, so lists of unequal length could tie a row to
    // another row's command. Thrown inside the `try`, this reaches the caller as a returned fault,
    // not as an exception.
    if (!owner || positions.length !== operations.length) throw unresolvedUpload()
    const commands = await readCommands(lease, database, { owner, clientId, positions })
    // Checked again because the lease may have changed hands during the awaited read.
    lease.assertCurrent()
    const restored = operations.map((operation, index) => {
      const columns = missing[index] ?? []
      if (columns.length === 0) return operation
      // With positions [5, 6, 7], the operation at index 1 looks for commands whose `uploadIds`
      // include 6. The fallback 0 matches nothing, since parsed positions start at 1.
      const writers = commands.filter(({ uploadIds }) => uploadIds.includes(positions[index] ?? 0))
      const [writer] = writers
      // No writer means the source of the value is unknown; two writers mean it is ambiguous.
      // Either one fails the whole batch, so no partly restored list is returned.
      if (!writer || writers.length > 1) throw unresolvedUpload()
      return restoreColumns(operation, columns, writer, owner)
    })
    return { operations: restored, needsReconciliation: true, error: null }
  } catch (error) {
    // Runs before the error is turned into a result: if the lease is no longer current, that has
    // to leave as an exception and not be reported as an unresolved upload.
    lease.assertCurrent()
    const defaults = {
      code: 'historical-upload-unresolved',
      category: 'conflict',
      recovery: 'reconcile',
    } as const
    return { operations, needsReconciliation: true, error: stateFault(error, defaults) }
  }
}

/**
 * Collects the declared columns of the table over all actions, because the command that wrote the
 * row isn't known yet. An explicit null counts as missing, just like an absent column, while 0,
 * false and an empty string count as present. A DELETE carries no columns to complete.
 */
function missingColumns({ op, table, opData }: StateUploadOperation): string[] {
  if (op === 'DELETE') return []
  const declared = managedAccountActions().flatMap(({ uploadFields }) =>
    Object.keys(uploadFields?.[table] ?? {}),
  )
  return [...new Set(declared)].filter((column) => (opData?.[column] ?? null) === null)
}

type CommandRow = { operation: string; version: number; payload: string; upload_ids: string }
type Writer = CommandRow & { uploadIds: readonly number[] }

/**
 * Reads applied, unrejected commands of this owner and client that share a position with the
 * batch. Rows whose `upload_ids` isn't valid JSON are let through on purpose: they might own one
 * of the positions, so they must stop the restore instead of vanishing from the result.
 */
async function readCommands(
  lease: StateLease,
  database: Pick<SqlDatabase, 'readTransaction'>,
  { owner, clientId, positions }: { owner: string; clientId: string; positions: readonly number[] },
): Promise<Writer[]> {
  const keys = managedAccountActions().flatMap(({ key, uploadFields }) =>
    uploadFields ? [key] : [],
  )
  // Both lists are bound as JSON text and unpacked by `json_each`, so the statement keeps four
  // parameters whatever their length. The order of the bound values must follow the order of the
  // question marks.
  const rows = await readUnderLease(lease, database, (store) =>
    store.getAll<CommandRow>(
      `SELECT operation, version, payload, upload_ids FROM local_state_commands
         WHERE owner = ? AND upload_client = ? AND applied_at IS NOT NULL AND rejected_at IS NULL
           AND upload_ids IS NOT NULL AND operation IN (SELECT value FROM json_each(?))
           AND (NOT json_valid(upload_ids) OR ${SHARES_UPLOAD_POSITION})`,
      [owner, clientId, JSON.stringify(keys), JSON.stringify(positions)],
    ),
  )
  return rows.map((row) => {
    const uploadIds = parsePositions(row.upload_ids)
    if (!uploadIds) throw unresolvedUpload()
    return { ...row, uploadIds }
  })
}

function restoreColumns(
  operation: StateUploadOperation,
  columns: readonly string[],
  command: CommandRow,
  owner: string,
): StateUploadOperation {
  // Key and version must both match, so that a payload is read only by the definition of the
  // version that wrote it. An unknown version leaves `fields` undefined and ends in the throw
  // below.
  const action = managedAccountActions().find(
    ({ key, version }) => key === command.operation && version === command.version,
  )
  const fields = action?.uploadFields?.[operation.table]
  const restored = columns.map((column) => {
    const field = fields?.[column]
    if (!field) throw unresolvedUpload()
    return [column, fieldValue(field, command.payload, { rowId: operation.id, owner })]
  })
  // Restored columns are spread last so that they replace explicit nulls. The queued operation
  // itself isn't changed.
  return { ...operation, opData: { ...operation.opData, ...Object.fromEntries(restored) } }
}

function fieldValue(field: UploadField, payload: string, row: { rowId: string; owner: string }) {
  const value = field(payload, row)
  // `JSON.stringify` gives undefined for values such as functions, hence the wider type. Returning
  // the parsed text hands on plain JSON data that shares no objects with the field function.
  const text: string | undefined = JSON.stringify(value)
  if ((value ?? null) === null || text === undefined || utf8Length(text) > FIELD_BYTES) {
    throw unresolvedUpload()
  }
  return JSON.parse(text) as unknown
}

function unresolvedUpload(): ContractError {
  return new ContractError({
    code: 'historical-upload-unresolved',
    category: 'conflict',
    recovery: 'reconcile',
    message:
      'The historical upload needs its original immutable command binding before its protocol fields can be restored.',
  })
}
