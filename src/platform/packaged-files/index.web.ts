import type { PackagedFiles } from './contract'

export const packagedFiles: PackagedFiles = {
  available: false,
  localUri: async () => undefined,
  size: async () => undefined,
  readBase64: () => Promise.reject(new Error('A browser has no packaged files.')),
}
