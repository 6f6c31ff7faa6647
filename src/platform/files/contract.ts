/** What lies below `documents` stays. The system may empty `cache` when it runs out of room. */
export type FilePath = `${'documents' | 'cache'}/${string}`

export type FileInfo = {
  path: FilePath
  name: string
  size: number
  /** In milliseconds. Not every file system knows it. */
  modifiedAt: number | undefined
}

export type DownloadOptions = {
  headers?: Record<string, string>
  signal: AbortSignal
  /** `total` is null when the server doesn't say. */
  onProgress?: (loaded: number, total: number | null) => void
}

/** Writing a file also creates its parent directories. */
export type Files = {
  /** Until this resolves, the files of earlier runs may be missing. It never rejects. */
  ready(): Promise<void>
  info(path: FilePath): FileInfo | undefined
  /** What lies directly in a directory, without a look at each: on a phone that takes a while. */
  names(directory: FilePath): string[]
  /** The files that lie directly in a directory. One that doesn't exist has none. */
  list(directory: FilePath): FileInfo[]
  /** An address of the file that players and pictures can load. */
  uri(path: FilePath): string
  readText(path: FilePath): Promise<string>
  writeText(path: FilePath, text: string): Promise<void>
  writeBytes(path: FilePath, bytes: Uint8Array<ArrayBuffer>): Promise<void>
  /** For small files that were written by `writeTextSync`. Throws if there is none. */
  readTextSync(path: FilePath): string
  writeTextSync(path: FilePath, text: string): void
  /** The digest of the file's bytes, in lower-case hexadecimal digits. */
  sha256(path: FilePath): Promise<string>
  /** Replaces what lies at `to`. */
  move(from: FilePath, to: FilePath): Promise<void>
  /** Does nothing if there is no such file. */
  remove(path: FilePath): void
  freeBytes(): number
  /**
   * Gives the HTTP status, whichever it is, or fails with the signal's reason. The file is a
   * temporary one: check it and move it to its place, or remove it, also after a failure.
   */
  download(url: string, to: FilePath, options: DownloadOptions): Promise<{ status: number }>
}
