/*
 * Runs the dictionary store as a signed-in learner and checks what ends up in the database, mostly
 * with plain SQL. Requests can be held open with `holdRequest`, so that something happens while
 * they wait, or given a planned answer with `control.plan`. Spies on `contentApi` show how often
 * and with what the server is asked. Many expected lists name all stored rows, so these tests
 * count on an empty cache at their start.
 */
import { describe, expect, it, vi } from 'vitest'
import { dictionaryEntry } from '../../../local-services/content/dictionaryEntry.ts'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import {
  madeUpUuid,
  sampleWord,
  setUpSignedInLearner,
} from '../../../local-services/signedInLearner.ts'
import { contentApi } from '@/lib/app-api/appApi'
import { publicIdentity } from '@/lib/ids/publicIds'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { readDictionaryContent, searchDictionaryContent } from './dictionaryContent'
import type { DictionaryEntry } from './dictionaryEntry'
import { ensureOfficialWordbook } from './officialWordbooks'
import { retainStudyEntry, studyCacheUsage, trimStudyCache } from './studyCache'
import { ensureStudyEntries, refreshStudyEntry } from './studyEntries'
import { loadWordLookupFromSync } from './wordLookup'
import { writeStudyEntries } from './writeStudyEntries'

const learner = setUpSignedInLearner()
const entryOf = (text: string) => dictionaryEntry(sampleWord(text), 'en')
const [cat, dog, water, book] = [entryOf('猫'), entryOf('犬'), entryOf('水'), entryOf('本')]

const write = (...entries: DictionaryEntry[]) =>
  powerSyncDatabase.writeTransaction((tx) => writeStudyEntries(tx, entries, 'en'))
/**
 * SQLite sorts the words by code point, whatever column is read: 本, 水, 犬, 猫. The expected lists
 * below keep to this order.
 */
const stored = (column = 'word') =>
  learner.values(`SELECT ${column} FROM cache_study_entries ORDER BY word`)
/**
 * Calling the FTS5 table like a function is a MATCH. The table is contentless, so a row id is all
 * that a hit can give.
 */
const matches = (term: string) =>
  learner.values('SELECT rowid FROM dictionary_search_fts(?)', [term])

describe('entries', () => {
  it('are written and indexed only where they differ', async () => {
    await write(cat, dog)
    await powerSyncDatabase.execute("UPDATE cache_study_entries SET package_revision = 'r1'")
    // The term ends in the code point of 猫, U+732B. In the same way a009f20 stands for 鼠 and
    // a0072ac for 犬.
    const rows = await matches('a00732b')
    // The forms are emptied too, or 猫 could still be found through them. Only the id of the
    // changed cat comes back, since the dog is the same as before.
    expect(await write({ ...cat, word: '鼠', forms: [] }, dog)).toEqual([cat.id])
    expect(await stored('package_revision')).toEqual(['r1', 'r1'])
    // The old term is gone, and the new one leads to the same row id, because
    // `indexDictionaryEntries` keeps the id of an entry it already knows.
    expect([await matches('a00732b'), await matches('a009f20')]).toEqual([[], rows])
  })

  it('are fetched 200 at a time, when they have no gloss', async () => {
    await write(cat, { ...dog, gloss: '' })
    const requests = vi.spyOn(contentApi, 'entries')
    const unknown = Array.from({ length: 449 }, (_, index) => madeUpUuid(index))
    await ensureStudyEntries([cat.id, dog.id, dog.id, ...unknown], 'en')
    // The cat has a gloss and isn't asked for, and the dog counts once though it is named twice: 1
    // + 449 = 450 ids, in requests of 200, 200 and 50.
    expect(requests.mock.calls.map(([ids]) => ids.length)).toEqual([200, 200, 50])
    expect(await stored('gloss')).toEqual([dog.gloss, cat.gloss])
    // The dog has only just been fetched, so the refresh succeeds without a fourth request.
    expect(await refreshStudyEntry(dog.id, 'en')).toBe(true)
    expect(requests).toHaveBeenCalledTimes(3)
  })

  it('are not written for a learner who has signed out meanwhile', async () => {
    const request = learner.holdRequest('/entries')
    // The expectation is attached before the request is let go, so the rejection never goes
    // unhandled.
    const failed = expect(ensureStudyEntries([cat.id], 'en')).rejects.toThrow()
    await request.arrived
    await learner.signOut()
    // Signing in again must not help: the request belongs to the session that has ended.
    await learner.signIn()
    request.release()
    await failed
    expect(await stored()).toEqual([])
  })

  it('are not refreshed over what was written during the request', async () => {
    const request = learner.holdRequest('/entries')
    const refreshing = refreshStudyEntry(cat.id, 'en')
    await request.arrived
    await write({ ...cat, gloss: 'newer' })
    request.release()
    await refreshing
    expect(await stored('gloss')).toEqual(['newer'])
  })

  it('come without one that can not be stored', async () => {
    const broken = { ...dog, senses: [{ ...dog.senses[0], gloss: [] }] }
    const request = { text: 'pet', supportLanguage: 'en', count: 15 }
    const hits = [{ entry: broken }, { entry: cat }]
    // One answer serves both calls: the search reads its hits, and the request for entries reads
    // its entries. The dog's sense has an empty list of glosses, and this drops the dog alone, not
    // the whole answer.
    const json = { ...request, revision: 4, entries: [broken, cat], hits }
    learner.control.plan({ path: '/v1/*', status: 200, json, times: 2 })
    expect((await searchDictionaryContent(request)).hits).toEqual([{ entry: cat }])
    await ensureStudyEntries([dog.id, cat.id], 'en')
    expect(await stored()).toEqual([cat.word])
  })

  it('are refused when they answer another question', async () => {
    const answer = (json: object) => learner.control.plan({ path: '/v1/*', status: 200, json })
    // Each case spoils one thing in a good answer: another language, an entry that wasn't asked
    // for, the same entry twice.
    for (const wrong of [
      { supportLanguage: 'zh-CN' },
      { entries: [dog] },
      { entries: [cat, cat] },
    ]) {
      answer({ supportLanguage: 'en', entries: [cat], ...wrong })
      await expect(readDictionaryContent([cat.id], 'en')).rejects.toThrow(
        'Invalid dictionary response.',
      )
    }
    const request = { text: 'Cat', supportLanguage: 'en', count: 15 }
    // The text must come back exactly, so 'cat' is no answer to 'Cat'. An older revision and a
    // repeated hit are refused as well.
    for (const wrong of [
      { text: 'cat' },
      { revision: 3 },
      { hits: [{ entry: cat }, { entry: cat }] },
    ]) {
      answer({ ...request, revision: 4, hits: [], ...wrong })
      await expect(searchDictionaryContent(request)).rejects.toThrow(
        'Invalid dictionary search response.',
      )
    }
  })
})

