import { hexOf } from '../crypto/hexOf'
import type { FileInfo, FilePath, Files } from './contract'
import { fetchBody } from './fetchBody'
import { openFileStore, type StoredFile } from './fileStore.web'

// A browser has no disk that answers at once. So what it has stored is listed here when the page
// starts, and every change goes to both.
const known = new Map<FilePath, StoredFile>()
const addresses = new Map<StoredFile['content'], string>()
let freeBytes = Infinity

let store: ReturnType<typeof openFileStore> | undefined = openFileStore()
const loaded = store.readAll().then(
  (stored) => {
    for (const file of stored) if (!known.has(file.path)) known.set(file.path, file)
    void estimateFreeBytes()
  },
  // The learner has forbidden sites to store anything: files last as long as the page.
  () => void (store = undefined),
)

export const files: Files = {
  ready: () => loaded,
  info(path) {
    const file = known.get(path)
    return file && infoOf(file)
  },
  names: (directory) => files.list(directory).map(({ name }) => name),
  list: (directory) =>
    [...known.values()].map(infoOf).filter(({ path, name }) => path === `${directory}/${name}`),
  uri(path) {
    const { content } = existing(path)
    const address = addresses.get(content) ?? URL.createObjectURL(blobOf(content))
    addresses.set(content, address)
    return address
  },
  readText: async (path) => blobOf(existing(path).content).text(),
  writeText: (path, text) => write(newFile(path, new Blob([text]))),
  writeBytes: (path, bytes) => write(newFile(path, new Blob([bytes]))),
  readTextSync(path) {
    const { content } = existing(path)
    if (typeof content !== 'string') throw new Error(`${path} can't be read at once.`)
    return content
  },
  writeTextSync(path, text) {
    enter(newFile(path, text))
    save({ put: existing(path) }).catch(() => {})
  },
  async sha256(path) {
    const bytes = await blobOf(existing(path).content).arrayBuffer()
    return hexOf(await crypto.subtle.digest('SHA-256', bytes))
  },
  async move(from, to) {
    const moved = { ...existing(from), path: to }
    await save({ remove: from, put: moved })
    known.delete(from)
    enter(moved)
  },
  remove(path) {
    forget(path)
    save({ remove: path }).catch(() => {})
  },
  freeBytes: () => freeBytes,
  // Stored only once it is moved, so a page that is closed in between leaves nothing behind.
  async download(url, to, options) {
    const { status, type, chunks } = await fetchBody(url, options)
    enter(newFile(to, new Blob(chunks, { type })))
    return { status }
  },
}

const blobOf = (content: Blob | string) => (content instanceof Blob ? content : new Blob([content]))

function newFile(path: FilePath, content: Blob | string): StoredFile {
  return { path, content, size: blobOf(content).size, modifiedAt: Date.now() }
}

function infoOf({ path, size, modifiedAt }: StoredFile): FileInfo {
  return { path, name: path.slice(path.lastIndexOf('/') + 1), size, modifiedAt }
}

function existing(path: FilePath): StoredFile {
  const file = known.get(path)
  if (!file) throw new Error(`There is no file ${path}.`)
  return file
}

async function write(file: StoredFile): Promise<void> {
  await save({ put: file })
  enter(file)
}

function enter(file: StoredFile): void {
  forget(file.path)
  known.set(file.path, file)
}

function forget(path: FilePath): void {
  const content = known.get(path)?.content
  known.delete(path)
  const address = content && addresses.get(content)
  if (!address) return
  URL.revokeObjectURL(address)
  addresses.delete(content)
}

async function save(change: { put?: StoredFile; remove?: FilePath }): Promise<void> {
  await loaded
  try {
    await store?.change(change)
  } catch (error) {
    if (store && (await store.keepsBlobs())) throw error
    store = undefined // as if the learner had forbidden it
  }
  void estimateFreeBytes()
}

async function estimateFreeBytes(): Promise<void> {
  const estimate = await navigator.storage?.estimate().catch(() => undefined)
  if (estimate?.quota !== undefined) freeBytes = estimate.quota - (estimate.usage ?? 0)
}
