// @vitest-environment jsdom
import { QueryObserver } from '@tanstack/react-query'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { sampleWord, setUpSignedInLearner } from '../../../local-services/signedInLearner.ts'
import { observeLearningState } from '@/learning/app/observeLearningState'
import { appApi, contentApi } from '@/lib/app-api/appApi'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { refreshAccountData } from '@/lib/account-sync/accountSync'
import { publishStudyChange } from '@/lib/replica/studyChanges'
import { setManualMastery } from './commands/manualMastery'
import type { StudyPageQuery } from './reads/StudyPage'
import { readStudySnapshot, studyPreparationRead } from './reads/studySnapshotSource'
import { numberedWord, snapshotOf } from './reads/studyWords.fixture'
import { useStudyCenter } from './reads/useStudyCenter'
import { useStudyPage } from './reads/useStudyPage'
import { useStudyWrites } from './writes/useStudyWrites'

/**
 * One learner serves the whole file, so words marked or books created by one test can still be
 * there in the next.
 */
const learner = setUpSignedInLearner({ wordbooks: ['N5'] })
const cat = sampleWord('猫')

// The arrow returns what observeLearningState gives back, and Vitest runs a function returned from
// beforeEach as the teardown of that test.
beforeEach(() =>
  observeLearningState(getSessionQueryClient(), [
    learner.account.userId,
    learner.account.sessionId,
  ]),
)
// Unmounts the hooks of each test, so that no list or write view stays open into the next one.
afterEach(cleanup)

const ownCat = async () =>
  (await readStudySnapshot(learner.space)).words.find(({ id }) => id === cat.id)!

/**
 * A later rerender replaces the whole query and merges nothing, so a test that adds a status must
 * repeat the search text.
 */
function showList(query: StudyPageQuery = {}) {
  return renderHook((props) => useStudyPage(learner.space, props, true, true), {
    initialProps: query,
  })
}

/** From now on the server gives this document, whatever the learner does. */
function serve(json: object) {
  // Only paths that end in /study get the fixed document; for others the planner returns
  // undefined.
  learner.control.plan(({ path }) => (path.endsWith('/study') ? { status: 200, json } : undefined))
}

// The served document predates the mark. The mark must therefore survive the first answer, and
// yield to the same document once refreshAccountData has run.
it('shows a mark until the server has been asked after confirming it, and then believes the server', async () => {
  const before = await readStudySnapshot(learner.space)
  serve(before)
  // The key is only a prefix, and find matches exactly unless told otherwise. cancelRefetch
  // matters because fetch would otherwise join a request already under way, which may have started
  // before the mark.
  const askAgain = async () => {
    const cache = getSessionQueryClient().getQueryCache()
    await cache
      .find({ queryKey: ['study-snapshot'], exact: false })!
      .fetch(undefined, { cancelRefetch: true })
  }
  await setManualMastery(learner.space, cat.id, true)
  await askAgain()
  expect(await ownCat()).toMatchObject({ status: 'mastered', manual: true })

  await refreshAccountData()
  await expect.poll(() => askAgain().then(ownCat)).toMatchObject({ status: 'pending' })
})

it('learns from an unchanged snapshot that time has passed', async () => {
  const requests = vi.spyOn(appApi, 'studySnapshot')
  const { asOf } = await readStudySnapshot(learner.space)
  learner.control.clock.advance(1000)
  // The clock moves first, so that this fresh read happens a second later than the one that gave
  // asOf.
  await studyPreparationRead(learner.space, { fresh: true }).refresh()
  await expect.poll(async () => (await readStudySnapshot(learner.space)).asOf > asOf).toBe(true)
  expect(requests.mock.settledResults[1]?.value.value).toBeUndefined()
})

