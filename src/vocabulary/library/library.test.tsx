// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import {
  act,
  cleanup,
  fireEvent,
  render,
  renderHook,
  screen,
  waitFor,
} from '@testing-library/react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, expect, it, vi } from 'vitest'
import { ensureStudyEntries } from '@/dictionary/store/studyEntries'
import { t } from '@/i18n/translator'
import { publicClip, publicIdentity } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import {
  madeUpUuid,
  sampleWord,
  setUpSignedInLearner,
} from '../../../local-services/signedInLearner.ts'
import { listVocabularyFromSync, loadVocabularyFromSync } from './savedWords'
import { useVocabularyList } from './useLibraryList'
import { VocabularyDetailScreen } from './VocabularyDetailScreen'

const learner = setUpSignedInLearner()
// Without this a page from one test would still be found by the screen queries of the next.
afterEach(cleanup)

const cat = sampleWord('猫')
/**
 * Looked up in the content, so that the clip really contains the word.
 */
const clip = loadContent().clips.find(({ wordIds }) => wordIds.includes(cat.id))!
const NO_INSETS = { top: 0, right: 0, bottom: 0, left: 0 }
/**
 * The number gives both the row's id and its time in seconds, so a higher number is a later save.
 * By default the word is made up and has no entry to be found.
 */
const insertSave = (
  number: number,
  { wordId = madeUpUuid(number), clipId = null as string | null } = {},
) =>
  powerSyncDatabase.execute(
    'INSERT INTO vocabulary_saves (id, space_id, identity_id, source_clip_id, saved_at) VALUES (?, ?, ?, ?, ?)',
    [madeUpUuid(number), learner.space, wordId, clipId, new Date(number * 1000).toISOString()],
  )

// The later save comes first in the result, so the cat, saved second, is expected ahead of the
// word without an entry.
it('describes a saved word by its entry and its clip, and by what is left without them', async () => {
  await insertSave(1)
  // As from another device: its entry isn't on this one.
  await insertSave(2, { wordId: cat.id, clipId: clip.id })
  // The list uses this one text for the missing word and for its missing meaning; the detail has
  // another text for the meaning.
  const unknown = t('词条暂不可用')
  expect((await listVocabularyFromSync(learner.space))?.items).toMatchObject([
    {
      identityId: publicIdentity(cat.id),
      targetWord: '猫',
      reading: 'ねこ',
      supportMeaning: 'cat',
      sourceSentence: clip.text,
    },
    { targetWord: unknown, supportMeaning: unknown, sourceSentence: undefined },
  ])
  // Saving a word from a clip doesn't save the clip, hence the false.
  expect(await loadVocabularyFromSync(learner.space, cat.id)).toMatchObject({
    sourceClip: { isClipSaved: false, clip: { clipId: publicClip(clip.id) } },
  })
  expect(await loadVocabularyFromSync(learner.space, madeUpUuid(1))).toMatchObject({
    supportMeaning: t('释义暂不可用'),
  })
  // Number 3 was never saved, which gives null and not a description with fallback texts.
  expect(await loadVocabularyFromSync(learner.space, madeUpUuid(3))).toBeNull()
})

it('shows the words that the device knows without waiting for the others', async () => {
  await insertSave(1, { clipId: clip.id })
  await insertSave(2, { wordId: cat.id })
  // Puts the cat's entry on the device before the requests are held up.
  await ensureStudyEntries([cat.id], 'en')
  // Released only after the list is checked: if the list waited for a held answer, the test would
  // hang here instead of passing late.
  const held = Promise.withResolvers<void>()
  learner.control.plan({ path: '*', after: held.promise, times: 9 })
  const words = (await listVocabularyFromSync(learner.space))?.items
  expect(words?.map(({ targetWord }) => targetWord)).toEqual(['猫', t('词条暂不可用')])
  held.resolve()
})

it('keeps the first page when the second fails, and tries only that one again', async () => {
  // One more than a page of 40. Number 1 is the oldest and so lands alone on the second page, and
  // it is the only one with a clip.
  for (let number = 1; number <= 41; number++)
    await insertSave(number, { clipId: number === 1 ? clip.id : null })
  const { result } = renderHook(() => useVocabularyList(learner.space))
  // The first page must have settled before failures are planned, or they could strike it too.
  await waitFor(() => expect(result.current).toMatchObject({ nextOffset: 40, refreshing: false }))
  // Only paths with material in them fail; the others get undefined and go on as usual. The
  // returned function lifts the plan.
  const mend = learner.control.plan(({ path }) =>
    path.includes('material') ? { status: 400 } : undefined,
  )
  act(() => result.current.load(40))
  await waitFor(() => expect(result.current.error).toBe(t('无法读取学习资料。')))
  expect(result.current.items).toHaveLength(40)

  mend()
  // Going from 40 to 41 items shows that the retry added the missing page without repeating the
  // first.
  act(() => result.current.retry())
  await waitFor(() => expect(result.current.items).toHaveLength(41))
  expect(result.current).toMatchObject({ error: null, nextOffset: undefined })
})

// The word is deleted in both cases; only the call that leads away differs.
it.each([
  { leaves: false, calls: 1 },
  { leaves: true, calls: 0 },
])(
  'removes a word, and leads away only a learner who is still there: %o',
  async ({ leaves, calls }) => {
    await insertSave(1)
    const onRemoved = vi.fn()
    const client = getSessionQueryClient()
    const { unmount } = render(
      <QueryClientProvider client={client}>
        <SafeAreaInsetsContext value={NO_INSETS}>
          <VocabularyDetailScreen
            spaceId={learner.space}
            identityId={publicIdentity(madeUpUuid(1))}
            onRemoved={onRemoved}
            onBack={() => {}}
            onOpenClip={() => {}}
          />
        </SafeAreaInsetsContext>
      </QueryClientProvider>,
    )
    const remove = await screen.findByText(t('取消收藏词汇'))
    fireEvent.click(remove)
    // A second press straight after the first must not lead to a second call of onRemoved.
    fireEvent.click(remove)
    if (leaves) unmount()
    // Waits for the mutations and not for onRemoved, which is never called when the learner
    // leaves.
    await waitFor(() => expect(client.isMutating()).toBe(0))
    expect(await learner.values('SELECT id FROM vocabulary_saves')).toEqual([])
    expect(onRemoved).toHaveBeenCalledTimes(calls)
  },
)
