import type { Transaction } from '@powersync/common'
import { keyValue } from '@/platform/key-value'
import type { SqlDatabase } from '@/platform/sql/contract'
import { appSyncSchema } from './schema'

// Learning progress that earlier versions worked out on the device belongs to the server now.
const RETIRED_TABLES = [
  'learner_card_states',
  'review_logs',
  'course_lesson_progress',
  'streak_completions',
  'listening_days',
]
const RETIRED_OPERATIONS = [
  'learning.feed.resolve',
  'learning.recall.answer',
  'learning.course.complete',
  'learning.listening.increment',
]

/** Copies kept when saved clips moved to the server. Nothing reads them, but they are user data. */
export const ARCHIVE_TABLES = ['archived_offline_clip_saves', 'archived_offline_clip_save_crud']

const CLIP_SAVES = 'clip-saves-server-commit-v1'
const LEARNING_PROGRESS = 'server-learning-progress-v1'
/** A file that has been through this one needs no bootstrap schema any more. */
const LAST_MIGRATION = LEARNING_PROGRESS

const migratedKey = (keyPrefix: string) => `${keyPrefix}:storage-migrated`

/** Known before the file is open, unlike the markers in it. */
export const isStorageMigrated = async (keyPrefix: string): Promise<boolean> =>
  (await keyValue.getItem(migratedKey(keyPrefix))) === LAST_MIGRATION

export const rememberMigratedStorage = (keyPrefix: string): Promise<void> =>
  keyValue.setItem(migratedKey(keyPrefix), LAST_MIGRATION)

/** Brings a file that was opened with the bootstrap schema up to date. */
export async function retireLearningStorage(database: SqlDatabase): Promise<void> {
  if (database.schema === appSyncSchema) return
  await migrateOnce(database, CLIP_SAVES, archiveClipSaves)
  await migrateOnce(database, LEARNING_PROGRESS, dropLocalProgress)
  await database.updateSchema(appSyncSchema)
  await deleteRetiredRows(database)
}

/** The sync engine keeps what the server still sends for tables that the schema doesn't declare. */
export async function deleteRetiredRows(database: SqlDatabase): Promise<void> {
  await database.execute(
    `DELETE FROM ps_untyped WHERE type IN (${marks(RETIRED_TABLES)})`,
    RETIRED_TABLES,
  )
}

async function migrateOnce(
  database: SqlDatabase,
  marker: string,
  migrate: (transaction: Transaction) => Promise<void>,
): Promise<void> {
  const done = await database.getOptional('SELECT id FROM content_cache_entries WHERE key = ?', [
    marker,
  ])
  if (done) return
  await database.writeTransaction(async (transaction) => {
    await migrate(transaction)
    await transaction.execute(
      'INSERT INTO content_cache_entries (id, key, fetched_at, payload) VALUES (?, ?, ?, ?)',
      [marker, marker, Date.now(), 'done'],
    )
  })
}

async function archiveClipSaves(transaction: Transaction): Promise<void> {
  await transaction.execute(`
    CREATE TABLE IF NOT EXISTS archived_offline_clip_saves
      (id TEXT PRIMARY KEY, user_id TEXT, space_id TEXT, clip_id TEXT, saved_at TEXT)`)
  await transaction.execute(`
    INSERT OR IGNORE INTO archived_offline_clip_saves (id, user_id, space_id, clip_id, saved_at)
    SELECT id, user_id, space_id, clip_id, saved_at FROM clip_saves`)
  await transaction.execute(`
    CREATE TABLE IF NOT EXISTS archived_offline_clip_save_crud AS SELECT * FROM ps_crud WHERE 0`)
  await transaction.execute(`
    INSERT INTO archived_offline_clip_save_crud
    SELECT * FROM ps_crud WHERE data->>'type' = 'clip_saves'`)
}

async function dropLocalProgress(transaction: Transaction): Promise<void> {
  await transaction.execute(
    `DELETE FROM ps_crud WHERE data->>'type' IN (${marks(RETIRED_TABLES)})`,
    RETIRED_TABLES,
  )
  // Before the commands themselves go, for they tell whose markers these are.
  await transaction.execute(
    `DELETE FROM ps_crud WHERE data->>'type' = 'state_operation_markers' AND data->>'id' IN
      (SELECT id FROM local_state_commands WHERE operation IN (${marks(RETIRED_OPERATIONS)}))`,
    RETIRED_OPERATIONS,
  )
  await transaction.execute(
    `DELETE FROM local_state_commands WHERE operation IN (${marks(RETIRED_OPERATIONS)})`,
    RETIRED_OPERATIONS,
  )
  await transaction.execute('DROP TABLE IF EXISTS archived_learning_arrangements')
  await transaction.execute('DROP TABLE IF EXISTS archived_learning_intents')
}

const marks = (values: readonly unknown[]): string => values.map(() => '?').join(', ')
