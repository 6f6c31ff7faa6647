import {
  column,
  Schema,
  Table,
  type PowerSyncBackendConnector,
  type SyncStreamSubscription,
} from '@powersync/common'
import { connector } from '@/lib/replica/openReplica'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'

// A database of its own: the replica downloads nothing while uploads wait, and every new
// subscription would start its stream over.

const { integer, text } = column
const schema = new Schema({
  clip_content_versions: new Table({ revision: integer, available: integer, resources: text }),
  local_owner: new Table({ account: text }, { localOnly: true }),
})

const STREAM = 'clip_versions'
/**
 * In seconds. With 0, @powersync/common 2.3.1 now and then forgets a subscription that is still
 * wanted: when a later version doesn't, this can go.
 */
const TIME_TO_LIVE = 60

const downloadOnly: PowerSyncBackendConnector = {
  fetchCredentials: () => connector.fetchCredentials(),
  uploadData: () => Promise.reject(new Error('Clip version subscriptions are download-only.')),
}

let opening: Promise<SqlDatabase> | undefined
const subscriptions = new Map<string, SyncStreamSubscription>()

export function openContentVersions(): Promise<SqlDatabase> {
  opening ??= open().catch((error: unknown) => {
    opening = undefined
    throw error
  })
  return opening
}

async function open(): Promise<SqlDatabase> {
  const database = await sql.openDatabase({ fileName: 'pelto-content-versions.db', schema })
  await database.init()
  return database
}

/** Empties the database when it holds what was streamed for somebody else. */
export async function claimContentVersions(
  database: SqlDatabase,
  accountId: string,
): Promise<void> {
  const owner = "SELECT id FROM local_owner WHERE id = 'owner' AND account = ?"
  if (await database.getOptional(owner, [accountId])) return
  await clearContentVersions(database)
  await database.execute("INSERT INTO local_owner (id, account) VALUES ('owner', ?)", [accountId])
}

export async function clearContentVersions(database: SqlDatabase): Promise<void> {
  for (const clip of [...subscriptions.keys()]) unsubscribe(clip)
  await database.disconnectAndClear()
}

/** Leaves exactly one stream for each of these clips, unless `isWanted` says no on the way. */
export async function subscribeToClips(
  database: SqlDatabase,
  clips: ReadonlySet<string>,
  isWanted: () => boolean,
): Promise<void> {
  for (const clip of [...subscriptions.keys()]) if (!clips.has(clip)) unsubscribe(clip)
  // The engine also remembers the subscriptions of earlier runs.
  for (const { subscription } of database.currentStatus.syncStreams ?? []) {
    const { name, parameters } = subscription
    if (name !== STREAM || clips.has(parameters?.clip_id)) continue
    await database.syncStream(name, parameters ?? undefined).unsubscribeAll()
  }
  for (const clip of clips) {
    if (!isWanted()) return
    if (subscriptions.has(clip)) continue
    const stream = database.syncStream(STREAM, { clip_id: clip })
    subscriptions.set(clip, await stream.subscribe({ ttl: TIME_TO_LIVE }))
    if (!isWanted()) unsubscribe(clip)
  }
}

export async function connectContentVersions(database: SqlDatabase): Promise<void> {
  if (database.connected || database.connecting) return
  await database.connect(downloadOnly, { params: { content_versions: 1 } })
}

function unsubscribe(clip: string): void {
  subscriptions.get(clip)?.unsubscribe()
  subscriptions.delete(clip)
}
