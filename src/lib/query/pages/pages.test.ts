/*
 * Runs windows, lists and pull streams against a real query client, with mocked reads that record
 * what was asked for. The window tests share a source of four numbered pages that holds two at a
 * time. The stream tests use a feed that holds one page and counts upward. Each test starts with
 * its own session client, so neither pages nor contracts carry over.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createSessionQueryClient } from '../accountSession'
import { createPullPages } from './createPullPages'
import { createQueryPages } from './createQueryPages'
import { createQueryWindow } from './createQueryWindow'

beforeEach(() => void createSessionQueryClient())

const fault = (code: string) => ({ fault: { code } })
/**
 * The counterpart for toThrow, which needs a matcher in order to compare just the code.
 */
const throwsFault = (code: string) =>
  expect.objectContaining({ fault: expect.objectContaining({ code }) })

describe('a window', () => {
  /** Pages 0 to 3, each holding its own number. Reading begins at 1. */
  function numbers() {
    const read = vi.fn(async (page: number) => page)
    const source = {
      queryKey: ['numbers'],
      queryFn: ({ pageParam }: { pageParam: number }) => read(pageParam),
      initialPageParam: 1,
      maxPages: 2,
      getNextPageParam: (page: number) => (page < 3 ? page + 1 : null),
      getPreviousPageParam: (page: number) => (page > 0 ? page - 1 : null),
    }
    const open = (retentionKey = ['a']) =>
      createQueryWindow(source, (page) => [page], 'unknown', { retentionKey })
    const window = open()
    const held = () => window.snapshot().data?.value.flatMap(({ items }) => items)
    return { read, source, open, window, held }
  }

  it('moves in both directions, drops the other end, and asks for nothing past an end', async () => {
    const { window, read, held } = numbers()
    await window.refresh()
    await window.next()
    // Holding at most two pages, the window goes from [1, 2] to [2, 3]. Page 3 has no next cursor,
    // so the step after it returns null without a read.
    expect(await window.next()).toMatchObject({ items: [3], nextCursor: null, previousCursor: 2 })
    expect(held()).toEqual([2, 3])
    expect(window.snapshot()).toMatchObject({ next: 'end', previous: 'available' })
    expect(await window.next()).toBeNull()
    await window.previous()
    await window.refresh()
    expect(held()).toEqual([1, 2])
    // One read for the first refresh, then 2 and 3 going forward, 1 going back, and 1 and 2 again
    // for the last refresh. The null step adds none.
    expect(read.mock.calls.flat()).toEqual([1, 2, 3, 1, 1, 2])
    expect(window.snapshot()).toBe(window.snapshot())
  })

  it('joins a move in the same direction, and refuses any other', async () => {
    const { window, read } = numbers()
    await window.refresh()
    // An async call runs up to its first await at once, so the first next is already fetching when
    // the calls after it look at the query.
    const moves = [window.next(), window.next()]
    const others = [window.previous(), window.refresh()]
    expect(window.snapshot()).toMatchObject({ loadingNext: true, activity: 'idle' })
    for (const other of others) await expect(other).rejects.toMatchObject(fault('pages-busy'))
    await Promise.all(moves)
    // One read for the refresh and one that both moves shared.
    expect(read).toHaveBeenCalledTimes(2)
  })

  it('keeps its pages when a further one fails, and blames that direction alone', async () => {
    const { window, read, held } = numbers()
    await window.refresh()
    // Page 1 is already held, so this rejection meets the read of page 2.
    read.mockRejectedValueOnce(new Error('broken'))
    await expect(window.next()).rejects.toMatchObject(fault('read-failed'))
    expect(held()).toEqual([1])
    expect(window.snapshot()).toMatchObject({
      error: null,
      previousError: null,
      nextError: { code: 'read-failed' },
    })
  })

  it('starts over for its subscriber after a reset', async () => {
    const { window, held } = numbers()
    const stop = window.subscribe(() => {})
    // The source is enabled, so subscribing alone brings the first page.
    await expect.poll(held).toEqual([1])
    await window.next()
    window.reset()
    // The pages are gone as soon as reset returns. The new read starts in a microtask and brings
    // back page 1, not the two pages held before.
    expect(held()).toBeUndefined()
    await expect.poll(held).toEqual([1])
    stop()
  })

  it('is the one contract of its query', () => {
    const { window, open, source } = numbers()
    expect(open()).toBe(window)
    expect(() => open(['b'])).toThrow(throwsFault('page-view-conflict'))
    // The same key under another kind of contract. The window's entry is still there, so its kind
    // is compared.
    expect(() => createQueryPages(source, (page) => [page])).toThrow(
      throwsFault('page-kind-conflict'),
    )
  })

  it('closes with its session', async () => {
    const { window } = numbers()
    await window.refresh()
    // Replaces the session's client. The window keeps the old one, whose entry still has its page,
    // yet the snapshot no longer shows it.
    createSessionQueryClient()
    expect(window.snapshot()).toMatchObject({ availability: 'closed', data: null, next: 'unknown' })
    await expect(window.next()).rejects.toMatchObject({ fault: { category: 'session-ended' } })
  })

  it('fails on a page without a list of items', async () => {
    // Needs a key of its own: numbers() has already opened a window on ['numbers'], and a plain
    // list there would be a kind conflict.
    const pages = createQueryPages(
      { ...numbers().source, queryKey: ['other'] },
      () => null as never,
    )
    // With no page held, next reads the first one, and the item check inside the query function
    // rejects it.
    await expect(pages.next()).rejects.toMatchObject(fault('invalid-page-items'))
  })
})

describe('a pull stream', () => {
  function stream() {
    const read = vi.fn(async ({ mode }: { mode: string }, at: number, _signal: AbortSignal) => ({
      mode,
      at,
    }))
    const pages = createPullPages(['feed'], {
      initialCursor: 0,
      nextCursor: ({ at }) => at + 1,
      maxPages: 1,
      items: (page) => [page],
      read,
      priority: () => 'current',
    })
    // Starts no read, but keeps the entry alive between pulls, as its gcTime is 0.
    pages.subscribe(() => {})
    return { pages, read }
  }

  it('reads each page with the input of its pull, one input at a time', async () => {
    const { pages, read } = stream()
    const plan = { mode: 'plan' }
    const pulls = [pages.pull(plan), pages.pull(plan)]
    // Equal in content to the running input but another object, so it doesn't join.
    await expect(pages.pull({ mode: 'plan' })).rejects.toMatchObject(fault('pull-busy'))
    await Promise.all(pulls)
    // The first pull read at 0, so this one goes on at 0 + 1. The two joined pulls made one read,
    // which leaves two in all.
    expect((await pages.pull({ mode: 'extra' }))?.items).toEqual([{ mode: 'extra', at: 1 }])
    expect(read).toHaveBeenCalledTimes(2)
  })

  it('stays where it was when a pull is cancelled', async () => {
    const { pages, read } = stream()
    await pages.pull({ mode: 'plan' })
    // Cancels the stream from inside its own read, then fails with the reason the signal carries.
    read.mockImplementationOnce(async (_input, _at, signal) => {
      pages.cancelPending()
      throw signal.reason
    })
    await expect(pages.pull({ mode: 'plan' })).rejects.toMatchObject(fault('source-cancelled'))
    // The cancelled pull was aimed at position 1 and did not use it up, so the next pull reads
    // there.
    expect((await pages.pull({ mode: 'plan' }))?.detail.at).toBe(1)
  })
})
