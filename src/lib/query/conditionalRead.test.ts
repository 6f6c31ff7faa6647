/*
 * Runs conditional reads through a real query client, with the device cache and the server
 * replaced by in-memory fakes, to pin down when a stored document is shown, replaced or left
 * alone. Each test chooses what is stored and what the server answers, reads, and then checks the
 * outcome against the tag that was sent or the entries that were written.
 */
import { describe, expect, it, vi } from 'vitest'
import { createQueryClient } from './createQueryClient'
import { conditionalReadQuery, type ConditionalCacheEntry } from './conditionalRead'

type Entry = ConditionalCacheEntry<string>

function setUp(stored: Entry | null | Error, answer: { value: unknown; etag?: string } | null) {
  const client = createQueryClient()
  const written: (Entry | null)[] = []
  const fetch = vi.fn(async (_etag: string | undefined) => answer)
  const query = conditionalReadQuery({
    key: ['document'],
    cache: {
      async get() {
        if (stored instanceof Error) throw stored
        return stored
      },
      set: (entry) => ({ commit: async () => void written.push(entry) }),
    },
    fetch,
    decode(value) {
      if (typeof value !== 'string') throw new Error('Not a text.')
      return value
    },
  })
  return {
    client,
    query,
    fetch,
    written,
    read: () => client.fetchQuery({ ...query, retry: false }),
  }
}

const kept: Entry = { value: 'old', etag: '"1"', cacheVersion: 1 }

describe('a document with an entity tag', () => {
  it('is shown from the device while the newer one is under way, and then replaced there', async () => {
    const { client, query, fetch, written, read } = setUp(kept, null)
    const answer = Promise.withResolvers<{ value: string; etag: string }>()
    fetch.mockReturnValue(answer.promise)
    const reading = read()
    // The stored value comes from an asynchronous cache read, so the state has to be polled. An
    // update time of 0 marks it as stale.
    await expect
      .poll(() => client.getQueryState(query.queryKey))
      .toMatchObject({ data: 'old', dataUpdatedAt: 0 })
    answer.resolve({ value: 'new', etag: '"2"' })
    expect(await reading).toBe('new')
    expect(fetch).toHaveBeenCalledWith('"1"', expect.anything())
    expect(written).toEqual([{ value: 'new', etag: '"2"', cacheVersion: 1 }])
  })

  it('stays as it is when the server knows nothing newer', async () => {
    const { written, read } = setUp(kept, null)
    expect(await read()).toBe('old')
    // The loader hands back the very entry it was given, and only a different object is written.
    expect(written).toEqual([])
  })

  // None of these yields a tag: version 2 is not 1, and a failed read counts as nothing stored. A
  // null answer then confirms nothing, so the read fails.
  it.each([
    { stored: { ...kept, cacheVersion: 2 }, why: 'a stored one of another version' },
    { stored: new Error('unreadable'), why: 'a stored one that can’t be read' },
    { stored: null, why: 'nothing stored' },
  ])('is asked for in full with $why', async ({ stored }) => {
    const { fetch, read } = setUp(stored, null)
    await expect(read()).rejects.toThrow('Metadata returned 304 without a cached ETag.')
    expect(fetch).toHaveBeenCalledWith(undefined, expect.anything())
  })

  // Decoding throws before a new entry is built, so the write is never reached.
  it('is refused whole when it makes no sense, and the stored one stays', async () => {
    const { written, read } = setUp(kept, { value: 7 })
    await expect(read()).rejects.toThrow('Not a text.')
    expect(written).toEqual([])
  })
})
