import { describe, expect, it, onTestFinished, vi } from 'vitest'
import type { ContentBook } from '../../../../local-services/content/Content.ts'
import { getClip } from '../../../../local-services/content/contentById.ts'
import { loadContent } from '../../../../local-services/content/loadContent.ts'
import {
  madeUpUuid,
  sampleWord,
  setUpSignedInLearner,
} from '../../../../local-services/signedInLearner.ts'
import { ensureSavedStudyEntries, ensureStudyEntries } from '@/dictionary/store/studyEntries'
import { contentCatalog, ensureContentCatalog } from '@/learning/content/contentCatalog'
import { ensureClipContent } from '@/learning/content/ensureClipContent'
import { accountBackupRead } from '@/lib/actions/accountBackup'
import { publicIdentity } from '@/lib/ids/publicIds'
import { refreshAccountData, setAccountSyncActive } from '@/lib/account-sync/accountSync'
import { replaceRows } from '@/lib/replica/rowBatches'
import { subscribeStudyChanges } from '@/lib/replica/studyChanges'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { loadSelectableBooks } from '../selectableStudyBooks'
import { countStudySelection, listStudyBooks, selectStudyBooks } from '../studyBooks'
import { loadStudySpace } from '../studySpace'
import { prepareTimeZoneChange, timeZonePreferenceRead } from '../timeZonePreference'
import { manualMasteryIds, prepareProgressClaim, setManualMastery } from './manualMastery'
import {
  personalMemberships,
  prepareCreatePersonalWordbook,
  preparePersonalMembership,
  preparePersonalRename,
} from './personalWordbooks'
import { prepareVocabularyRemoval, prepareVocabularySaved } from './vocabularySaves'

const learner = setUpSignedInLearner()
const [cat, dog] = [sampleWord('猫'), sampleWord('犬')]

const createBook = async (title: string, word?: string) =>
  (await prepareCreatePersonalWordbook(learner.space, title, word).commit()).result.id!

/** What is left of it after the server has had its say. */
async function afterSync(sql: string) {
  await refreshAccountData()
  expect(await learner.values('SELECT id FROM ps_crud')).toEqual([])
  return learner.values(sql)
}

describe('a personal wordbook', () => {
  it('is made, renamed and filled, and is there after a restart', async () => {
    const book = await createBook(' Pets ', publicIdentity(cat.id))
    await preparePersonalRename(learner.space, book, '🐈'.repeat(50)).commit()
    for (const [word, present] of [
      [dog, true],
      [dog, true],
      [cat, false],
    ] as const) {
      await preparePersonalMembership(learner.space, book, word.id, present).commit()
    }
    await learner.signOut()
    await learner.signIn()
    expect(await afterSync('SELECT title FROM personal_wordbooks')).toEqual(['🐈'.repeat(50)])
    expect(await personalMemberships(learner.space, publicIdentity(dog.id))).toEqual([book])
    expect(await personalMemberships(learner.space, cat.id)).toEqual([])
  })

  it('needs a title of 1 to 50 characters', () => {
    for (const title of ['  ', '🐈'.repeat(51)]) {
      expect(() => prepareCreatePersonalWordbook(learner.space, title)).toThrow(
        expect.objectContaining({ key: '词集名称须为 1–50 个字符' }),
      )
    }
  })
})

it('keeps one row for all that the learner says of a word, and announces only changes', async () => {
  const announced = vi.fn()
  onTestFinished(subscribeStudyChanges(({ kind }) => kind === 'state' && announced()))
  const claim = async (progress_override: 'pending' | 'learned') =>
    (await prepareProgressClaim(learner.space, cat.id, { mastered: 0, progress_override }).commit())
      .result.previous

  await setManualMastery(learner.space, cat.id, false)
  expect(await claim('learned')).toEqual({ mastered: 0, progress_override: null })
  expect(await claim('pending')).toEqual({ mastered: 0, progress_override: 'learned' })
  await setManualMastery(learner.space, publicIdentity(cat.id), true)
  await setManualMastery(learner.space, cat.id, true)
  expect(announced).toHaveBeenCalledTimes(3)
  expect(await afterSync('SELECT progress_override FROM manual_mastery')).toEqual([null])
  expect(await manualMasteryIds(learner.space)).toEqual(new Set([cat.id]))
})

it('takes back a mark that was set while the clock was a day ahead', async () => {
  const isKnown = async () => {
    await refreshAccountData()
    return (await manualMasteryIds(learner.space)).has(cat.id)
  }
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 24 * 60 * 60 * 1000 })
  await setManualMastery(learner.space, cat.id, true)
  vi.useRealTimers()
  expect(await isKnown()).toBe(true)
  await setManualMastery(learner.space, cat.id, false)
  expect(await isKnown()).toBe(false)
})

