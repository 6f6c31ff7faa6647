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
  within,
} from '@testing-library/react'
import { PortalHost } from 'heroui-native/portal'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { WordDetailController } from '@/dictionary/detail/WordDetailController'
import { revalidatingLookup } from '@/dictionary/detail/wordDetailQuery'
import { wordOfTerm } from '@/dictionary/detail/wordLayers'
import { t } from '@/i18n/translator'
import { ensureClipContent } from '@/learning/content/ensureClipContent'
import { publicClip, publicIdentity, publicSpace } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import {
  ensureSpaceData,
  setAccountSyncActive,
  signOutPreservingUserData,
} from '@/lib/account-sync/accountSync'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { analysedTranscript, word } from '@/playback/subtitles/analysedTranscript.fixture'
import { wordSelection } from '@/playback/subtitles/subtitleSelection'
import { setUpApplication } from '../../../local-services/application.ts'
import { tokenIdOf } from '../../../local-services/content/clipAnalysis.ts'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { LearningTargetController } from './LearningTargetController'
import { SubtitleWordDetailController } from './SubtitleWordDetailController'
import { useSubtitleLookup, type SubtitleLookup } from './useSubtitleLookup'

const { openFeed, openAssistant } = vi.hoisted(() => ({
  openFeed: vi.fn(),
  openAssistant: vi.fn(),
}))
vi.mock('@/learning/app/LearningFlow', () => ({ useLearningActions: () => ({ openFeed }) }))
vi.mock('@/assistant/UnifiedAssistantProvider', () => ({
  useOptionalUnifiedAssistant: () => ({ hasConversations: true, openAssistant }),
}))

const application = setUpApplication()
const { words, clips } = loadContent()
const idOf = (text: string) => words.find((each) => each.word === text)!.id
const clip = clips.find(({ wordIds }) => wordIds.includes(idOf('食べる')))!
const clipId = publicClip(clip.id)
let spaceId: string

const transcriptOf = (surface: string, text = surface) =>
  analysedTranscript([[word(surface)]], [{ surface, identityId: publicIdentity(idOf(text)) }])
const selectionOf = (surface: string) => wordSelection(transcriptOf(surface).tokens[0]!, surface)
const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={getSessionQueryClient()}>
    {children}
    <PortalHost />
  </QueryClientProvider>
)
const topSheet = () => within(screen.getAllByTestId('word-detail-content').at(-1)!)
const press = async (name: string) =>
  fireEvent.click(await waitFor(() => topSheet().getByLabelText(name)))
const openWords = () =>
  screen
    .queryAllByTestId('word-detail-header')
    .map((header) => header.querySelector('[lang=ja]')?.textContent)

beforeEach(async () => {
  const account = await application.control.createAccount()
  const signOut = application.signIn(account)
  onTestFinished(() => signOutPreservingUserData(async () => signOut()))
  await initializeUserData()
  spaceId = publicSpace(application.control.rows.list(account.accountId, 'learning_spaces')[0]!.id)
  await setAccountSyncActive(true)
  await ensureSpaceData(spaceId)
})
afterEach(cleanup)

it('loads again after a failure, and stays closed once its page has changed', async () => {
  const initialProps = { spaceId, clipId, contentKey: 'v1', enabled: true }
  const { result, rerender } = renderHook(useSubtitleLookup, { initialProps, wrapper })
  const stopFailing = application.control.plan(({ path }) =>
    path.includes('entries') ? { status: 400 } : undefined,
  )
  act(() => result.current.select(selectionOf('水')))
  await waitFor(() =>
    expect(result.current.state).toMatchObject({
      status: 'failed',
      error: t('无法读取释义，请重试。'),
    }),
  )

  stopFailing()
  act(() => result.current.select(selectionOf('水')))
  const loaded = { status: 'ready', items: [{ result: { entries: [{ headword: '水' }] } }] }
  await waitFor(() => expect(result.current.state).toMatchObject(loaded))
  act(() => result.current.openDictionary(publicIdentity(idOf('猫'))))
  expect(result.current.state).toMatchObject({ dictionaryIdentityId: undefined })

  rerender({ ...initialProps, enabled: false })
  rerender(initialProps)
  expect(result.current.state).toEqual({ status: 'closed' })
})

