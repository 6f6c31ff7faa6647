/*
 * Unsubscribes a file from sync streams it may still hold and drops one kind of queued upload. The
 * done flag is written last, so a run that throws midway starts over next time, and the streams
 * flag then spares it the walk over the learning spaces.
 */
import { keyValue } from '@/platform/key-value'
import type { SqlDatabase } from '@/platform/sql/contract'

const RETIRED_STREAMS = new Set(['study_catalog', 'study_wordbook', 'study_notebook'])

/** Ends what earlier versions have left running in a file. */
export async function runLegacyMigrationsOnce(
  database: SqlDatabase,
  { keyPrefix, assertCurrent }: { keyPrefix: string; assertCurrent: () => void },
): Promise<void> {
  const doneKey = `${keyPrefix}:legacy-migrations`
  const streamsKey = `${keyPrefix}:streams-migrated`
  if ((await keyValue.getItem(doneKey)) === '1') return
  assertCurrent()
  await database.disconnect()
  assertCurrent()
  for (const { subscription } of database.currentStatus.syncStreams ?? []) {
    if (!RETIRED_STREAMS.has(subscription.name)) continue
    const parameters = subscription.parameters ?? undefined
    await database.syncStream(subscription.name, parameters).unsubscribeAll()
    // Checked again after each await on the database, so a throw here leaves the remaining steps
    // undone and the done flag unset.
    assertCurrent()
  }
  if (!(await keyValue.getItem(streamsKey))) {
    assertCurrent()
    for (const { id } of await database.getAll<{ id: string }>('SELECT id FROM learning_spaces')) {
      for (const stream of ['space', 'learning_history']) {
        await database.syncStream(stream, { space_id: id }).unsubscribeAll()
        assertCurrent()
      }
    }
    await keyValue.setItem(streamsKey, 'done')
    assertCurrent()
  }
  // `ps_crud` is the upload queue, so these entries go without being sent.
  await database.execute("DELETE FROM ps_crud WHERE data->>'type' = 'bind_requests'")
  assertCurrent()
  await keyValue.setItem(doneKey, '1')
}
