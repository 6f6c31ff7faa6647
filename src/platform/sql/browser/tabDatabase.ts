import { PowerSyncDatabase, type SyncOptions } from '@powersync/web'
import type { SqlDatabase } from '../contract'

type Connector = Parameters<SqlDatabase['connect']>[0]
type ClearOptions = Parameters<SqlDatabase['disconnectAndClear']>[0]

/**
 * The tabs of a browser share one connection to the sync service, and the engine would end it for
 * all of them as soon as one is hidden. Each tab that wants it holds a lock, and the last one to let
 * go ends it.
 */
export class TabDatabase extends PowerSyncDatabase {
  readonly #lockName: string
  #wanted: Promise<() => Promise<void>> | undefined

  constructor(
    options: ConstructorParameters<typeof PowerSyncDatabase>[0],
    { fileName }: { fileName: string },
  ) {
    super(options)
    this.#lockName = `sync-wanted-${fileName}`
  }

  override async connect(connector: Connector, options?: SyncOptions): Promise<void> {
    this.#wanted ??= holdTogether(this.#lockName)
    await this.#wanted
    await super.connect(connector, options)
  }

  override async disconnect(): Promise<void> {
    const letGo = await this.#wanted
    this.#wanted = undefined
    await letGo?.()
    // A tab that wants to connect meanwhile waits until this is over.
    await navigator.locks.request(this.#lockName, { ifAvailable: true }, async (lock) => {
      if (lock) await super.disconnect()
    })
  }

  /** Disconnects first, so that no synced rows arrive while the data is being deleted. */
  override async disconnectAndClear(options?: ClearOptions): Promise<void> {
    await super.disconnect()
    await super.disconnectAndClear(options)
  }
}

/** Holds a lock that others may hold too, until the returned function is called. */
function holdTogether(name: string): Promise<() => Promise<void>> {
  return new Promise((resolve, reject) => {
    const held: Promise<void> = navigator.locks.request(
      name,
      { mode: 'shared' },
      () =>
        new Promise<void>((release) => {
          resolve(() => {
            release()
            return held
          })
        }),
    )
    held.catch(reject)
  })
}
