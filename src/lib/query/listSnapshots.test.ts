/*
 * Plays successive runs of the application against one stored item, each run with a fresh query
 * client and its own observer, to pin down which lists survive a restart, how much is kept and
 * when it is written. Fake timers move the clock, so a delayed write goes out when a test advances
 * time. The bookkeeping for the item outlives a run, and a second start reads what the first one
 * wrote.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { keyValue } from '@/platform/key-value'
import { createQueryClient } from './createQueryClient'
import {
  clearListSnapshots,
  listSnapshotBytes,
  listSnapshotMeta,
  observeListSnapshots,
} from './listSnapshots'

/**
 * The account id is percent-encoded in the key, so the colon in user:anna becomes %3A.
 */
const storageKey = 'test:list-snapshots:v1:user%3Aanna'
const scope = { namespace: 'test', accountId: 'user:anna', sessionId: 's', language: 'en' }
const readItem = async () => JSON.parse((await keyValue.getItem(storageKey)) ?? 'null')

beforeEach(() => void vi.useFakeTimers())
// Observers are mostly left undisposed. The clear starts a new epoch, which voids any write they
// still have prepared.
afterEach(async () => {
  vi.useRealTimers()
  await clearListSnapshots('test', 'user:anna')
})

/** One run of the application, as far as lists are concerned. */
async function start(overrides: Partial<typeof scope> = {}) {
  const client = createQueryClient()
  const observer = observeListSnapshots(client, { ...scope, ...overrides })
  await observer.ready
  const list = (name: string, infinite = false) => ({
    queryKey: ['list', 'user:anna', 's', 0, name],
    meta: listSnapshotMeta(['library', name], infinite),
  })
  const show = async (name: string, data: unknown = name, infinite = false) => {
    await client.query({ ...list(name, infinite), queryFn: () => data, staleTime: 0 })
    // Use is stamped in whole milliseconds, so this step gives the next list a later stamp and
    // keeps the order by use definite.
    await vi.advanceTimersByTimeAsync(1)
  }
  // Building a query announces it to the observer, which fills it synchronously. The state read
  // here is what a screen would get before any fetch.
  const opened = (name: string, infinite = false) =>
    client.getQueryCache().build(client, list(name, infinite)).state
  return { client, observer, show, opened }
}

describe('the lists of the last run', () => {
  it('are back at once, and out of date', async () => {
    const { show } = await start()
    await show('vocabulary', ['犬'])
    await vi.advanceTimersByTimeAsync(100)
    const { opened } = await start()
    expect(opened('vocabulary')).toMatchObject({
      data: ['犬'],
      isInvalidated: true,
      status: 'success',
    })
    expect(opened('clips').data).toBeUndefined()
  })

  it('are not handed to the screens of another language', async () => {
    const { client, show, opened } = await start()
    await show('vocabulary', 'dog')
    // Only the list query goes. The English snapshot stays in this client's memory, under a key
    // that includes the language, so the Chinese observer doesn't find it.
    client.removeQueries({ queryKey: ['list'] })
    observeListSnapshots(client, { ...scope, language: 'zh-CN' })
    expect(opened('vocabulary').data).toBeUndefined()
  })

  it('are removed when they should have pages and have none', async () => {
    await (await start()).show('clips', ['a'])
    await vi.advanceTimersByTimeAsync(100)
    expect((await start()).opened('clips', true).data).toBeUndefined()
    await vi.advanceTimersByTimeAsync(100)
    // The unusable entry is dropped from memory and the rest written, even though nothing is left.
    // A flush would have skipped an empty set.
    expect((await readItem()).entries).toEqual([])
  })

  it('never replace what this run has fetched', async () => {
    const before = await start()
    await before.show('vocabulary', 'old')
    await before.observer.flush()

    const client = createQueryClient()
    const observer = observeListSnapshots(client, scope)
    const queryKey = ['list', 'user:anna', 's']
    // The query needs its meta before the data arrives, or the observer wouldn't recognise it as a
    // list. Nothing is awaited up to here, so the new data is remembered before the stored entry
    // is restored, which then gives way.
    client
      .getQueryCache()
      .build(client, { queryKey, meta: listSnapshotMeta(['library', 'vocabulary']) })
    client.setQueryData(queryKey, 'new')
    await observer.ready
    await observer.flush()
    expect(client.getQueryData(queryKey)).toBe('new')
    expect((await readItem()).entries).toMatchObject([{ data: 'new' }])
  })

  it.each([
    {
      why: 'another language',
      item: { version: 1, account: 'user:anna', language: 'zh-CN', entries: [] },
    },
    { why: 'another account', item: { version: 1, account: 'ben', language: 'en', entries: [] } },
    {
      why: 'another version',
      item: { version: 2, account: 'user:anna', language: 'en', entries: [] },
    },
    { why: 'no form at all', item: 'broken' },
  ])('are dropped when they are of $why', async ({ item }) => {
    // The last case is cut to a quote and two letters, which JSON can't parse. The others are
    // stored whole.
    await keyValue.setItem(
      storageKey,
      JSON.stringify(item).slice(0, item === 'broken' ? 3 : undefined),
    )
    await start()
    // Being ready doesn't wait for the removal, which is still in its queue.
    await vi.advanceTimersByTimeAsync(1)
    expect(await keyValue.getItem(storageKey)).toBeNull()
  })

  it('outlive the ordinary retention until their lists are opened', async () => {
    const { show } = await start()
    await show('vocabulary')
    await vi.advanceTimersByTimeAsync(100)
    const { opened, show: showNext } = await start()
    // Restored entries have an infinite retention time, so the wait doesn't collect them.
    await vi.advanceTimersByTimeAsync(300_000)
    await showNext('clips')
    expect(opened('vocabulary').data).toBe('vocabulary')
  })
})