it('forgets refusals once the server has taken another change of the same word', async () => {
  await ensureStudyEntries([cat.id], 'en')
  const change = async () => {
    await setManualMastery(learner.space, cat.id, true)
    await prepareVocabularySaved({
      scopeId: learner.space,
      identityId: cat.id,
      saved: true,
    }).commit()
    await refreshAccountData()
    return (await accountBackupRead().refresh()).pending
  }
  const accept = learner.control.plan({ path: '/v1/state/*', status: 422, times: 99 })
  expect(await change()).toBe(2)
  accept()
  expect(await change()).toBe(0)
})

describe('saving a word', () => {
  const save = (identityId: string, source?: { clipId: string; tokenId: string }) =>
    prepareVocabularySaved({ scopeId: learner.space, identityId, saved: true, source }).commit()
  const saves = 'SELECT source_clip_id FROM vocabulary_saves'
  /** Where 猫 stands in a clip. */
  const sourceIn = (clipId: string) => ({
    clipId,
    tokenId: `${clipId}:${getClip(clipId)!.text.indexOf('猫')}`,
  })
  const cutOff = () => learner.control.plan({ path: '/v1/*', status: 503, times: 99 })

  it('remembers where it was first met, if it really stands there', async () => {
    const clipId = cat.clipIds.find((id) => !getClip(id)!.wordIds.includes(dog.id))!
    await ensureClipContent(learner.space, [clipId])
    const source = sourceIn(clipId)
    await expect(save(dog.id, source)).rejects.toMatchObject({
      fault: { code: 'invalid-vocabulary-write' },
    })
    await save(cat.id, source)
    await save(cat.id)
    expect(await afterSync(saves)).toEqual([clipId])

    await ensureSavedStudyEntries(learner.space, 'zh-CN')
    expect(
      await learner.values("SELECT word FROM cache_study_entries WHERE support_language = 'zh-CN'"),
    ).toEqual(['猫'])

    await prepareVocabularyRemoval(learner.space, [cat.id, publicIdentity(cat.id)]).commit()
    expect(await afterSync(saves)).toEqual([])
  })

  it.each([
    {
      clip: 'is withdrawn',
      sql: 'INSERT OR REPLACE INTO local_clip_versions (id, revision, available) VALUES (?, 99, 0)',
    },
    {
      clip: 'is reported',
      sql: 'INSERT INTO clip_quality_reports (id, clip_id) VALUES (uuid(), ?)',
    },
  ])('waits for its clip, but goes on without one that $clip', async ({ sql }) => {
    await ensureStudyEntries([cat.id, dog.id], 'en')
    cutOff()
    const clipId = cat.clipIds[0]!
    await expect(save(cat.id, { clipId, tokenId: 'first' })).rejects.toMatchObject({
      fault: { code: 'vocabulary-dependency-unavailable' },
    })
    await setAccountSyncActive(false)
    await powerSyncDatabase.execute(sql, [clipId])
    await save(dog.id)
    expect(await learner.values(saves)).toEqual([null, null])
  })

  it('fetches what the device has lost, and holds up no other word for good', async () => {
    const clipId = cat.clipIds[0]!
    const reconnect = cutOff()
    for (const saving of [save(cat.id, sourceIn(clipId)), save(dog.id)]) {
      await expect(saving).rejects.toMatchObject({
        fault: { code: 'vocabulary-dependency-unavailable' },
      })
    }
    reconnect()
    await save(dog.id)
    expect(await learner.values(saves)).toEqual([clipId, null])
  })

  it('fetches a word anew that was trimmed from the device since it was saved', async () => {
    await save(dog.id)
    await prepareVocabularyRemoval(learner.space, [dog.id]).commit()
    await powerSyncDatabase.execute('DELETE FROM cache_study_entries')
    await save(dog.id)
    expect(await learner.values(saves)).toEqual([null])
  })

  it.each([
    { why: 'has a clip that nobody knows any more', word: cat.id, saved: [null] },
    { why: 'is itself not in the dictionary any more', word: madeUpUuid(1), saved: [] },
  ])('gets over a word that $why', async ({ word, saved }) => {
    await save(word, { clipId: madeUpUuid(2), tokenId: 'first' }).catch(() => {})
    await prepareVocabularyRemoval(learner.space, [dog.id]).commit()
    expect(await learner.values(saves)).toEqual(saved)
  })

  it('needs no more of its clip than the words', async () => {
    const clipId = cat.clipIds[0]!
    await ensureClipContent(learner.space, [clipId])
    cutOff()
    await powerSyncDatabase.execute(
      `INSERT OR REPLACE INTO local_clip_versions (id, available, resources) VALUES (?, 1, '{"poster":99}')`,
      [clipId],
    )
    await save(cat.id, sourceIn(clipId))
    expect(await learner.values(saves)).toEqual([clipId])
  })
})