describe('a list', () => {
  it('pages, and follows a change of a word without losing its place', async () => {
    // With pages of 60, 130 words give 60 at first, 120 after one more page, and leave 10 unread.
    const words = Array.from({ length: 130 }, (_, number) => numberedWord(number))
    serve(snapshotOf(words))
    const [all, pending] = [showList().result, showList({ status: 'pending' }).result]
    const center = renderHook(() => useStudyCenter(learner.space)).result
    expect(all.current).toMatchObject({ pending: true, data: null })
    await waitFor(() => expect(all.current.data?.words).toHaveLength(60))
    // The first page can be on screen while a refresh still runs, so the test waits for it to end
    // before asking for more.
    await waitFor(() => expect(all.current.refreshing).toBe(false))
    await act(all.current.more)
    // Keeps the word objects themselves, since the check after the write compares by identity.
    const shown = all.current.data!.words
    expect(shown).toHaveLength(120)

    const fetched = vi.fn()
    getSessionQueryClient()
      .getQueryCache()
      .subscribe((event) => {
        // Counts the starts of fetches, not their results. The last part of the key holds the
        // list's query, whose status tells the two lists apart.
        const isFetch = event.type === 'updated' && event.action.type === 'fetch'
        if (isFetch && event.query.queryKey[0] === 'study-local')
          fetched(event.query.queryKey.at(-1).status)
      })
    await act(() => setManualMastery(learner.space, words[3]!.id, true))
    // The marked word leaves the pending list, 130 - 1 = 129, while the list without a status
    // still counts 130.
    await waitFor(() => expect(pending.current.data?.total).toBe(129))
    await waitFor(() => expect(center.current.data?.center.known).toBe(1))
    expect(all.current.data).toMatchObject({ total: 130, progress: { mastered: 1 } })
    // Each untouched word must be the very same object as before. A list that rebuilt its words
    // would fail here even with equal contents.
    expect(all.current.data?.words.filter((word, at) => word !== shown[at])).toMatchObject([
      { id: words[3]!.id, status: 'mastered' },
    ])
    // One fetch, by the pending list. The other list has to take up the change without reading
    // again, or an undefined status would appear here.
    expect(fetched.mock.calls.flat()).toEqual(['pending'])
  })

  it('stays on the screen while a search is typed, but not for another status', async () => {
    const { result, rerender } = showList()
    await waitFor(() => expect(result.current.data).not.toBeNull())
    // Collects the data at every check of waitFor, to show that the old words stayed until the
    // search result replaced them.
    const seen: unknown[] = []
    rerender({ search: 'ねこ' })
    expect(result.current.transitioning).toBe(true)
    await waitFor(() => {
      seen.push(result.current.data)
      expect(result.current).toMatchObject({
        transitioning: false,
        data: { words: [{ id: cat.id }] },
      })
    })
    expect(seen).not.toContain(null)

    // The search text is unchanged, so the new status alone makes the list drop its words and
    // start as pending.
    rerender({ search: 'ねこ', status: 'learned' })
    expect(result.current).toMatchObject({ pending: true, data: null })
  })

  it('shows why it could not be read, until a retry succeeds', async () => {
    // The plan names no path, so every request is refused until mend is called, which must come
    // before the retry.
    const mend = learner.control.plan(() => ({ status: 403 }))
    const { result } = showList({ kind: 'dictionary' })
    await waitFor(() =>
      expect(result.current).toMatchObject({
        pending: false,
        error: { category: 'authorization' },
      }),
    )
    mend()
    await act(result.current.retry)
    await waitFor(() => expect(result.current).toMatchObject({ error: null, data: {} }))
  })

  it('asks the online dictionary once typing has settled, and keeps its hits in step', async () => {
    const searches = vi.spyOn(contentApi, 'searchDictionary')
    // A text of 101 characters gives an empty result without a search; the check of the calls at
    // the end would otherwise find a second one.
    const { result, rerender } = showList({ kind: 'dictionary', search: 'あ'.repeat(101) })
    await waitFor(() =>
      expect(result.current).toMatchObject({ pending: false, data: { total: 0 } }),
    )
    // The three texts follow each other without a pause, and only the last may reach the
    // dictionary.
    for (const search of ['食', '食べ', '食べた']) rerender({ kind: 'dictionary', search })
    // Reads result.current anew on each call, because every render replaces it.
    const first = () => result.current.data?.words[0]
    await waitFor(() => expect(first()).toMatchObject({ word: '食べる', status: 'pending' }))

    await act(() => setManualMastery(learner.space, first()!.id, true))
    await waitFor(() => expect(first()).toMatchObject({ status: 'mastered', searchMatch: {} }))
    // Exactly one call for the whole test: marking the hit as mastered must not repeat the search
    // either.
    expect(searches.mock.calls).toMatchObject([[{ text: '食べた' }, {}]])
  })
})

it('lets a lookup finish that a change of another word has interrupted', async () => {
  // The first call never settles and later ones give 'found', so the result can only come from a
  // second run of the function.
  const queryFn = vi.fn(async () => 'found').mockReturnValueOnce(new Promise(() => {}))
  const meta = { study: { space: learner.space, detailId: cat.id } }
  const detail = new QueryObserver(getSessionQueryClient(), {
    queryKey: ['word-detail'],
    queryFn,
    meta,
  })
  // A QueryObserver starts fetching when it gets its first subscriber, so the lookup is under way
  // before the change is published.
  detail.subscribe(() => {})
  publishStudyChange({ kind: 'content', language: 'en', identityIds: [sampleWord('犬').id] })
  await expect.poll(() => detail.getCurrentResult().data).toBe('found')
})

