/*
 * Splits a combined setting into one account_settings row for each of its fields. A read goes
 * through importFields and runShared into runImport, which stops early when the rows exist,
 * finishes an earlier import if one is unsettled, and otherwise brings the replica up to date and
 * issues a single resourceImports command. The values come from the combined row or, without one,
 * from the legacy copy on the device. Once the rows exist, a background task removes that copy.
 * The lease is checked again after waiting, so that work for an ended session stops.
 */
import type { LockContext } from '@powersync/common'
import { hasPendingUserData, refreshAccountData } from '@/lib/account-sync/accountSync'
import type { SettingDefinition } from '@/lib/device/localSetting'
import { contractError, ContractError } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { getSessionQueryClient, queryOwner } from '@/lib/query/accountSession'
import { powerSyncDatabase } from '@/lib/replica/userData'
import type { StateLease } from '@/lib/state/stateRuntime'
import { debugFail } from '@/lib/telemetry/debugLog'
import { readAccountCheckpoint } from './accountCheckpointRead'
import { findLegacyCopy, removeLegacyCopy, type LegacyCopy, type LegacyKey } from './legacyCopy'
import { ready } from './replicaCoverage'
import { isUnsettled, resourceImports, resourceWrite, resourceWrites } from './resourceCommands'
import { findSettingRow, type SettingRow } from './settingRows'

/** A setting whose value is a record of several independent ones. */
export type CombinedSetting = {
  key: string
  decode(value: unknown): Record<string, unknown> | null
  legacyKey?: LegacyKey
}

/**
 * One combined setting and the settings its parts become. Each name picks a property of the
 * decoded record, and the definition beside it gives the row key and the decoder for that
 * property.
 */
type Import = {
  source: CombinedSetting
  fields: readonly (readonly [name: string, definition: SettingDefinition<unknown>])[]
  /** Throws once the session that asked is over. */
  guard: () => void
}
type FieldRow = SettingRow & { key: string }

/** Gives each field its row before it is read. Reads at the same time share one import. */
export function importFields(task: Import): (lease: StateLease) => Promise<void> {
  return (lease) =>
    runShared('state-resource-import', task.source, lease, (context) => runImport(task, context))
}

async function runImport(task: Import, context: StateLease): Promise<void> {
  const { source, fields, guard } = task
  const { assertCurrent } = context
  guard()
  const legacy = await findLegacyCopy(source.legacyKey)
  assertCurrent()
  // Only counts rows, and deleted ones count too, so a field that was reset isn't seeded again.
  // With three fields and two rows the import goes on. Finding all of them also starts the cleanup
  // of the legacy copy.
  const isComplete = async () => {
    const rows = await readFieldRows(powerSyncDatabase, fields)
    assertCurrent()
    if (rows.length < fields.length) return false
    if (legacy) removeLegacyLater(task, legacy, context)
    return true
  }
  if (await isComplete()) return

  const writes = await resourceWrites
    .pending({ subject: source.key })
    .get({ freshness: 'source-current' })
  assertCurrent()
  // An unsettled write of the combined setting may still change the row that the fields would be
  // taken from, so the caller is told to wait.
  if (writes.some(isUnsettled)) throw waiting('source-pending', SOURCE_PENDING)
  const imports = await resourceImports
    .pending({ subject: source.key })
    .get({ freshness: 'source-current' })
  assertCurrent()
  // An import left unsettled is finished rather than doubled. It may have written nothing because
  // its source had changed, so the rows are counted again before a new import is made.
  const earlier = imports.findLast(isUnsettled)
  if (earlier) {
    await earlier.operation.commit()
    assertCurrent()
    if (await isComplete()) return
  }

  // A combined row wins over the legacy copy in decodeCombined, so the account's data is fetched
  // before the copy may be used.
  if (legacy) {
    await refreshAccountData()
    assertCurrent()
  }
  await ready(context)
  const row = await findSettingRow(powerSyncDatabase, source.key)
  assertCurrent()
  // After ready, a missing row means that the account has none. Without a legacy copy either,
  // there is nothing to split, and the fields stay without rows.
  if (!row && !legacy) return
  const combined = readable(() => decodeCombined(source, row, legacy))
  // A null combined value gives each field a null payload. Otherwise each property passes through
  // its own decoder before it is encoded, so one unreadable field stops the whole import.
  const items = fields.map(([name, { key, decode }]) =>
    resourceWrite(key, combined && readable(() => encodeField(decode(combined[name])))),
  )
  await resourceImports({ sourceKey: source.key, source: row, items })
  assertCurrent()
  // The command writes nothing when the source row differs from the one read above, and it doesn't
  // fail then. Counting the rows is how that case shows.
  if (!(await isComplete())) throw waiting('source-changed', SOURCE_CHANGED)
}

