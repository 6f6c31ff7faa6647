import { Asset } from 'expo-asset'
import { getInfoAsync, readAsStringAsync } from 'expo-file-system/legacy'
import type { PackagedFiles } from './contract'

export const packagedFiles: PackagedFiles = {
  available: true,
  async localUri(module) {
    const asset = Asset.fromModule(module)
    // Android calls a packaged picture local by the name of its resource, which is no file yet.
    const isResource = asset.localUri !== null && !asset.localUri.includes(':')
    const copy = isResource
      ? new Asset({ name: asset.name, type: asset.type, hash: asset.hash, uri: asset.localUri! })
      : asset
    return (await copy.downloadAsync()).localUri ?? undefined
  },
  async size(uri) {
    const file = await getInfoAsync(uri)
    return file.exists && !file.isDirectory ? file.size : undefined
  },
  readBase64: (uri, { offset, length }) =>
    readAsStringAsync(uri, { encoding: 'base64', position: offset, length }),
}
