import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import { crypto } from '@/platform/crypto'
import { keyValue } from '@/platform/key-value'
import {
  invalidReceipt,
  isInputHash,
  reusedIdentity,
  transitionReceipt,
  valueReceipt,
  type DeviceReceipt,
  type ReceiptRow,
  type TransitionIdentity,
} from './deviceReceipts'
import { installationStorage, type DeviceStatements, type DeviceStorage } from './deviceStorage'

/** `payload` is the JSON text of the value, or null to go back to the default. */
export type DeviceValueOperation = { id: string; resource: string; payload: string | null }
export type TransitionOperation = TransitionIdentity & { input: string }
export type DeviceTransition = (payload: string | null) => { payload: string; result: string }
export type CommittedDeviceValue<Result = undefined> = {
  receipt: DeviceReceipt<Result>
  /** What is stored now: a later operation may have changed what this one wrote. */
  payload: string | null
}

/** The stored payload. What an older version kept under a key is moved into the database first. */
export async function readDeviceValue(
  resource: string,
  legacyKey: string | null,
  validate: (payload: string) => void,
  storage: DeviceStorage = installationStorage,
): Promise<string | null> {
  const database = await storage.database()
  storage.assertCurrent()
  const stored = await database.readValue(resource)
  storage.assertCurrent()
  // A row without a payload was reset, and must not bring the old value back.
  if (stored) return stored.payload
  if (legacyKey === null) return null

  const item = await keyValue.getItem(legacyKey)
  storage.assertCurrent()
  if (item === null) return null
  const converted = storage.legacy ? storage.legacy(item) : item
  validate(converted)
  const payload = await database.writeTransaction(async (transaction) => {
    const written = await readValue(transaction, resource)
    if (written) return written.payload
    await writeValue(transaction, { resource, payload: converted, at: now(), exists: false })
    return converted
  })
  await removeLegacyItem(legacyKey, item, storage)
  return payload
}

/** Writes a value once for each operation id. Repeating an operation gives its first receipt. */
export async function commitDeviceValue(
  operation: DeviceValueOperation,
  storage: DeviceStorage = installationStorage,
): Promise<CommittedDeviceValue> {
  const { id, resource, payload } = operation
  return commit(storage, {
    id,
    resource,
    hashed: [resource, payload],
    receipt(row, hash) {
      if (row.resource_id !== resource || row.input_hash !== hash) {
        throw reusedIdentity(
          'The device operation identity already belongs to another immutable input.',
        )
      }
      return valueReceipt(row)
    },
    apply: () => ({ payload, operation: null, version: 1, result: null, decoded: undefined }),
  })
}

/** Like `commitDeviceValue`, for a new value that is worked out from the stored one. */
export async function commitDeviceTransition<Result>(
  operation: TransitionOperation,
  transition: DeviceTransition,
  decodeResult: (text: string) => Result,
  storage: DeviceStorage = installationStorage,
): Promise<CommittedDeviceValue<Result>> {
  const { id, resource, operation: key, version, input } = operation
  return commit(storage, {
    id,
    resource,
    hashed: [resource, key, version, input],
    receipt(row, hash) {
      if (row.resource_id !== resource || row.operation !== key || row.input_hash !== hash) {
        throw reusedIdentity('The device action identity belongs to another immutable input.')
      }
      return transitionReceipt(row, operation, decodeResult)
    },
    apply(stored) {
      const next = transition(stored)
      return { ...next, operation: key, version, decoded: decodeResult(next.result) }
    },
  })
}

/** The receipt that an operation left in an earlier run of the application, if it got that far. */
export async function recoverDeviceTransition<Result>(
  operation: TransitionIdentity,
  decodeResult: (text: string) => Result,
  storage: DeviceStorage = installationStorage,
): Promise<DeviceReceipt<Result> | null> {
  const database = await storage.database()
  storage.assertCurrent()
  return database.readTransaction(async (transaction) => {
    const row = await readReceipt(transaction, operation.id)
    if (row?.operation !== operation.operation || row.resource_id !== operation.resource)
      return null
    if (!(await readValue(transaction, operation.resource))) throw invalidReceipt()
    return transitionReceipt(row, operation, decodeResult)
  })
}

const RECEIPT_RETENTION_MS = 86_400_000

