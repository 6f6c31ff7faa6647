import type { StoredFile } from './connections'

const KEY = 'sql:start-files'

/** The files that the last start needed. This one lists anew those that it needs, too. */
export function takeStartFiles(): StoredFile[] {
  const files = read()
  write([])
  return files
}

/** Lists a file for the next start, until the returned function is called. */
export function listStartFile(file: StoredFile): () => void {
  const others = () => read().filter(({ dbFilename }) => dbFilename !== file.dbFilename)
  write([...others(), file])
  return () => write(others())
}

// The list only saves time: a browser that refuses to store it starts all the same.

function read(): StoredFile[] {
  try {
    const files = JSON.parse(localStorage.getItem(KEY) ?? '[]') as StoredFile[]
    return files.filter(({ dbFilename }) => typeof dbFilename === 'string')
  } catch {
    return []
  }
}

function write(files: readonly StoredFile[]): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(files))
  } catch {
    // The next start opens each file when it is asked for.
  }
}
