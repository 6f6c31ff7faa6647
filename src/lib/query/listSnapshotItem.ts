import { keyValue } from '@/platform/key-value'
import { cachePolicy } from './cachePolicy'
import { getDeviceQueryClient } from './client'

/** The first page of one list, as it was last shown. */
export type ListSnapshotEntry = { key: readonly unknown[]; data: unknown; usedAt: number }

export type ListSnapshotRecord = {
  version: 1
  account: string
  language: string
  entries: readonly ListSnapshotEntry[]
}

/** When a write or a removal was decided on. What came later makes it void. */
export type WriteMark = { epoch: number; sequence: number }

/** One account's stored item, with what is needed to tell newer writes from older ones. */
export type ListSnapshotItem = ReturnType<typeof openItem>

const items = new Map<string, ListSnapshotItem>()
let lastSequence = 0

export function listSnapshotItem(namespace: string, accountId: string): ListSnapshotItem {
  const key = `${namespace}:list-snapshots:v1:${encodeURIComponent(accountId)}`
  let item = items.get(key)
  if (!item) items.set(key, (item = openItem(key)))
  return item
}

function openItem(key: string) {
  /** Rises with every clear, so that no earlier write brings back what was cleared. */
  let epoch = 0
  let written = 0
  return {
    get epoch() {
      return epoch
    },
    /** A mark that is newer than every one before. */
    mark: (): WriteMark => ({ epoch, sequence: ++lastSequence }),
    /** A mark for removing what is stored now, but nothing that is written from now on. */
    markNow: (): WriteMark => ({ epoch, sequence: lastSequence }),
    startEpoch: () => void (epoch += 1),

    read: () => keyValue.getItem(key),
    readInTurn: () => inTurn(key, () => keyValue.getItem(key)),
    remove: () => inTurn(key, () => keyValue.removeItem(key)),
    removeUnlessNewer: (mark: WriteMark) =>
      inTurn(key, async () => {
        if (mark.epoch === epoch && written <= mark.sequence) await keyValue.removeItem(key)
      }),
    write: (record: ListSnapshotRecord, mark: WriteMark) =>
      inTurn(key, async () => {
        if (mark.epoch !== epoch || mark.sequence < written) return
        await keyValue.setItem(key, JSON.stringify(record))
        written = mark.sequence
      }),
  }
}

/** Storage operations on one item run in the order in which they were asked for. */
function inTurn<T>(key: string, operate: () => Promise<T>): Promise<T> {
  const client = getDeviceQueryClient()
  const mutation = client
    .getMutationCache()
    .build<T, Error, void, unknown>(client, { scope: { id: key }, mutationFn: operate })
  return mutation.execute()
}

const lengths = new WeakMap<ListSnapshotEntry, number>()

/** The most recently used entries that together keep to the limits. */
export function fittingEntries(entries: readonly ListSnapshotEntry[]): ListSnapshotEntry[] {
  const { maxEntries, maxChars } = cachePolicy.listSnapshots
  const byUse = [...entries].sort((left, right) => right.usedAt - left.usedAt)
  let chars = 0
  return byUse.slice(0, maxEntries).filter((entry) => {
    const length = lengths.get(entry) ?? JSON.stringify(entry).length
    lengths.set(entry, length)
    chars += length
    return chars <= maxChars
  })
}

/** The entries of a stored item, or null when it belongs to another account or language. */
export function readEntries(
  text: string,
  { account, language }: Pick<ListSnapshotRecord, 'account' | 'language'>,
): ListSnapshotEntry[] | null {
  const record = JSON.parse(text) as Partial<ListSnapshotRecord> | null
  if (record?.version !== 1 || record.account !== account || record.language !== language) {
    return null
  }
  return Array.isArray(record.entries) ? fittingEntries(record.entries.filter(isEntry)) : null
}

function isEntry(value: unknown): value is ListSnapshotEntry {
  const entry = value as Partial<ListSnapshotEntry> | null
  return Array.isArray(entry?.key) && entry.data != null && Number.isFinite(entry.usedAt)
}
