import {
  hashKey,
  type InfiniteData,
  type Query,
  type QueryCacheNotifyEvent,
  type QueryClient,
} from '@tanstack/react-query'
import { utf8Length } from '@/lib/utf8Length'
import { asRecord } from '@/lib/valueChecks'
import { cachePolicy } from './cachePolicy'
import {
  fittingEntries,
  listSnapshotItem,
  readEntries,
  type ListSnapshotEntry,
  type ListSnapshotItem,
  type WriteMark,
} from './listSnapshotItem'

/** Marks a list query whose first page is kept for the next start. */
export function listSnapshotMeta(key: readonly unknown[], infinite = false) {
  return { listSnapshot: { key, infinite } }
}

export type ListSnapshotScope = {
  namespace: string
  accountId: string | null
  sessionId: string | null
  /** Lists hold texts in the interface language, so another language's are of no use. */
  language: string
}

export type ListSnapshotObserver = {
  /** Resolves once the stored lists are back. Never fails. */
  ready: Promise<void>
  flush(): Promise<void>
  dispose(): void
}

/** Keeps the lists that are shown, and puts them back into their queries after the next start. */
export function observeListSnapshots(
  client: QueryClient,
  { namespace, accountId, sessionId, language }: ListSnapshotScope,
): ListSnapshotObserver {
  if (!accountId || !sessionId) {
    return { ready: Promise.resolve(), flush: () => Promise.resolve(), dispose() {} }
  }
  return new Observer(client, { namespace, accountId, sessionId, language })
}

export async function clearListSnapshots(namespace: string, accountId: string): Promise<void> {
  const item = listSnapshotItem(namespace, accountId)
  item.startEpoch()
  for (const observer of liveObservers.get(item) ?? []) observer.clear()
  await item.remove()
}

/** What the stored lists of an account take up. */
export async function listSnapshotBytes(namespace: string, accountId: string): Promise<number> {
  return utf8Length((await listSnapshotItem(namespace, accountId).readInTurn()) ?? '')
}

const liveObservers = new WeakMap<ListSnapshotItem, Set<Observer>>()

class Observer implements ListSnapshotObserver {
  readonly ready: Promise<void>
  readonly #client: QueryClient
  readonly #scope: ListSnapshotScope & { accountId: string }
  readonly #item: ListSnapshotItem
  readonly #memoryKey: readonly unknown[]
  readonly #unsubscribe: () => void
  /** Queries from before the last clear. Storing their lists would bring back what was cleared. */
  #cleared = new WeakSet<Query>()
  #epoch: number
  #changed = false
  #disposed = false
  #waiting = false
  #prepared: (() => Promise<void>) | undefined