describe('a write', () => {
  // Each call makes a view of its own over the same space. With enabled false the view gets no
  // lease and refuses every write.
  const openView = (enabled = true) =>
    renderHook(() => useStudyWrites(learner.space, 'list', enabled, true))
  const word = numberedWord(1)

  it('shows at once, is made once, and gives way to newer data', async () => {
    const [{ result }, other, closed] = [openView(), openView().result, openView(false).result]
    const command = { kind: 'progress', word, target: 'mastered' } as const
    let writes: ReturnType<typeof result.current.write>[] = []
    // All four writes are made in one synchronous step. The closed view refuses; the first open
    // one accepts, and its write is then still pending for the repeat and for the other view,
    // which both get null.
    act(
      () =>
        void (writes = [closed, result, result, other].map((view) => view.current.write(command))),
    )
    expect(writes.map(Boolean)).toEqual([false, true, false, false])
    // Even data of infinite age counts as older than a write without a receipt, so a pending write
    // is always laid over it.
    expect(other.current.word(word, Infinity)).toMatchObject({ status: 'mastered', manual: true })
    // Busy concerns a view's own writes, while pending looks at those of all views of the space.
    expect([result.current.busy, other.current.busy, other.current.pending('progress')]).toEqual([
      true,
      false,
      true,
    ])

    const { committedAt, previous } = await act(() => writes[1]!)
    expect(result.current.word(word, committedAt).status).toBe('mastered')
    // Data read in the very millisecond of the commit still gets the overlay; one millisecond
    // later the given word comes back as the same object.
    expect(result.current.word(word, committedAt + 1)).toBe(word)

    // The second success removes the first one of the same word, which leaves one operation. The
    // baseline becomes the receipt's previous state, so an undo goes back to before both changes.
    await act(() => result.current.write({ ...command, target: 'learned', baseline: previous })!)
    expect(result.current.operations).toHaveLength(1)
    expect(result.current.receipts).toMatchObject([{ receipt: { previous: { mastered: 0 } } }])
  })

  it('is taken back when it fails, and tried again as the same command', async () => {
    const { result } = openView()
    const save = () =>
      act(
        async () =>
          void (await result.current
            .write({ kind: 'saved', identity: cat.id, saved: true })
            ?.catch(() => {})),
      )
    // Fails up to 99 requests, so that attempts made on the way don't use up the plan before the
    // test ends it.
    const reconnect = learner.control.plan({ path: '/v1/*', status: 503, times: 99 })
    await save()
    expect(result.current.error).toBe('无法保存学习记录，请重试。')
    expect(result.current.saved(cat.id, false, 0)).toBe(false)

    reconnect()
    // The same command after a failure takes up the task already prepared, which is why the
    // journal ends with a single row.
    await save()
    expect(result.current.error).toBeNull()
    expect(result.current.saved(cat.id, false, 0)).toBe(true)
    expect(await learner.values('SELECT id FROM local_state_commands')).toHaveLength(1)
  })

  it('shows a refused input as an error of its view, which goes with the view', async () => {
    const [view, other] = [openView(), openView().result]
    const isOpen = view.result.current.captureView()
    // The blank title is refused during preparation, but the error arrives as a rejected promise
    // and not as a throw from write.
    await act(
      async () =>
        void (await view.result.current.write({ kind: 'create', title: ' ' })?.catch(() => {})),
    )
    expect([view.result.current.error, other.current.error]).toEqual([
      expect.stringContaining('50'),
      null,
    ])
    act(view.result.current.clearError)
    expect(view.result.current.error).toBeNull()

    expect(isOpen()).toBe(true)
    // Unmounting ends the lease and removes the view's finished writes, so the failed one also
    // vanishes from the other view's operations.
    view.unmount()
    expect(isOpen()).toBe(false)
    await waitFor(() => expect(other.current.operations).toEqual([]))
  })

  it("puts a word into one of the learner's books and takes it out of another", async () => {
    const { result } = openView()
    const create = async (title: string) =>
      (await act(() => result.current.write({ kind: 'create', title, initialIdentity: word.id })!))
        .id!
    // The books are created in turn because all creations share one resource, and a second would
    // get null while the first is pending.
    const [old, wanted] = [await create('Old'), await create('New')]
    const setMember = (book: string, present: boolean) =>
      act(() => result.current.write({ kind: 'membership', identity: word.id, book, present })!)
    await setMember(wanted, true)
    expect(result.current.memberships(word.id, [old], 0)).toEqual([old, wanted])
    // The resource is the word, whatever the book, so this success drops the earlier write. That
    // is why the next check passes both books in.
    await setMember(old, false)
    expect(result.current.memberships(word.id, [old, wanted], 0)).toEqual([wanted])
  })
})