it('changes the time zone at once, or when what waits from the old day has been sent', async () => {
  const change = async (zone: string) =>
    (await prepareTimeZoneChange(learner.space, zone).commit()).result
  expect(() => prepareTimeZoneChange(learner.space, 'Mars/Olympus')).toThrow(/IANA/)
  expect(await change(' asia/shanghai ')).toEqual({ timeZone: 'Asia/Shanghai' })
  // The first change is itself still waiting for its upload.
  expect(await change('Asia/Tokyo')).toEqual({
    timeZone: 'Asia/Shanghai',
    pendingTimeZone: 'Asia/Tokyo',
  })
  expect(await change('Asia/Shanghai')).toEqual({ timeZone: 'Asia/Shanghai' })
  await change('Europe/Berlin')
  await refreshAccountData()
  expect(await timeZonePreferenceRead(learner.space).refresh()).toEqual({
    timeZone: 'Europe/Berlin',
  })
})

it('shows and changes a time zone whose name this device does not know', async () => {
  await powerSyncDatabase.execute("UPDATE learning_spaces SET time_zone = 'Europe/Newtown'")
  const known = { timeZone: 'Europe/Newtown' }
  expect(await timeZonePreferenceRead(learner.space).refresh()).toEqual(known)
  const { result } = await prepareTimeZoneChange(learner.space, 'Asia/Tokyo').commit()
  expect(result).toEqual({ ...known, pendingTimeZone: 'Asia/Tokyo' })
})

it('selects official and personal books, but none that is unknown or empty', async () => {
  await contentCatalog(true)
  await ensureContentCatalog()
  const n5 = loadContent().books.find(({ level }) => level === 'N5')!
  const [empty, pets] = [await createBook('Empty'), await createBook('Pets', cat.id)]
  for (const ids of [[], [pets, pets], [cat.id]]) {
    await expect(selectStudyBooks(learner.space, ids)).rejects.toThrow('至少保留一本学习词书')
  }
  await expect(selectStudyBooks(learner.space, [empty])).rejects.toThrow(
    '请至少选择一个有词条的词集',
  )

  const active = 'SELECT wordbook_id FROM space_active_wordbooks'
  await selectStudyBooks(learner.space, [n5.id, pets])
  expect(await countStudySelection(learner.space, [n5.id, pets])).toBe(n5.wordIds.length)
  expect(await afterSync(active)).toEqual([n5.id])
  await selectStudyBooks(learner.space, [pets])
  expect(await afterSync(active)).toEqual([])

  const books = await listStudyBooks(learner.space)
  expect(books.filter(({ selected }) => selected)).toMatchObject([{ id: pets, total: 1 }])
  expect(books.find(({ id }) => id === n5.id)?.total).toBe(n5.wordIds.length)
})

it('selects a book that was published since the start', async () => {
  await contentCatalog(true)
  await ensureContentCatalog()
  const books = loadContent().books as ContentBook[]
  const added = { ...books[0]!, id: madeUpUuid(1) }
  books.push(added)
  onTestFinished(() => void books.pop())
  await selectStudyBooks(learner.space, [added.id])
  expect(await learner.values('SELECT wordbook_id FROM space_active_wordbooks')).toEqual([added.id])
})

it("offers the installed books that have words, the easiest first, and then the learner's own", async () => {
  const books = [
    { id: 'no level', wordbook_key: 'travel', title: 'A trip', words: 1 },
    { id: 'level in title', wordbook_key: 'verbs', title: 'Verbs of n3', words: 1 },
    { id: 'level in key', wordbook_key: 'ja-jlpt-n4', title: 'Way to N1', words: 1 },
    { id: 'retired', wordbook_key: 'ja-jlpt-n5', title: 'N5', words: 0 },
  ]
  await powerSyncDatabase.writeTransaction(async (store) => {
    for (const { words, ...book } of books) {
      const { id } = book
      await replaceRows(store, 'cache_wordbooks', [{ ...book, language_tag: 'ja' }])
      await replaceRows(store, 'cache_study_packages', [
        { id, wordbook_id: id, support_language: 'und', revision: '"1"', entry_count: words },
      ])
    }
  })
  const own = await createBook('A list')
  const offered = await loadSelectableBooks(await loadStudySpace(learner.space))
  expect(offered.map(({ id }) => id)).toEqual(['level in key', 'level in title', 'no level', own])
})
