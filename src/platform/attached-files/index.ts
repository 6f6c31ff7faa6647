import { File, Paths } from 'expo-file-system'
import { DATABASE_FILE_ENDINGS, type AttachedFiles } from './contract'

export const attachedFiles: AttachedFiles = {
  async nameOf(path) {
    const file = fileAt(path)
    file.parentDirectory.create({ intermediates: true, idempotent: true })
    return decodeURIComponent(file.uri.replace(/^file:\/*/, '/'))
  },
  exists: async (path) => fileAt(path).exists,
  async remove(path) {
    for (const ending of DATABASE_FILE_ENDINGS) {
      const file = fileAt(path + ending)
      if (file.exists) file.delete()
    }
  },
}

function fileAt(path: string): File {
  if (!Paths.document.uri) throw new Error('Dictionary storage unavailable.')
  return new File(Paths.document, ...path.split('/'))
}