describe('what is kept', () => {
  it('of a paged list is its first page, if it was opened at the top', async () => {
    const { show, observer } = await start()
    await show('clips', { pages: ['a', 'b'], pageParams: [0, 60] }, true)
    // Its first page starts at 60 and not at 0, so the list isn't kept.
    await show('vocabulary', { pages: ['c'], pageParams: [60] }, true)
    await observer.flush()
    expect((await readItem()).entries).toMatchObject([
      { key: ['library', 'clips'], data: { pages: ['a'], pageParams: [0] } },
    ])
  })

  // The loop shows 21 lists, 0 to 20. Newest come first, so list 0 falls out and list 1 is last.
  it('are the last 20 lists', async () => {
    const { show, observer } = await start()
    for (let index = 0; index <= 20; index += 1) await show(`list ${index}`)
    await observer.flush()
    const names = (await readItem()).entries.map(({ data }: { data: string }) => data)
    expect(names).toHaveLength(20)
    expect([names[0], names[19]]).toEqual(['list 20', 'list 1'])
  })

  // Counting from the newest, c and b make a little over 800,000 characters. Adding a would pass
  // 1,200,000.
  it('are lists that together hold at most a million characters', async () => {
    const { show, observer } = await start()
    for (const name of ['a', 'b', 'c']) await show(name, name.repeat(400_000))
    await observer.flush()
    const first = (await readItem()).entries.map(({ data }: { data: string }) => data[0])
    expect(first).toEqual(['c', 'b'])
  })

  it('is written once for a burst of changes', async () => {
    const { show } = await start()
    const write = vi.spyOn(keyValue, 'setItem')
    // The first change starts the timer. The later two only replace the prepared write, so the one
    // that runs holds all three lists.
    for (const name of ['a', 'b', 'c']) await show(name)
    await vi.advanceTimersByTimeAsync(100)
    expect(write).toHaveBeenCalledTimes(1)
    expect((await readItem()).entries).toHaveLength(3)
    write.mockRestore()
  })
})

describe('a clear', () => {
  it('takes a waiting write with it, and the lists on the screen as well', async () => {
    const { show, opened, client } = await start()
    await show('vocabulary')
    await clearListSnapshots('test', 'user:anna')
    await show('vocabulary', 'again')
    await vi.advanceTimersByTimeAsync(200)
    expect(await keyValue.getItem(storageKey)).toBeNull()

    // The clear bars the queries that existed then, which is why showing one again stored nothing.
    // A query built afterwards is a new object and is kept again.
    client.removeQueries()
    expect(opened('vocabulary').data).toBeUndefined()
    await show('vocabulary', 'opened later')
    await vi.advanceTimersByTimeAsync(200)
    expect((await readItem()).entries).toMatchObject([{ data: 'opened later' }])
  })
})

it('leaves the item of the next language alone when the last one ends late', async () => {
  const english = await start()
  await english.show('vocabulary', 'in English')
  english.observer.dispose()
  const chinese = await start({ language: 'zh-CN' })
  await chinese.show('vocabulary', '中文')
  await chinese.observer.flush()
  // The English run's timer may still fire here, but its write carries an older mark than the
  // Chinese one and is dropped.
  await vi.advanceTimersByTimeAsync(200)
  expect(await readItem()).toMatchObject({ language: 'zh-CN', entries: [{ data: '中文' }] })
})

it('measures the item in bytes', async () => {
  await keyValue.setItem(storageKey, '"犬𠮟"')
  // Two quotes of one byte each, then a character of three bytes and one of four.
  await expect(listSnapshotBytes('test', 'user:anna')).resolves.toBe(2 + 3 + 4)
  await expect(listSnapshotBytes('test', 'ben')).resolves.toBe(0)
})

it('does nothing while signed out', async () => {
  const read = vi.spyOn(keyValue, 'getItem')
  const observer = observeListSnapshots(createQueryClient(), { ...scope, sessionId: null })
  await Promise.all([observer.ready, observer.flush()])
  observer.dispose()
  expect(read).not.toHaveBeenCalled()
  read.mockRestore()
})
