/*
 * Keeps a database row for each key, holding the descriptor, and a file for each digest, holding
 * the text. Reading goes from row to file and gives null if either is lacking. A clear raises a
 * flag shared by the module, which makes reads and publications refuse, then waits for file writes
 * under way before it deletes anything.
 */
import type { ContentDescriptor } from '@/course/model/contentDescriptor'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { abortError } from '@/lib/errors/abortError'
import { getDeviceQueryClient } from '@/lib/query/client'
import { CONTENT_PROGRESS_KEY } from '@/lib/query/contentProgress'
import type { StorageUsage } from '@/media/cache/StorageUsage'
import { crypto } from '@/platform/crypto'
import { files } from '@/platform/files'
import type { FilePath } from '@/platform/files/contract'
import { CONTENT_ROOT, packageFile } from './contentFiles'
import type { ContentPackage } from './ContentResourceSpec'

type Row = { id: string; payload: string }

/**
 * First parts of query keys. The query client matches by prefix, so each name covers all the keys
 * beneath it.
 */
const QUERY_NAMES = [
  'content-resource',
  'content-preparation',
  'content-update',
  CONTENT_PROGRESS_KEY,
  'content-file-publish',
]
// Compared character by character: to LIKE, the "_" and "%" of a key would match anything.
const ID_BEGINS = 'substr(id, 1, length(?)) = ?'

let clearing = false
/**
 * File writes under way. Cancelling a query doesn't stop its function, so a clear has to wait for
 * these.
 */
const publications = new Set<Promise<unknown>>()

export function refuseWhileClearing(): void {
  if (clearing) throw new Error('Content storage is being cleared.')
}

export async function installedContent(key: string): Promise<ContentPackage | null> {
  refuseWhileClearing()
  const database = await getDeviceDatabase()
  const row = await database.getOptional<Row>(
    'SELECT payload FROM local_device_values WHERE id = ?',
    [rowId(key)],
  )
  if (!row) return null
  const descriptor = descriptorOf(row)
  const path = packageFile(descriptor.sha256)
  await files.ready()
  return files.info(path) ? { descriptor, text: await files.readText(path) } : null
}

/** The file comes first, so that no row ever names a file that isn't there yet. */
export async function publishContent(
  key: string,
  content: ContentPackage,
  assertWanted: () => void,
): Promise<void> {
  // Asked again after waiting, since the caller may have left or a clear begun in the meantime.
  const guard = () => {
    assertWanted()
    refuseWhileClearing()
  }
  await files.ready()
  guard()
  // The key is the digest, so simultaneous publications of one package share a write. With no
  // stale time, a later one checks the file again.
  await getDeviceQueryClient().fetchQuery({
    queryKey: ['content-file-publish', content.descriptor.sha256],
    staleTime: 0,
    gcTime: 0,
    retry: false,
    networkMode: 'always',
    queryFn({ signal }) {
      const publication = publishFile(content, signal)
      publications.add(publication)
      // Ends in `true` because a query function must not resolve to undefined.
      return publication.finally(() => publications.delete(publication)).then(() => true)
    },
  })
  const database = await getDeviceDatabase()
  await database.writeTransaction(async (transaction) => {
    // Asked inside the transaction: a throw here means that no row is written.
    guard()
    await transaction.execute(
      'INSERT OR REPLACE INTO local_device_values (id, payload, updated_at) VALUES (?, ?, ?)',
      [rowId(key), JSON.stringify(content.descriptor), new Date().toISOString()],
    )
  })
}

/** What interrupted downloads left behind counts too. All of it can be fetched again. */
export async function contentResourceUsage(): Promise<StorageUsage> {
  await files.ready()
  const bytes = files.list(CONTENT_ROOT).reduce((sum, { size }) => sum + size, 0)
  return { bytes, reclaimableBytes: bytes }
}

export async function removeContentResources(keyPrefix: string): Promise<void> {
  const database = await getDeviceDatabase()
  const prefix = idPrefix(keyPrefix)
  const rows = await database.getAll<Row>(
    `SELECT id, payload FROM local_device_values WHERE ${ID_BEGINS}`,
    [prefix, prefix],
  )
  await files.ready()
  for (const row of rows) {
    // The file goes before the row. If this stops in between, the row left over reads as nothing
    // installed, and a later removal still finds it.
    files.remove(packageFile(descriptorOf(row).sha256))
    await database.execute('DELETE FROM local_device_values WHERE id = ?', [row.id])
  }
}

export async function clearContentResources(): Promise<void> {
  refuseWhileClearing()
  // Raised before the first wait, so two clears can't both get past the refusal above.
  clearing = true
  try {
    const client = getDeviceQueryClient()
    await Promise.all(QUERY_NAMES.map((name) => client.cancelQueries({ queryKey: [name] })))
    // Cancelled publications reject, which must not stop the clear.
    await Promise.allSettled(publications)
    const database = await getDeviceDatabase()
    const prefix = idPrefix('')
    await database.writeTransaction((transaction) =>
      transaction.execute(`DELETE FROM local_device_values WHERE ${ID_BEGINS}`, [prefix, prefix]),
    )
    await files.ready()
    for (const { path } of files.list(CONTENT_ROOT)) files.remove(path)
    for (const name of QUERY_NAMES) client.removeQueries({ queryKey: [name] })
  } finally {
    clearing = false
  }
}

async function publishFile(
  { descriptor, text }: ContentPackage,
  signal: AbortSignal,
): Promise<void> {
  const guard = () => {
    refuseWhileClearing()
    if (signal.aborted) throw abortError('Content publication cancelled.')
  }
  const path = packageFile(descriptor.sha256)
  // The digest decides, not mere presence, so a spoilt file is written anew.
  const isInPlace = async () => files.info(path) && (await files.sha256(path)) === descriptor.sha256
  const pending: FilePath = `${path}.${crypto.randomUuid()}.pending`
  guard()
  try {
    if (!(await isInPlace())) {
      // The text is written under a pending name and then moved, so a write that breaks off never
      // leaves part of a package under the final name.
      await files.writeText(pending, text)
      guard()
      await files.move(pending, path)
    }
    // A clear that began during the move makes this throw, and the row is then not written.
    guard()
  } finally {
    files.remove(pending)
  }
}

/**
 * The key `a_b/1` becomes `["installation-content","a_b/1"]`. For the prefix `a_b/` the last two
 * characters are cut, which leaves `["installation-content","a_b/`.
 */
const rowId = (key: string) => JSON.stringify(['installation-content', key])
/** How the ids of all keys that begin so begin: without the closing quote and bracket. */
const idPrefix = (keyPrefix: string) => rowId(keyPrefix).slice(0, -2)
const descriptorOf = ({ payload }: Row) => JSON.parse(payload) as ContentDescriptor