it('stacks related words, and saves with its clip only the word that was tapped there', async () => {
  const seen: SubtitleLookup[] = []
  function Page() {
    const lookup = useSubtitleLookup({ spaceId, clipId, contentKey: 'v1' })
    seen.push(lookup)
    return (
      <SubtitleWordDetailController
        {...{ spaceId, clipId, state: lookup.state }}
        onBack={lookup.closeDictionary}
        onSaved={lookup.vocabularySaved}
      />
    )
  }
  const lookup = () => seen.at(-1)!
  render(<Page />, { wrapper })
  await ensureClipContent(spaceId, [clipId])
  const tokenId = tokenIdOf(
    clip,
    clip.sentences.flat(2).find(({ wordId }) => wordId === idOf('食べる'))!,
  )
  const token = { ...transcriptOf('食べた', '食べる').tokens[0]!, tokenId }
  act(() => lookup().select(wordSelection(token, clip.text)))
  await waitFor(() => expect(lookup().state.status).toBe('ready'))
  act(() => lookup().openDictionary(publicIdentity(idOf('食べる'))))

  await press(t('加入生词本'))
  fireEvent.click(topSheet().getByLabelText(/./, { selector: '[aria-busy=true]' }))
  await waitFor(() =>
    expect(lookup().state).toMatchObject({ items: [{ result: { canSaveVocabulary: false } }] }),
  )
  await press(t('查看词条 {{word}}', { word: '飲む' }))
  await press(t('加入生词本'))
  const saves = () =>
    powerSyncDatabase.getAll('SELECT identity_id, source_token_id FROM vocabulary_saves ORDER BY 2')
  await expect.poll(saves).toEqual([
    { identity_id: idOf('飲む'), source_token_id: null },
    { identity_id: idOf('食べる'), source_token_id: tokenId },
  ])

  expect(openWords()).toEqual(['食べる', '飲む'])
  await press(t('关闭'))
  expect(openWords()).toEqual(['食べる'])
  await press(t('关闭'))
  expect([openWords(), lookup().paused]).toEqual([[], true])
})

it('saves, collects, plays and explains a word that was opened by its text as the word found', async () => {
  const [onBack, onAddToCollection] = [vi.fn(), vi.fn()]
  const identityId = publicIdentity(idOf('りんご'))
  const sheet = (actions: object) => (
    <WordDetailController
      {...{ spaceId, onBack, ...actions }}
      word={wordOfTerm({ text: 'りんご' }, [])}
      loadDetail={revalidatingLookup(spaceId)}
    />
  )
  const { rerender } = render(sheet({ saveEnabled: true }), { wrapper })
  await press(t('加入生词本'))
  expect(topSheet().getByLabelText(t('移出生词本')).getAttribute('aria-busy')).toBe('true')
  await expect
    .poll(() => powerSyncDatabase.getAll('SELECT identity_id FROM vocabulary_saves'))
    .toEqual([{ identity_id: idOf('りんご') }])

  rerender(sheet({ onAddToCollection }))
  await press(t('加入词集'))
  expect(onAddToCollection).toHaveBeenCalledWith(expect.objectContaining({ id: identityId }))
  await press(t('播放 {{word}}', { word: 'りんご' }))
  expect(openFeed).toHaveBeenCalledWith({ identityId }, onBack)
  await press(t('问 AI 助手'))
  expect(onBack).toHaveBeenCalledBefore(openAssistant)
  expect(openAssistant).toHaveBeenCalledWith(
    expect.objectContaining({ kind: 'word', headword: 'りんご', gloss: 'apple' }),
  )
})

function header(text: string, more: object) {
  const target = { targetId: publicIdentity(idOf(text)).replace('idn_', 'tgt_'), writtenForm: text }
  return (
    <LearningTargetController
      {...{ spaceId, target, enabled: true, ...more }}
      transcript={transcriptOf(text)}
    />
  )
}

it("closes the target's sheet with its page, for good", async () => {
  const onVisibilityChange = vi.fn()
  const { rerender } = render(header('猫', { onVisibilityChange, readOnly: true }), { wrapper })
  fireEvent.click(screen.getByLabelText('猫'))
  await waitFor(() => topSheet().getByText(t('音调 {{accent}}', { accent: '1' })))
  expect(topSheet().queryByLabelText(t('加入生词本'))).toBeNull()
  rerender(header('猫', { onVisibilityChange, enabled: false }))
  rerender(header('猫', { onVisibilityChange }))
  expect([openWords(), onVisibilityChange.mock.calls]).toEqual([[], [[true], [false]]])
})

it('asks a guest for an account, and looks nothing up', () => {
  const onRequireAccount = vi.fn()
  render(header('犬', { onRequireAccount }), { wrapper })
  fireEvent.click(screen.getByLabelText('犬'))
  expect(onRequireAccount).toHaveBeenCalledOnce()
  expect(
    getSessionQueryClient().isFetching({
      predicate: ({ queryKey }) => queryKey.includes('word-detail'),
    }),
  ).toBe(0)
})
