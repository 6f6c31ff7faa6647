import { isReplicaOpen } from '@/lib/replica/openReplica'
import { subscribeUploadedTables } from '@/lib/replica/uploadedTables'
import { powerSyncDatabase } from '@/lib/replica/userData'

const TABLES = ['space_active_wordbooks', 'personal_wordbooks']
const UNSENT = `SELECT id FROM ps_crud WHERE data->>'type' IN (?, ?) LIMIT 1`
const LONGEST_WAIT_MS = 10_000

/**
 * The server takes words from the books that it knows of. Asked too early, it would give those of the
 * books before, and the device would keep them as the new ones'.
 */
export async function whenBookChoiceIsSent(signal: AbortSignal): Promise<void> {
  if (!isReplicaOpen()) return // a start waits for no database
  let end = () => {}
  const sent = new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, LONGEST_WAIT_MS)
    const unsubscribe = subscribeUploadedTables((tables) => {
      if (TABLES.some((table) => tables.includes(table))) resolve()
    })
    end = () => {
      clearTimeout(timer)
      unsubscribe()
      resolve()
    }
  })
  signal.addEventListener('abort', end)
  try {
    if (await powerSyncDatabase.getOptional(UNSENT, TABLES)) await sent
    signal.throwIfAborted()
  } finally {
    signal.removeEventListener('abort', end)
    end()
  }
}
