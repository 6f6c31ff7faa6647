/*
 * Defines two account commands: one writes a single setting, the other seeds the fields of a
 * combined setting together. Their decoders check the raw input and rebuild it, and their apply
 * steps write through putSetting. For uploads, both work out import_only from the command, after
 * matching the row id to a key that the command holds. The import also compares the combined row
 * with the one it was made from before it writes.
 */
import { accountCommand } from '@/lib/commands/accountCommand'
import type { PendingCommand } from '@/lib/commands/pendingCommands'
import { isStateKey } from '@/lib/state/stateNames'
import { utf8Length } from '@/lib/utf8Length'
import { asRecord, isTime } from '@/lib/valueChecks'
import {
  findSettingRow,
  putSetting,
  settingRowId,
  type ResourceWrite,
  type SettingRow,
} from './settingRows'

/** Seeds the fields of a combined setting, unless that has changed since it was read. */
export type ResourceImport = {
  sourceKey: string
  /** The combined setting's row as it was read, or null when there was none. */
  source: SettingRow | null
  items: ResourceWrite[]
}

/**
 * Limits the payload in UTF-8 bytes rather than characters, so text outside ASCII reaches it
 * sooner than its length suggests.
 */
const PAYLOAD_BYTES = 16_384
const IMPORT_ITEMS = 16

export const resourceWrites = accountCommand<ResourceWrite, void>({
  key: 'state.resource.write',
  version: 1,
  decode: decodeWrite,
  // The setting's key is the subject, which lets the field import look for unsettled writes of its
  // source by that key.
  subject: ({ key }) => key,
  orderingKey: ({ key }) => `resource:${key}`,
  // The newest write of a setting is what its screen shows. A seed is nobody's edit.
  meta: ({ key, onlyAbsent }): Record<string, unknown> =>
    onlyAbsent ? {} : { stateResourceKey: key },
  apply: ({ store, owner }, write) => putSetting(store, owner, write),
  uploadFields: {
    account_settings: {
      import_only(write, { rowId, owner }) {
        // The row id is derived again from the owner and key. A mismatch throws rather than
        // marking a row that this command didn't write.
        if (rowId !== settingRowId(owner, write.key)) {
          throw new Error('Historical resource row does not match its original operation.')
        }
        return write.onlyAbsent ? 1 : 0
      },
    },
  },
})

export const resourceImports = accountCommand<ResourceImport, void>({
  key: 'state.resource.import',
  version: 1,
  decode: decodeImport,
  // The subject is the combined setting, not its fields, so a later import of the same source can
  // find this one.
  subject: ({ sourceKey }) => sourceKey,
  orderingKey: ({ sourceKey }) => `resource-import:${sourceKey}`,
  async apply({ store, owner }, { sourceKey, source, items }) {
    const now = await findSettingRow(store, sourceKey)
    // Writes nothing if the source changed after it was read, so values from an old source don't
    // become field rows. A source that was null and is still missing gives undefined on both sides
    // and counts as unchanged.
    if (now?.value !== source?.value || now?.deleted !== source?.deleted) return
    for (const item of items) await putSetting(store, owner, item)
  },
  uploadFields: {
    account_settings: {
      import_only({ items }, { rowId, owner }) {
        // One import covers several rows, so the item is found by comparing the row id derived
        // from each key.
        const item = items.find(({ key }) => settingRowId(owner, key) === rowId)
        if (!item) throw new Error('Historical import row does not match its original operation.')
        return item.onlyAbsent ? 1 : 0
      },
    },
  },
})

/** A seed that is written now. */
export const resourceWrite = (key: string, payload: string | null): ResourceWrite => ({
  key,
  payload,
  onlyAbsent: true,
  recordedAt: new Date().toISOString(),
})

/** Whether a write is neither applied nor refused yet. */
export function isUnsettled({ operation }: PendingCommand<unknown>): boolean {
  // Any phase other than these two counts as unsettled, so a phase added later would make callers
  // wait.
  const { phase } = operation.snapshot().execution
  return phase !== 'completed' && phase !== 'rejected'
}

function decodeWrite(raw: unknown): ResourceWrite {
  const { key, payload, onlyAbsent, recordedAt } = asRecord(raw)
  const isWrite =
    isStateKey(key) &&
    (payload === null || (typeof payload === 'string' && utf8Length(payload) <= PAYLOAD_BYTES)) &&
    typeof onlyAbsent === 'boolean' &&
    isTime(recordedAt)
  if (!isWrite) throw new Error('Invalid account resource write.')
  // The parsed value is dropped. Parsing only makes sure that the text is valid JSON, while null
  // skips this because it carries no text.
  if (payload !== null) JSON.parse(payload)
  return { key, payload, onlyAbsent, recordedAt: new Date(recordedAt).toISOString() }
}

function decodeImport(raw: unknown): ResourceImport {
  const { sourceKey, source, items } = asRecord(raw)
  const isImport =
    isStateKey(sourceKey) &&
    Array.isArray(items) &&
    items.length >= 1 &&
    items.length <= IMPORT_ITEMS &&
    (source === null || isSettingRow(source))
  if (!isImport) throw new Error('Invalid account resource import.')
  const writes = items.map(decodeWrite)
  const keys = new Set(writes.map(({ key }) => key))
  const areSeeds = writes.every(({ onlyAbsent }) => onlyAbsent)
  // Two items with the key "a" leave a set of one against two writes, and the import is refused.
  // The combined setting can't be among its own fields, and each item must be a seed that is
  // written only when absent.
  if (keys.size !== writes.length || keys.has(sourceKey) || !areSeeds) {
    throw new Error('Resource imports only seed distinct missing fields.')
  }
  // Only the value and the deletion mark of the source are kept, the two properties that apply
  // compares.
  return {
    sourceKey,
    source: source && { value: source.value, deleted: source.deleted },
    items: writes,
  }
}

function isSettingRow(source: unknown): source is SettingRow {
  const { value, deleted } = asRecord(source)
  return typeof value === 'string' && (deleted === 0 || deleted === 1)
}
