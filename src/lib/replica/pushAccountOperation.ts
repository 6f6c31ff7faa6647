/*
 * Calls the connector's upload in a loop and asks the queue again after each pass.
 */
import { accountContext } from './accountContext'
import { connector, openDatabase } from './openReplica'
import { initializeUserData } from './userData'

/** Uploads until nothing up to this position of the upload queue is left in it. */
export async function pushAccountOperation(boundary: number, deadline: number): Promise<void> {
  if (!Number.isSafeInteger(boundary) || boundary < 1) throw new Error('Invalid upload boundary.')
  const { assertCurrent } = accountContext()
  await initializeUserData()
  const database = openDatabase()
  const isQueued = async () => {
    const item = await database.getOptional('SELECT id FROM ps_crud WHERE id <= ? LIMIT 1', [
      boundary,
    ])
    assertCurrent()
    return item !== null
  }
  // With boundary 5 and ids 4 and 7 queued, this runs until 4 is gone; 7 doesn't count. The
  // deadline matters only while something is queued, so an empty queue succeeds even after it.
  while (await isQueued()) {
    if (Date.now() >= deadline) throw new Error('Operation upload is still unresolved.')
    await connector.uploadData(database, deadline, boundary)
    assertCurrent()
  }
}