describe('trimming', () => {
  it('removes the least recently used until the rest fits', async () => {
    await write(cat, dog, water)
    const lastUsed = (id: string, ago: number) =>
      powerSyncDatabase.execute(
        'UPDATE content_cache_entries SET fetched_at = ? WHERE key GLOB ?',
        [Date.now() - ago, `*${id}`],
      )
    await lastUsed(cat.id, 400_000)
    await lastUsed(dog.id, 200_000)
    await write(cat, dog) // counts as a use of the cat; the dog's is too soon after the last
    const { bytes } = await studyCacheUsage()
    // The limit is one byte below the total, so removing a single entry is enough. After the
    // second write the dog is the oldest, at 200 seconds, and it goes.
    const removed = await trimStudyCache(bytes - 1)
    expect(await stored()).toEqual(['水', '猫'])
    expect((await studyCacheUsage()).bytes).toBe(bytes - removed)
    // The terms must go with the row, or a search would lead to an entry that is no longer there.
    expect(await matches('a0072ac')).toEqual([])
  })

  it('spares what is saved, retained or kept', async () => {
    await write(cat, dog, water, book)
    await powerSyncDatabase.execute(
      "INSERT INTO vocabulary_saves (id, identity_id) VALUES ('s', ?)",
      [cat.id],
    )
    // The public and the plain form of an id hold the same entry, and each hold has its own
    // release. After the first release the dog is still held.
    const [release, releaseAgain] = [
      retainStudyEntry(publicIdentity(dog.id)),
      retainStudyEntry(dog.id),
    ]
    release()
    const { reclaimableBytes } = await studyCacheUsage([water.id])
    // With a limit of 0 all that may go does go. Only the book is unprotected, so its size is both
    // the estimate and the result. The estimate has to be read before the trim.
    expect(await trimStudyCache(0, [water.id])).toBe(reclaimableBytes)
    expect(await stored()).toEqual(['水', '犬', '猫'])
    releaseAgain()
    await trimStudyCache(0)
    expect(await stored()).toEqual(['猫'])
  })
})

