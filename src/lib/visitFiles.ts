import { files } from '@/platform/files'
import type { FileInfo, FilePath } from '@/platform/files/contract'

const FILES_IN_ONE_GO = 16

/** Gives way to the screen now and then, so each file is looked at anew when its turn comes. */
export async function visitFiles(
  directory: FilePath,
  visit: (file: FileInfo) => void,
  signal?: AbortSignal,
): Promise<void> {
  signal?.throwIfAborted()
  for (const [index, name] of files.names(directory).entries()) {
    if (index % FILES_IN_ONE_GO === 0) {
      await new Promise((resume) => setTimeout(resume, 0))
      signal?.throwIfAborted()
    }
    const file = files.info(`${directory}/${name}`)
    if (file) visit(file)
  }
}