  constructor(client: QueryClient, scope: ListSnapshotScope & { accountId: string }) {
    this.#client = client
    this.#scope = scope
    this.#item = listSnapshotItem(scope.namespace, scope.accountId)
    this.#epoch = this.#item.epoch
    const account = ['state-list-snapshot', scope.namespace, scope.accountId]
    this.#memoryKey = [...account, scope.language]
    // Snapshots stay in memory until they are trimmed, also when no list uses them.
    client.setQueryDefaults(account, {
      gcTime: Infinity,
      structuralSharing: false,
      meta: { languageIndependent: true },
    })
    const live = liveObservers.get(this.#item) ?? new Set()
    // The screens of a new language draw before those of the old one have let go of their observer.
    for (const outgoing of live) if (outgoing.#client === client) outgoing.dispose()
    liveObservers.set(this.#item, live.add(this))
    const start = this.#item.markNow()
    this.#unsubscribe = client.getQueryCache().subscribe((event) => this.#observe(event))
    this.ready = this.#restore(start)
  }

  async flush(): Promise<void> {
    await this.ready
    if (!this.#changed || this.#epoch !== this.#item.epoch) return
    // The client is emptied when its session or all screens go, and then knows less than the item.
    if (this.#entries().length === 0) return
    this.#changed = false
    await this.#prepareWrite()()
  }

  dispose(): void {
    if (this.#disposed) return
    this.#disposed = true
    this.#unsubscribe()
    void this.flush()
    liveObservers.get(this.#item)?.delete(this)
  }

  clear(): void {
    this.#epoch = this.#item.epoch
    this.#changed = false
    const { namespace, accountId } = this.#scope
    this.#client.removeQueries({ queryKey: ['state-list-snapshot', namespace, accountId] })
    this.#cleared = new WeakSet(this.#client.getQueryCache().getAll())
  }

  async #restore(start: WriteMark): Promise<void> {
    const { accountId: account, language } = this.#scope
    const entries = await this.#item
      .read()
      .then((text) => (text === null ? [] : readEntries(text, { account, language })))
      .catch(() => null)
    // An item that can't be read now won't be readable next time either.
    if (!entries) this.#item.removeUnlessNewer(start).catch(() => {})
    else if (this.#item.epoch === start.epoch) entries.forEach((entry) => this.#remember(entry))
    if (this.#disposed) return
    for (const query of this.#client.getQueryCache().getAll()) this.#fill(query)
  }

  #observe(event: QueryCacheNotifyEvent): void {
    if (event.type === 'added') this.#fill(event.query)
    if (event.type === 'updated' && event.action.type === 'success') this.#keep(event.query)
  }

  #listOf(query: Query): { key: readonly unknown[]; infinite: boolean } | undefined {
    const [, accountId, sessionId] = query.queryKey
    const ours = accountId === this.#scope.accountId && sessionId === this.#scope.sessionId
    if (!ours || this.#disposed || this.#cleared.has(query)) return undefined
    return (query.meta as Partial<ReturnType<typeof listSnapshotMeta>> | undefined)?.listSnapshot
  }

  /** Shows a list as it was, to be fetched again as soon as a screen uses it. */
  #fill(query: Query): void {
    const list = this.#listOf(query)
    if (!list || query.state.data !== undefined) return
    const entry = this.#client.getQueryData<ListSnapshotEntry>(this.#entryKey(list.key))
    if (!entry) return
    if (list.infinite && !isPaged(entry.data)) {
      this.#client.removeQueries({ queryKey: this.#entryKey(list.key), exact: true })
      this.#writeSoon()
      return
    }
    query.setState({
      data: entry.data,
      dataUpdatedAt: 0,
      status: query.state.error ? 'error' : 'success',
      isInvalidated: true,
      dataUpdateCount: query.state.dataUpdateCount + 1,
    })
  }

  #keep(query: Query): void {
    const list = this.#listOf(query)
    const data = list?.infinite ? firstPage(query.state.data) : query.state.data
    if (!list || data === undefined) return
    const entry = { key: list.key, data, usedAt: Date.now() }
    this.#client.setQueryData(this.#entryKey(entry.key), entry)

    const entries = this.#entries()
    const kept = new Set(fittingEntries(entries))
    for (const { key } of entries.filter((each) => !kept.has(each))) {
      this.#client.removeQueries({ queryKey: this.#entryKey(key), exact: true })
    }
    this.#changed = true
    const epoch = this.#epoch
    void this.ready.then(() => {
      if (this.#changed && this.#epoch === epoch) this.#writeSoon()
    })
  }

  #remember(entry: ListSnapshotEntry): void {
    const key = this.#entryKey(entry.key)
    // What this run has shown since is newer than what was stored.
    if (this.#client.getQueryData(key) === undefined) {
      this.#client.setQueryData(key, entry, { updatedAt: entry.usedAt })
    }
  }

  #entryKey(listKey: readonly unknown[]): readonly unknown[] {
    return [...this.#memoryKey, hashKey(listKey)]
  }

  #entries(): ListSnapshotEntry[] {
    return this.#client
      .getQueriesData<ListSnapshotEntry>({ queryKey: this.#memoryKey })
      .flatMap(([, entry]) => entry ?? [])
  }

  /** Writes after a delay. Of the writes prepared meanwhile, only the latest is carried out. */
  #writeSoon(): void {
    this.#prepared = this.#prepareWrite()
    if (this.#waiting) return
    this.#waiting = true
    setTimeout(() => {
      this.#waiting = false
      void this.#prepared?.()
    }, cachePolicy.listSnapshots.writeDelayMs)
  }

  #prepareWrite(): () => Promise<void> {
    const { accountId: account, language } = this.#scope
    const record = {
      version: 1,
      account,
      language,
      entries: fittingEntries(this.#entries()),
    } as const
    const mark = this.#item.mark()
    return () => this.#item.write(record, mark).catch(() => {}) // the next change writes again
  }
}

function isPaged(data: unknown): boolean {
  const { pages, pageParams } = asRecord(data)
  return (
    Array.isArray(pages) &&
    Array.isArray(pageParams) &&
    pages.length === pageParams.length &&
    pages.every((page) => page != null)
  )
}

/** Undefined for a list that was opened further down: the next start begins at its top. */
function firstPage(data: unknown): InfiniteData<unknown> | undefined {
  const { pages, pageParams } = data as InfiniteData<unknown>
  if (pages.length === 0 || (pageParams[0] ?? 0) !== 0) return undefined
  return { pages: pages.slice(0, 1), pageParams: pageParams.slice(0, 1) }
}
