import { Directory, File, Paths } from 'expo-file-system'
// The newer download functions keep the HTTP status to themselves.
import { createDownloadResumable, FileSystemSessionType } from 'expo-file-system/legacy'
import type { DownloadOptions, FileInfo, FilePath, Files } from './contract'
import { repeatOnReturn } from './repeatOnReturn'

export const files: Files = {
  ready: async () => {},
  info(path) {
    const file = fileAt(path)
    return file.exists ? infoOf(path, file) : undefined
  },
  names(path) {
    const directory = new Directory(...segmentsOf(path))
    return directory.exists ? directory.list().map(({ name }) => name) : []
  },
  list(path) {
    const directory = new Directory(...segmentsOf(path))
    if (!directory.exists) return []
    return directory
      .list()
      .flatMap((entry) => (entry instanceof File ? [infoOf(`${path}/${entry.name}`, entry)] : []))
  },
  uri: (path) => fileAt(path).uri,
  readText: async (path) => fileAt(path).text(),
  writeText: async (path, text) => writableAt(path).write(text),
  writeBytes: async (path, bytes) => writableAt(path).write(bytes),
  readTextSync: (path) => fileAt(path).textSync(),
  writeTextSync: (path, text) => writableAt(path).writeSync(text),
  sha256: async (path) => (await fileAt(path).digest('SHA-256')).toLowerCase(),
  move: async (from, to) => fileAt(from).move(writableAt(to), { overwrite: true }),
  remove(path) {
    const file = fileAt(path)
    if (file.exists) file.delete()
  },
  freeBytes: () => Paths.availableDiskSpace,
  download: (url, to, options) => repeatOnReturn(() => download(url, to, options), options.signal),
}

/** An iPhone's other sessions outlive the application, and wait for a connection that is missing. */
const SESSION = { sessionType: FileSystemSessionType.FOREGROUND }

async function download(
  url: string,
  to: FilePath,
  { headers, signal, onProgress }: DownloadOptions,
): Promise<{ status: number }> {
  signal.throwIfAborted()
  const target = writableAt(to).uri
  const task = createDownloadResumable(url, target, { headers, ...SESSION }, (progress) => {
    const { totalBytesWritten, totalBytesExpectedToWrite: total } = progress
    onProgress?.(totalBytesWritten, total > 0 ? total : null)
  })
  const cancel = () => void task.cancelAsync().catch(() => {})
  signal.addEventListener('abort', cancel)
  try {
    const result = await task.downloadAsync()
    if (!result) throw new Error('The download ended without an answer.')
    return { status: result.status }
  } finally {
    signal.removeEventListener('abort', cancel)
    cancel() // also a task that has ended keeps its listener for progress until then
  }
}

function segmentsOf(path: FilePath): [Directory, ...string[]] {
  const [root, ...names] = path.split('/')
  return [root === 'cache' ? Paths.cache : Paths.document, ...names]
}

const fileAt = (path: FilePath) => new File(...segmentsOf(path))

function writableAt(path: FilePath): File {
  const file = fileAt(path)
  file.parentDirectory.create({ intermediates: true, idempotent: true })
  return file
}

function infoOf(path: FilePath, { name, size, modificationTime }: File): FileInfo {
  return { path, name, size, modifiedAt: modificationTime ?? undefined }
}
