import { validateEntries } from '@/dictionary/store/dictionaryEntry'
import { loadMissingIdentities, writeStudyEntries } from '@/dictionary/store/writeStudyEntries'
import { parseJson } from '@/lib/ids/publicIds'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { LISTED, replaceRows, type SqlValue, type SqlWriter } from '@/lib/replica/rowBatches'
import { appSyncSchema } from '@/lib/replica/schema'
import { publishStudyChange } from '@/lib/replica/studyChanges'
import { trimClipMaterials } from '@/lib/replica/trimClipMaterials'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { asRecord, asText } from '@/lib/valueChecks'
import { admitMaterials, deliveredMaterial, type DeliveredMaterial } from './admitMaterials'
import { predatesConfirmedWindow } from './confirmedPlaybackWindow'
import { accountGuard, requireSpaceUuid } from './contentRequests'
import { CLIP_STAMPS, clipStampKey, writeStamps } from './contentStamps'
import {
  requireContentTables,
  wrongLanguageError,
  type ContentDictionary,
  type ContentRow,
  type ContentTablesResponse,
} from './ContentTablesResponse'

const MATERIALS = 'cache_space_clip_materials'
/** Servers still send these, for earlier versions of the application. */
const IGNORED_TABLES = ['cache_scheduler_configs', 'cache_space_schedulable_identities']

export type FeedPageContent = Omit<ContentTablesResponse, 'tables'> & {
  items: readonly { clipId: string; material: unknown }[]
}

export async function installFeedPage(
  spaceId: string,
  { supportLanguage, dictionary, items }: FeedPageContent,
  signal?: AbortSignal,
): Promise<void> {
  const space = requireSpaceUuid(spaceId)
  const updated_at = new Date().toISOString()
  const rows = items.map(({ clipId, material }) => ({
    id: clipId,
    space_id: space,
    clip_id: clipId,
    material,
    updated_at,
  }))
  await save(
    { supportLanguage, dictionary, tables: { [MATERIALS]: rows } },
    { stampKey: `feed-page:${space}`, space, guard: accountGuard(signal) },
  )
}

/** Stores the materials of an answer with the clips of words. Its lists aren't kept. */
export async function installTargetPage(
  spaceId: string,
  page: ContentTablesResponse,
  signal?: AbortSignal,
): Promise<void> {
  const space = requireSpaceUuid(spaceId)
  await save(page, { stampKey: `target-page:${space}`, space, guard: accountGuard(signal) })
}

export type CachedMaterialRow = { clip_id: string; material: string }

type Install = {
  stampKey: string
  /** The UUID of the space, for everything but the catalog. */
  space?: string
  guard: () => void
  /** What was cached of the clips that were asked for. Those that the answer leaves out are gone. */
  previousRows?: readonly CachedMaterialRow[]
}

/** The one way into the content cache: all of an answer is stored, or nothing. */
export async function save(response: ContentTablesResponse, install: Install): Promise<void> {
  requireContentTables(response)
  const { stampKey, space, guard } = install
  const { dictionary } = response
  const { [MATERIALS]: rows = [], ...otherTables } = response.tables
  const delivered = rows.map(deliveredMaterial)
  requireOneLanguage(delivered, response.supportLanguage ?? dictionary?.supportLanguage)

  guard()
  await initializeUserData()
  const identityIds = await powerSyncDatabase.writeTransaction(async (store) => {
    guard()
    await removeLeftOut(store, delivered, install)
    const admitted = await admitMaterials(store, delivered)
    const tables = { [MATERIALS]: admitted.map(({ row }) => row), ...otherTables }
    for (const [name, rows] of Object.entries(tables))
      await writeTable(store, { name, rows, space })
    const written = dictionary ? await writeNewEntries(store, dictionary, admitted) : []
    const clipStamps = space ? admitted.map(({ clipId }) => clipStampKey(space, clipId)) : []
    await writeStamps(store, [...clipStamps, stampKey])
    if (space) await trim(store, admitted)
    guard()
    return written
  })
  if (dictionary) {
    publishStudyChange({ kind: 'content', language: dictionary.supportLanguage, identityIds })
  }
}

