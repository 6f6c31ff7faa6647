import { getPowerSyncExtensionFilename } from '@powersync/node/worker.js'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { dataDirectory } from '../../src/platform/dataDirectory.node.ts'

// Stands in for the package `@op-engineering/op-sqlite`: the same C++, without a phone around it.

type Native = {
  open(name: string, folder: string): object
  loadExtension(connection: object, path: string, entryPoint: string): void
  executeRaw(connection: object, query: string, params?: unknown[]): Promise<unknown>
  close(connection: object): void
  delete(connection: object, name: string, folder: string): void
}

const require = createRequire(import.meta.url)
const native = require(process.env.PELTO_PHONE_SQL!) as Native

// A phone finds it by its name, beside the application. Here it lies in the package for Node.js.
const syncEngine = join(
  dirname(require.resolve('@powersync/node/package.json')),
  'lib',
  getPowerSyncExtensionFilename(),
)

export const ANDROID_DATABASE_PATH = ''
export const IOS_LIBRARY_PATH = ''
export const getDylibPath = () => ''

export function open({ name }: { name: string }) {
  const connection = native.open(name, dataDirectory())
  return {
    loadExtension: (_: string, entryPoint: string) =>
      native.loadExtension(connection, syncEngine, entryPoint),
    executeRaw: (query: string, params?: unknown[]) => native.executeRaw(connection, query, params),
    close: () => native.close(connection),
    delete: () => native.delete(connection, name, dataDirectory()),
  }
}
