import { crypto } from '@/platform/crypto'

// The engine's own limit: SQLite appends to the name, and browsers limit what comes out.
const LONGEST_FILE_NAME = 112

/** The name under which a browser keeps a database file. */
export async function storedName(fileName: string): Promise<string> {
  if (fileName.length <= LONGEST_FILE_NAME) return fileName
  const digest = await crypto.sha256(fileName)
  return `${fileName.slice(0, LONGEST_FILE_NAME - digest.length - 1)}-${digest}`
}