function requireOneLanguage(delivered: readonly DeliveredMaterial[], language?: string): void {
  const isInLanguage = ({ material }: DeliveredMaterial) =>
    Boolean(language) && asRecord(material.transcript).supportLanguage === language
  if (!delivered.every(isInLanguage)) throw wrongLanguageError()
}

async function removeLeftOut(
  store: SqlWriter,
  delivered: readonly DeliveredMaterial[],
  { space, previousRows = [] }: Install,
): Promise<void> {
  const answered = new Set(delivered.map(({ clipId }) => clipId))
  for (const { clip_id: clip, material } of previousRows) {
    if (answered.has(clip) || predatesConfirmedWindow(clip, parseJson(material))) continue
    // By its very text: a row that was written while the request was under way stays.
    await store.execute(
      `DELETE FROM ${MATERIALS} WHERE space_id = ? AND clip_id = ? AND material = ?`,
      [space, clip, material],
    )
  }
}

async function writeTable(
  store: SqlWriter,
  { name, rows, space }: { name: string; rows: readonly ContentRow[]; space: string | undefined },
): Promise<void> {
  if (IGNORED_TABLES.includes(name)) return
  // Table and columns are taken from the schema, never from the answer.
  const table = appSyncSchema.tables.find((each) => each.name === name && each.localOnly)
  if (!table?.name.startsWith('cache_')) throw new Error('Unexpected content cache table.')
  if (table.name === 'cache_wordbooks') await store.execute('DELETE FROM cache_wordbooks')
  const stored = rows.map((row) => ({
    id: space ? `${space}:${asText(row.id)}` : sqlValue(row.id),
    ...Object.fromEntries(table.columns.map((column) => [column.name, sqlValue(row[column.name])])),
  }))
  await replaceRows(store, table.name, name === MATERIALS ? await changedOf(store, stored) : stored)
}

type StoredRow = Record<string, SqlValue>

/**
 * Every write makes the lists of clips read again, and those ask again for a clip that lacks
 * something. So a material that is there already is written anew only to count as used.
 */
async function changedOf(store: SqlWriter, rows: readonly StoredRow[]): Promise<StoredRow[]> {
  const stored = await store.getAll<{ id: string; material: string; updated_at: string }>(
    `SELECT id, material, updated_at FROM ${MATERIALS} WHERE id IN ${LISTED}`,
    [JSON.stringify(rows.map(({ id }) => id))],
  )
  const before = new Map<SqlValue | undefined, (typeof stored)[0]>(
    stored.map((row) => [row.id, row]),
  )
  return rows.filter(({ id, material, updated_at }) => {
    const known = before.get(id)
    const laterMs = Date.parse(asText(updated_at)) - Date.parse(asText(known?.updated_at))
    return known?.material !== material || laterMs >= cachePolicy.materials.freshMs
  })
}

function sqlValue(value: unknown): SqlValue {
  if (value === undefined || value === null) return null
  if (typeof value === 'string') return value
  return typeof value === 'object' ? JSON.stringify(value) : Number(value)
}

/** Stores the entries of the installed clips' words, where the dictionary has none yet. */
async function writeNewEntries(
  store: SqlWriter,
  { entries, supportLanguage }: ContentDictionary,
  installed: readonly DeliveredMaterial[],
): Promise<string[]> {
  validateEntries(entries)
  const taught = new Set(installed.flatMap(({ material }) => material.identityIds))
  const offered = entries.map(({ id }) => id).filter((id) => taught.has(id))
  const missing = new Set(
    await loadMissingIdentities(store, offered, { supportLanguage, needsGloss: false }),
  )
  const needed = entries.filter(({ id }) => missing.has(id))
  return writeStudyEntries(store, needed, supportLanguage)
}

async function trim(store: SqlWriter, installed: readonly DeliveredMaterial[]): Promise<void> {
  await trimClipMaterials(
    store,
    installed.map(({ clipId }) => clipId),
  )
  await store.execute(`DELETE FROM content_cache_entries WHERE ${CLIP_STAMPS} AND fetched_at < ?`, [
    Date.now() - cachePolicy.materials.metadataRetentionMs,
  ])
}
