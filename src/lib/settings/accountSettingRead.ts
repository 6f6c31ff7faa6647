/*
 * Works out the stored value of an account setting from several places and says which one it came
 * from. A read first lets `restore` bring in a row, then prefers an unsettled write, then the
 * replica's row, and last an older copy on the device, which it tries to import on the way. The
 * lease is checked again after the waits, because the session may have ended meanwhile and its
 * data must not reach the next one. The older copy is removed only after a checkpoint has shown
 * that the server holds the account's value.
 */
import { hasPendingUserData, refreshAccountData } from '@/lib/account-sync/accountSync'
import type { SettingDefinition } from '@/lib/device/localSetting'
import { errorText } from '@/lib/errors/errorText'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import type { PortReading } from '@/lib/state/stateResource'
import type { StateLease } from '@/lib/state/stateRuntime'
import { debugFail } from '@/lib/telemetry/debugLog'
import { readAccountCheckpoint } from './accountCheckpointRead'
import { findLegacyCopy, removeLegacyCopy, type LegacyCopy, type LegacyKey } from './legacyCopy'
import { ready } from './replicaCoverage'
import { isUnsettled, resourceWrite, resourceWrites } from './resourceCommands'
import { findSettingRow, type SettingRow } from './settingRows'

export type AccountSettingSource<T> = {
  definition: SettingDefinition<T>
  legacyKey?: LegacyKey
  /** Runs before every read, and may bring the setting its row. */
  restore?: (lease: StateLease) => Promise<void>
}

/** What this device knows of a setting: the newest local write, the replica, an older copy. */
export async function readAccountSetting<T>(
  source: AccountSettingSource<T>,
  lease: StateLease,
): Promise<PortReading> {
  const { definition, legacyKey, restore } = source
  const { key } = definition
  const findRow = async () => {
    const row = await findSettingRow(powerSyncDatabase, key)
    lease.assertCurrent()
    return row
  }

  await initializeUserData()
  lease.assertCurrent()
  let row = await findRow()
  if (restore) {
    try {
      await restore(lease)
    } catch (error) {
      // An ended lease has to surface as such, before the failure is taken for one that can be put
      // off.
      lease.assertCurrent()
      // With a row there is still a true value to show. Without one, going on could end in the
      // default and hide the failure.
      if (!row) throw error
      logFailure('resource field restoration deferred', error)
    }
    row = await findRow()
  }

  const intent = await newestIntent(key)
  lease.assertCurrent()
  // A write that only seeds gives way to an existing row: with '1.25' waiting as a seed and '2' in
  // the row, the read goes on and returns '2'.
  if (intent && !(intent.onlyAbsent && row)) {
    const { payload } = intent
    if (!row) return { source: 'intent', payload }
    return { source: 'intent', payload, storedPayload: payloadOf(row) }
  }

  const legacy = await findLegacyCopy(legacyKey)
  lease.assertCurrent()
  if (legacy) {
    try {
      await importLegacy(definition, legacy, lease)
    } catch (error) {
      lease.assertCurrent()
      logFailure('legacy_resource_import_deferred', error)
    }
    row = await findRow()
    // The import left no row, perhaps because the device is offline, so the older value is shown
    // from the copy itself.
    if (!row) return { source: 'legacy', payload: normalise(definition, legacy.item) }
  } else if (!row) {
    // A missing row proves nothing until the replica is ready. Only after that may the null
    // payload below stand for "never set".
    await ready(lease)
    row = await findRow()
  }
  return { source: 'store', payload: payloadOf(row) }
}

/**
 * A reset leaves its row behind with `deleted` set, so such a row gives null just like a missing
 * one.
 */
const payloadOf = (row: SettingRow | null): string | null =>
  row && row.deleted === 0 ? row.value : null

/** The last write of a setting that is neither applied nor refused yet. */
async function newestIntent(key: string) {
  const pending = await resourceWrites
    .pending({ subject: key })
    .get({ freshness: 'source-current' })
  return pending.findLast(isUnsettled)?.input
}

/** Gives the setting its row, and removes the older copy once the server holds the value too. */
async function importLegacy<T>(
  definition: SettingDefinition<T>,
  legacy: LegacyCopy,
  lease: StateLease,
): Promise<void> {
  const { key, decode } = definition
  // Fetches the account's data before looking for a row, so that a value from another device is
  // found and not seeded over.
  await refreshAccountData()
  lease.assertCurrent()
  await ready(lease)
  const row = await findSettingRow(powerSyncDatabase, key)
  lease.assertCurrent()
  if (!row) {
    await resourceWrites(resourceWrite(key, normalise(definition, legacy.item)))
    lease.assertCurrent()
  }
  const isPending = await hasPendingUserData()
  lease.assertCurrent()
  // While anything is unsent the copy stays where it is, and a later read finds it and tries
  // again.
  if (isPending) return
  await readAccountCheckpoint(lease, async (transaction) => {
    const now = await findSettingRow(transaction, key)
    // A live value that cannot be decoded throws here, which keeps the older copy from being
    // removed.
    if (now?.deleted === 0) decode(JSON.parse(now.value))
    // The version covers value and deletion mark, as in '["1.25",0]', so a change of either during
    // the synchronisation makes the checkpoint fail.
    return { value: now, version: JSON.stringify(now && [now.value, now.deleted]) }
  })
  await removeLegacyCopy(legacy, lease.assertCurrent)
}

/**
 * Brings equal values to one spelling: '1.50' becomes '1.5'. Text that is no JSON, or that the
 * decoder refuses, throws.
 */
const normalise = <T>({ decode }: SettingDefinition<T>, item: string): string =>
  JSON.stringify(decode(JSON.parse(item)))

function logFailure(event: string, error: unknown): void {
  debugFail('state', event, { reason: errorText(error) })
}
