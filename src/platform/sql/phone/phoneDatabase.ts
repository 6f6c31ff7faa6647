import type {
  BasePowerSyncDatabaseOptions,
  DBAdapter,
  PowerSyncBackendConnector,
} from '@powersync/common'
import {
  AbstractRemote,
  AbstractStreamingSyncImplementation,
  BasePowerSyncDatabase,
  LockType,
  Mutex,
  type CreateSyncImplementationOptions,
  type FetchOptions,
  type LockOptions,
} from '@powersync/shared-internals'
import { fetch } from 'expo/fetch'

type Options = BasePowerSyncDatabaseOptions & { opened: DBAdapter }

/**
 * The sync engine on a phone. Its maker's package for phones can neither prepare a connection nor
 * request checkpoints yet; once it can, this folder can go.
 */
export class PhoneDatabase extends BasePowerSyncDatabase<Options> {
  protected async _initialize(): Promise<void> {}

  protected openDBAdapter(): DBAdapter {
    return this.options.opened
  }

  protected generateSyncStreamImplementation(
    connector: PowerSyncBackendConnector,
    options: CreateSyncImplementationOptions,
  ): PhoneSync {
    const remote = new PhoneRemote(connector, this.logger)
    return new PhoneSync({ ...this.commonSyncOptions(connector, options), remote })
  }
}

class PhoneRemote extends AbstractRemote {
  protected fetch({ resource, request }: FetchOptions): Promise<Response> {
    // Unlike React Native's own, this one hands out a body while it is still arriving.
    return fetch(resource, request as Parameters<typeof fetch>[1]) as unknown as Promise<Response>
  }

  protected loadWebSocketSupport(): Promise<never> {
    return Promise.reject(new Error('The sync stream runs over HTTP.'))
  }
}

type Locks = Record<LockType, Mutex>
const locksByDatabase = new Map<string | undefined, Locks>()

class PhoneSync extends AbstractStreamingSyncImplementation {
  /** Shared by all connections to one database: a new one waits until the old one has let go. */
  obtainLock<T>({ type, callback, signal }: LockOptions<T>): Promise<T> {
    const { identifier } = this.options
    let locks = locksByDatabase.get(identifier)
    if (!locks) {
      locks = { [LockType.CRUD]: new Mutex(), [LockType.SYNC]: new Mutex() }
      locksByDatabase.set(identifier, locks)
    }
    return locks[type].runExclusive(callback, signal)
  }
}
