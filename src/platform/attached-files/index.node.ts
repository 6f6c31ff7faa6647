import { existsSync, mkdirSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { dataDirectory } from '../dataDirectory.node'
import { DATABASE_FILE_ENDINGS, type AttachedFiles } from './contract'

export const attachedFiles: AttachedFiles = {
  async nameOf(path) {
    mkdirSync(dirname(fileAt(path)), { recursive: true })
    return fileAt(path)
  },
  exists: async (path) => existsSync(fileAt(path)),
  async remove(path) {
    for (const ending of DATABASE_FILE_ENDINGS) rmSync(fileAt(path + ending), { force: true })
  },
}

const fileAt = (path: string) => join(dataDirectory(), 'documents', path)