describe('an official wordbook', () => {
  const { id, wordIds } = loadContent().books.find(({ level }) => level === 'N5')!
  const members = () => learner.values('SELECT identity_id FROM cache_study_members')
  const path = `/v1/content/wordbooks/${id}`

  it('is installed once, and then only asked whether it has changed', async () => {
    const requests = vi.spyOn(contentApi, 'wordbook')
    await Promise.all([ensureOfficialWordbook(id, 'en'), ensureOfficialWordbook(id, 'en')])
    await ensureOfficialWordbook(id, 'zh-CN')
    // The two calls made together share one request. The call for the other language sends the
    // known tag, learns that the list is unchanged, and fetches only the words.
    expect(requests.mock.settledResults.map(({ value }) => value.kind)).toEqual([
      'snapshot',
      'unchanged',
    ])
    expect(new Set(await members())).toEqual(new Set(wordIds))
    await trimStudyCache(0)
    // Both languages have a row for each word, and membership protects them all from a trim to 0.
    expect(await stored()).toHaveLength(2 * wordIds.length)
  })

  it('stays as it was when the new list is unusable', async () => {
    await ensureOfficialWordbook(id, 'en')
    // The first id is well formed but has no entry, so it fails once the entries were asked for.
    // The second is in public form, which `decodeSnapshot` refuses before that.
    for (const [word, message] of [
      [madeUpUuid(1), 'The wordbook is missing dictionary entries.'],
      [publicIdentity(cat.id), 'Invalid wordbook response.'],
    ]) {
      const value = { wordbookId: id, identityIds: [word] }
      vi.spyOn(contentApi, 'wordbook').mockResolvedValue({ kind: 'snapshot', value, etag: '"2"' })
      await expect(ensureOfficialWordbook(id, 'en')).rejects.toThrow(message)
    }
    expect(await members()).toHaveLength(wordIds.length)
  })

  it('is complete with a word that has no gloss in this language', async () => {
    const fetchEntries = contentApi.entries
    vi.spyOn(contentApi, 'entries').mockImplementation(async (...asked) => {
      const answer = (await fetchEntries(...asked)) as { entries: DictionaryEntry[] }
      const entries = answer.entries.map((entry) =>
        entry.id === wordIds[0] ? { ...entry, gloss: null } : entry,
      )
      return { ...answer, entries }
    })
    await ensureOfficialWordbook(id, 'en')
    // Neither call may throw. The second finds the list unchanged, and a word without a gloss must
    // not count as missing.
    await ensureOfficialWordbook(id, 'en')
  })

  it('keeps its words through a trim that comes while it is installed', async () => {
    const fetchEntries = contentApi.entries
    vi.spyOn(contentApi, 'entries').mockImplementation(async (...asked) => {
      // Trims before each fetch, while the list isn't stored yet. Only the hold that `install`
      // takes on the words protects those already in the cache.
      await trimStudyCache(0)
      return fetchEntries(...asked)
    })
    await write(cat)
    await ensureOfficialWordbook(id, 'en')
    expect(await members()).toHaveLength(wordIds.length)
  })

  it('serves while the server is away, until it is retired', async () => {
    await ensureOfficialWordbook(id, 'en')
    learner.control.plan({ path, status: 500 })
    await ensureOfficialWordbook(id, 'en')
    learner.control.plan({ path, status: 404, json: { code: 'RESOURCE_NOT_FOUND' } })
    await ensureOfficialWordbook(id, 'en')
    expect(await members()).toEqual([])
    learner.control.plan({ path, status: 500 })
    // The same failure was tolerated above. Now the list is gone, there is nothing to fall back
    // on, and the error reaches the caller.
    await expect(ensureOfficialWordbook(id, 'en')).rejects.toMatchObject({ status: 500 })
  })
})

describe('looking a word up', () => {
  const lookUp = (text: string, mayFetch: boolean) =>
    loadWordLookupFromSync(learner.space, `query:${text}`, text, mayFetch)

  it('finds it by its text, online only when it may, and from then on offline', async () => {
    expect(await lookUp('猫', false)).toBeNull()
    const found = await lookUp('猫', true)
    expect(found).toMatchObject({
      supportLanguage: 'en',
      canSaveVocabulary: true,
      entries: [{ identityId: publicIdentity(cat.id), headword: '猫', reading: 'ねこ' }],
    })
    expect(found?.entries[0]?.definitions[0]?.senses[0]?.glosses).toContain('cat')
    // The reading finds the entry without a fetch, so the online lookup must have stored it.
    expect((await lookUp('ねこ', false))?.entries).toEqual(found?.entries)
  })

  it('does not guess between two words', async () => {
    // 猫 is now the word of one entry and the reading of another. Even with fetching allowed the
    // answer is null.
    await write(cat, { ...dog, reading: '猫' })
    expect(await lookUp('猫', true)).toBeNull()
  })

  it('answers with the cached entry, and fetches a newer one behind it', async () => {
    await write({ ...cat, word: 'old' })
    const read = () =>
      loadWordLookupFromSync(learner.space, cat.id, '猫', true, { revalidate: true })
    expect((await read())?.entries[0]?.headword).toBe('old')
    // The newer entry is written after `read` has returned, so the test has to poll for it.
    await expect.poll(() => stored()).toEqual(['猫'])
  })
})
