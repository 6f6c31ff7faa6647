import type { LockContext } from '@powersync/common'
import { stableUuid } from '@/lib/ids/stableUuid'

/** One setting in the replica. A deleted row stays, and reads as the default. */
export type SettingRow = { value: string; deleted: number }

export type ResourceWrite = {
  key: string
  /** JSON text, or null to go back to the default. */
  payload: string | null
  /** A seed: it applies only where the setting has no row yet. */
  onlyAbsent: boolean
  recordedAt: string
}

/** The same on every device, so that all of them write one row. */
export const settingRowId = (accountId: string, key: string): string =>
  stableUuid(['account-setting', accountId, key].join('\0'))

export const findSettingRow = (
  store: Pick<LockContext, 'getOptional'>,
  key: string,
): Promise<SettingRow | null> =>
  store.getOptional<SettingRow>('SELECT value, deleted FROM account_settings WHERE key = ?', [key])

export async function putSetting(
  store: Pick<LockContext, 'getOptional' | 'execute'>,
  accountId: string,
  { key, payload, onlyAbsent, recordedAt }: ResourceWrite,
): Promise<void> {
  const row = await findSettingRow(store, key)
  if (row && onlyAbsent) return
  const content = [payload ?? 'null', payload === null ? 1 : 0, onlyAbsent ? 1 : 0, recordedAt, key]
  await store.execute(
    row
      ? `UPDATE account_settings SET value = ?, deleted = ?, import_only = ?, updated_at = ?
         WHERE key = ?`
      : `INSERT INTO account_settings (value, deleted, import_only, updated_at, key, id)
         VALUES (?, ?, ?, ?, ?, ?)`,
    row ? content : [...content, settingRowId(accountId, key)],
  )
}
