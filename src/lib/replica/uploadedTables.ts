import { getSessionQueryClient } from '@/lib/query/accountSession'
import { createListeners } from '@/lib/state/listeners'
import type { StateLease } from '@/lib/state/stateRuntime'
import type { UploadSummary } from '@/lib/sync/syncConnector'

type Upload = Pick<UploadSummary, 'changesByTable'> & { changesLeft: number }

const uploads = createListeners<[tables: readonly string[], upload: Upload]>()

/** Tells, after each upload, which tables it has changed on the server. */
export const subscribeUploadedTables = uploads.subscribe

/** Asks the server again for what it derives from the tables that were just uploaded. */
export async function refreshSnapshotsOf(upload: Upload, lease: StateLease): Promise<void> {
  const { changesByTable } = upload
  const changed = Object.keys(changesByTable).filter((table) => changesByTable[table]! > 0)
  if (changed.length === 0) return
  uploads.notify(changed, upload)
  const client = getSessionQueryClient()
  const filters = {
    predicate: ({ meta }: { meta?: Record<string, unknown> }) => {
      const tables = meta?.webAccountSnapshotTables
      return Array.isArray(tables) && changed.some((table) => tables.includes(table))
    },
  }
  await client.cancelQueries(filters)
  lease.assertCurrent()
  await client.invalidateQueries({ ...filters, refetchType: 'all' })
}