/** The older copy on the device goes once the server holds the fields too. Nobody waits for that. */
function removeLegacyLater(task: Import, legacy: LegacyCopy, context: StateLease): void {
  const { source, fields } = task
  runShared('state-resource-import-cleanup', source, context, async (cleanup) => {
    // With uploads outstanding, the server may not hold the fields yet. The copy stays, and a
    // later read that finds the rows complete tries again.
    const isPending = await hasPendingUserData()
    cleanup.assertCurrent()
    if (isPending) return
    await readAccountCheckpoint(cleanup, async (transaction) => {
      const rows = await readFieldRows(transaction, fields)
      if (rows.length < fields.length) return null
      // Counting isn't enough before the copy goes: a live row must also decode as its field, or
      // this throws.
      readable(() => rows.forEach((row) => checkField(row, fields)))
      return { value: true, version: JSON.stringify(rows) }
    })
    await removeLegacyCopy(legacy, cleanup.assertCurrent)
  }).catch((error: unknown) => {
    debugFail('state', 'resource import cleanup deferred', { reason: errorText(error) })
  })
}

/** Runs once for all who ask at the same time, under the lease of the first. */
async function runShared(
  name: string,
  source: CombinedSetting,
  lease: StateLease,
  work: (context: StateLease) => Promise<void>,
): Promise<void> {
  // A call with the same key joins the run in progress, while staleTime 0 makes a later call run
  // the work again. The owner is part of the key, so accounts don't share runs.
  await getSessionQueryClient().fetchQuery({
    queryKey: [name, ...queryOwner(), source.key],
    queryFn: async ({ signal }) => {
      // The work gets a lease that ends with the caller's lease or with the cancellation of this
      // query, whichever comes first.
      const assertCurrent = () => {
        lease.assertCurrent()
        if (signal.aborted) throw importCancelled()
      }
      await work({ ...lease, assertCurrent })
      assertCurrent()
      // A query function may not resolve to undefined, so a finished run is recorded as true.
      return true
    },
    retry: false,
    networkMode: 'always',
    staleTime: 0,
    meta: { tables: ['account_settings', 'local_state_commands'], languageIndependent: true },
  })
}

function readFieldRows(
  store: Pick<LockContext, 'getAll'>,
  fields: Import['fields'],
): Promise<FieldRow[]> {
  // Each key gets its own placeholder, so two keys give "IN (?, ?)". The order by key keeps the
  // JSON version that the cleanup builds from these rows the same for the same rows.
  const keys = fields.map(([, { key }]) => key)
  return store.getAll<FieldRow>(
    `SELECT key, value, deleted FROM account_settings
     WHERE key IN (${keys.map(() => '?').join(', ')}) ORDER BY key`,
    keys,
  )
}

/** Null when the combined setting was reset: then each field has its default too. */
function decodeCombined(
  source: CombinedSetting,
  row: SettingRow | null,
  legacy: LegacyCopy | null,
) {
  if (row && row.deleted !== 0 && row.deleted !== 1) {
    throw new Error('Invalid source deletion marker.')
  }
  // A deleted row gives null even when a legacy copy exists, so the old copy can't undo a reset.
  // The assertion on legacy holds because runImport returns earlier when both are missing.
  const text = row ? (row.deleted ? null : row.value) : legacy!.item
  return text === null ? null : source.decode(JSON.parse(text))
}

function encodeField(value: unknown): string {
  // JSON.stringify returns undefined for a value such as undefined itself, which the cast makes
  // visible to the type checker. Null is fine and becomes the text "null".
  const payload = JSON.stringify(value) as string | undefined
  if (payload === undefined) throw new Error('Invalid resource field.')
  return payload
}

function checkField({ key, value, deleted }: FieldRow, fields: Import['fields']): void {
  if (deleted !== 0 && deleted !== 1) throw new Error('Invalid resource deletion marker.')
  const definition = fields.find(([, field]) => field.key === key)?.[1]
  if (deleted === 0) definition?.decode(JSON.parse(value))
}

/**
 * Turns a failure to decode into a contract error that asks for reconciling, unlike the errors of
 * waiting, which pass once something else has settled.
 */
function readable<T>(decode: () => T): T {
  try {
    return decode()
  } catch (error) {
    throw contractError(error, {
      code: 'invalid-resource-import-source',
      category: 'storage',
      recovery: 'reconcile',
    })
  }
}

const SOURCE_PENDING = 'The original source operation must settle before importing its fields.'
const SOURCE_CHANGED = 'The import source changed before its fields committed; read it again.'

const waiting = (what: 'source-pending' | 'source-changed', message: string) =>
  new ContractError({
    code: `resource-import-${what}`,
    category: 'dependency',
    recovery: 'wait',
    message,
  })

const importCancelled = () =>
  new ContractError({
    code: 'resource-import-cancelled',
    category: 'cancelled',
    recovery: 'retry',
    message: 'The resource import inspection was cancelled.',
  })