/** Deletes a value's receipts of more than a day ago, where nobody comes back for older ones. */
export async function deleteOldReceipts(
  resource: string,
  storage: DeviceStorage = installationStorage,
): Promise<void> {
  const before = new Date(Date.now() - RECEIPT_RETENTION_MS).toISOString()
  const database = await storage.database()
  await database.writeTransaction((transaction) =>
    transaction.execute(
      'DELETE FROM local_device_receipts WHERE resource_id = ? AND committed_at < ?',
      [resource, before],
    ),
  )
}

type Write<Result> = {
  id: string
  resource: string
  /** What makes this operation's input: another input may not come under the same id. */
  hashed: unknown[]
  receipt(row: ReceiptRow, hash: string): DeviceReceipt<Result>
  apply(stored: string | null): Applied<Result>
}
type Applied<Result> = {
  payload: string | null
  operation: string | null
  version: number
  result: string | null
  decoded: Result
}

async function commit<Result>(
  storage: DeviceStorage,
  write: Write<Result>,
): Promise<CommittedDeviceValue<Result>> {
  const database = await storage.database()
  storage.assertCurrent()
  const hash = await crypto.sha256(JSON.stringify(write.hashed))
  storage.assertCurrent()
  if (!isInputHash(hash)) throw invalidReceipt()

  const findCommitted = async (transaction: DeviceStatements) => {
    const row = await readReceipt(transaction, write.id)
    const value = await readValue(transaction, write.resource)
    if (!row) return { value, committed: null }
    const receipt = write.receipt(row, hash)
    if (!value) throw invalidReceipt()
    return { value, committed: { receipt, payload: value.payload } }
  }

  try {
    return await database.writeTransaction(async (transaction) => {
      const { value, committed } = await findCommitted(transaction)
      if (committed) return committed
      const applied = write.apply(value?.payload ?? null)
      const committedAt = now()
      await writeValue(transaction, {
        resource: write.resource,
        payload: applied.payload,
        at: committedAt,
        exists: value !== null,
      })
      await insertReceipt(transaction, {
        id: write.id,
        resource_id: write.resource,
        input_hash: hash,
        version: applied.version,
        committed_at: committedAt,
        operation: applied.operation,
        result: applied.result,
      })
      const receipt = Object.freeze({
        operationId: write.id,
        result: applied.decoded,
        committedAt,
      })
      return { receipt, payload: applied.payload }
    })
  } catch (error) {
    // The failure may have come after the commit: the receipt tells.
    const found = await database.readTransaction(findCommitted).catch(() => null)
    if (found?.committed) return found.committed
    throw error
  }
}

const now = (): string => new Date().toISOString()

const readValue = (database: DeviceStatements, resource: string) =>
  database.getOptional<{ payload: string | null }>(
    'SELECT payload FROM local_device_values WHERE id = ?',
    [resource],
  )

const readReceipt = (database: DeviceStatements, operationId: string) =>
  database.getOptional<ReceiptRow>(
    `SELECT id, resource_id, input_hash, version, committed_at, operation, result
     FROM local_device_receipts WHERE id = ?`,
    [operationId],
  )

function writeValue(
  database: DeviceStatements,
  value: { resource: string; payload: string | null; at: string; exists: boolean },
) {
  return database.execute(
    value.exists
      ? 'UPDATE local_device_values SET payload = ?, updated_at = ? WHERE id = ?'
      : 'INSERT INTO local_device_values (payload, updated_at, id) VALUES (?, ?, ?)',
    [value.payload, value.at, value.resource],
  )
}

function insertReceipt(database: DeviceStatements, row: ReceiptRow) {
  const columns = Object.keys(row)
  return database.execute(
    `INSERT INTO local_device_receipts (${columns.join(', ')})
     VALUES (${columns.map(() => '?').join(', ')})`,
    Object.values(row),
  )
}

/** Best effort: a leftover item is never read again. */
async function removeLegacyItem(
  key: string,
  migrated: string,
  storage: DeviceStorage,
): Promise<void> {
  try {
    storage.assertCurrent()
    const item = await keyValue.getItem(key)
    storage.assertCurrent()
    if (item === migrated) await keyValue.removeItem(key)
  } catch (error) {
    debugFail('state', 'legacy device value cleanup failed', { reason: errorText(error) })
  }
}
