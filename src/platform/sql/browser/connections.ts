import { createConsoleLogger, LogLevels, WASQLiteOpenFactory, WASQLiteVFS } from '@powersync/web'
import type { SqlOpenOptions } from '../contract'
import { reportsDamage } from '../reportsDamage'

/** A file by the name that the browser keeps it under. */
export type StoredFile = { dbFilename: string; cacheSizeKb?: number }

type Connections = ReturnType<WASQLiteOpenFactory['openConnection']>
type WorkerStart = (options: { worker?: unknown }) => Worker | SharedWorker

// The build copies the engine's worker there; a bundler can't follow it into a thread of its own.
export const WORKER = '/@powersync/worker.js'
// The engine's own rule. On phones and in Safari each tab has a worker and a connection of its own.
export const TABS_SHARE =
  'SharedWorker' in globalThis &&
  !/Android|iPhone|iPod|iPad/i.test(navigator.userAgent) &&
  !('safari' in globalThis)
export const logger = createConsoleLogger({ minLevel: LogLevels.error })

/** Storage that is blocked fails at once each time, and is to be told. */
const MOST_TRIES = 3
const PAUSE_MS = 1000

const ahead = new Map<string, Connections>()

/**
 * Starts a file's worker and has it load the engine, which is most of the time that opening takes.
 * No statement runs until somebody opens the file, and is given this connection.
 */
export function connectAhead(file: StoredFile): void {
  const connections = connect(file)
  ahead.set(file.dbFilename, connections)
  connections.catch(() => ahead.delete(file.dbFilename)) // whoever opens it tries again
}

/** The line may lose a part of the engine. It is asked for again as soon as the server can be reached. */
async function connect(file: StoredFile, tries = 1): Connections {
  const lost = Promise.withResolvers<never>()
  let worker: Worker | SharedWorker | undefined
  const startWorker: WorkerStart = (options) => {
    options.worker = WORKER // the engine hands its options on to another thread, which takes no function
    const name = `${TABS_SHARE ? 'shared-' : ''}powersync-${file.dbFilename}`
    worker = new (TABS_SHARE ? SharedWorker : Worker)(WORKER, { name, type: 'module' })
    // @powersync/web 2.4.2 would wait for its answer for ever. Once `e2e/startPage.test.ts` passes
    // without this, it can go.
    worker.addEventListener('error', () => lost.reject(new Error('The database worker is lost.')))
    return worker
  }
  try {
    const factory = new WASQLiteOpenFactory(optionsOf(file, startWorker))
    return await Promise.race([factory.openConnection(), lost.promise])
  } catch (error) {
    if (worker instanceof Worker) worker.terminate()
    if (tries === MOST_TRIES || reportsDamage(error)) throw error
    await untilReachable()
    return connect(file, tries + 1)
  }
}

async function untilReachable(): Promise<void> {
  const isReachable = () =>
    fetch(WORKER, { method: 'HEAD', cache: 'no-store' }).then(
      () => true,
      () => false,
    )
  while (!(await isReachable())) await new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
}

export class PreparedConnectionFactory extends WASQLiteOpenFactory {
  readonly #file: StoredFile
  readonly #prepare: SqlOpenOptions['initializeConnection']

  constructor(file: StoredFile, prepare: SqlOpenOptions['initializeConnection']) {
    super(optionsOf(file))
    this.#file = file
    this.#prepare = prepare
  }

  override async openConnection() {
    const { dbFilename } = this.#file
    const waiting = ahead.get(dbFilename)
    ahead.delete(dbFilename)
    const connections = await (waiting ?? connect(this.#file))
    const prepare = this.#prepare
    if (!prepare) return connections
    try {
      await connections.writer.writeLock((connection) => prepare(connection))
      return connections
    } catch (error) {
      // Nothing else refers to this connection, so the worker would keep it open for ever.
      await connections.writer.close()
      throw error
    }
  }
}

const optionsOf = (
  { dbFilename, cacheSizeKb }: StoredFile,
  worker: string | WorkerStart = WORKER,
) => ({
  logger,
  open: {
    dbFilename,
    enableMultiTabs: TABS_SHARE,
    ...(cacheSizeKb ? { cacheSizeKb } : {}),
    // Besides the slower pool of file handles it is the only storage that can attach a second file.
    vfs: WASQLiteVFS.IDBBatchAtomicVFS,
    worker,
  },
})
