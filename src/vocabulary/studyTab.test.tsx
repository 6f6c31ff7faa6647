// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { PortalHost } from 'heroui-native/portal'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { UnifiedAssistantProvider } from '@/assistant/UnifiedAssistantProvider'
import { t, type SourceText } from '@/i18n/translator'
import { observeLearningState } from '@/learning/app/observeLearningState'
import { contentCatalog, ensureContentCatalog } from '@/learning/content/contentCatalog'
import { useStudyCenter } from '@/learning/study/reads/useStudyCenter'
import { refreshAccountData } from '@/lib/account-sync/accountSync'
import * as connectivity from '@/lib/connectivity/serviceConnectivity'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { sampleWord, setUpSignedInLearner } from '../../local-services/signedInLearner.ts'
import {
  StudyOverviewController,
  type StudyOverviewControllerProps,
} from './stack/StudyOverviewController'

vi.mock('@/learning/app/LearningFlow', () => ({ useLearningActions: () => ({}) }))

const learner = setUpSignedInLearner({ wordbooks: ['N4'] })
beforeEach(() =>
  observeLearningState(getSessionQueryClient(), [
    learner.account.userId,
    learner.account.sessionId,
  ]),
)
afterEach(cleanup)

const SEARCH = '/v2/dictionary/search'
const NO_INSETS = { top: 0, right: 0, bottom: 0, left: 0 }
const nothing = () => {}

function Tab(props: Partial<StudyOverviewControllerProps>) {
  const center = useStudyCenter(learner.space)
  return (
    <StudyOverviewController
      spaceId={learner.space}
      center={center}
      onPlayWord={nothing}
      {...props}
    />
  )
}

const showTab = (props: Partial<StudyOverviewControllerProps> = {}) =>
  render(<Tab {...props} />, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={getSessionQueryClient()}>
        <SafeAreaInsetsContext value={NO_INSETS}>
          <GestureHandlerRootView>
            <UnifiedAssistantProvider showAssistant={nothing}>
              {children}
              <PortalHost />
            </UnifiedAssistantProvider>
          </GestureHandlerRootView>
        </SafeAreaInsetsContext>
      </QueryClientProvider>
    ),
  })

const press = async (label: string | RegExp) =>
  fireEvent.click((await screen.findAllByLabelText(label)).at(-1)!)
const pressBackKey = () => fireEvent.keyDown(document.body, { key: 'Escape' })
const type = async (label: string, value: string) =>
  fireEvent.change(await screen.findByLabelText(label), { target: { value } })
const rows = (list = 'todo') =>
  within(screen.getByTestId(`vocabulary-list-${list}`)).queryAllByLabelText(/，/)
const labels = (list?: string) => rows(list).map((row) => row.getAttribute('aria-label')!)
const tabShows = (label: SourceText, count: number) =>
  screen.findByLabelText(`${t(label)} ${count}`)
const claims = () =>
  learner.values(`SELECT mastered || ' ' || ifnull(progress_override, '-') FROM manual_mastery`)
/** Until this page is the top one, and takes touches and Back. */
async function arrivedAt(key: string) {
  await waitFor(() =>
    expect(
      screen.getByTestId(`study-${key}`).querySelector<HTMLElement>(':scope > * > *')?.style
        .pointerEvents,
    ).toBe('auto'),
  )
  // On a busy machine, the effect that lets go of Back can still be due. React runs it before it renders.
  render(null)
}

async function showWords(props?: Partial<StudyOverviewControllerProps>) {
  const shown = showTab(props)
  await screen.findByText(/N4/)
  await waitFor(() => expect(rows()).not.toEqual([]))
  return { ...shown, count: rows().length }
}

const pressLeft = (row: number, list?: string) =>
  fireEvent.keyDown(rows(list)[row]!, { key: 'ArrowLeft' })

/** A row takes no further change before it is drawn with the last one. */
const rests = (row: number, list?: string) =>
  waitFor(() => expect(rows(list)[row]!.getAttribute('aria-busy')).not.toBe('true'))

async function toggle(row: number, list?: string) {
  await rests(row, list)
  pressLeft(row, list)
  await waitFor(() => expect(getSessionQueryClient().isMutating()).toBe(0))
}

async function openTools(row: number) {
  fireEvent.mouseDown(rows()[row]!)
  await screen.findByTestId('vocabulary-tools')
  fireEvent.mouseUp(rows()[row]!)
}

it('keeps a word that was marked as known in its place, to be undone until the view changes', async () => {
  const { count } = await showWords()
  const before = labels()
  pressLeft(1)
  pressLeft(1) // too soon for an undo
  await tabShows('未学', count - 1)
  expect(await claims()).toEqual(['1 -'])
  const after = before.with(1, before[1]!.replace(t('未学'), t('已掌握')))
  await waitFor(() => expect(labels()).toEqual(after))

  await toggle(1)
  await tabShows('未学', count)
  expect(await claims()).toEqual(['0 -'])
  await waitFor(() => expect(labels()).toEqual(before))

  await toggle(1)
  fireEvent.click(await tabShows('已掌握', 1))
  await waitFor(() => expect(labels()).toEqual(before.filter((_, row) => row !== 1)))
  await toggle(0, 'known')
  expect(await claims()).toEqual(['0 learned'])
})

it('undoes several changes of one word back to the state before the first', async () => {
  await showWords()
  await openTools(0)
  await press(t('开始学习'))
  await tabShows('学习中', 1)
  await openTools(0)
  await press(t('恢复未学'))
  await tabShows('学习中', 0)
  expect(await claims()).toEqual(['0 pending'])
  await toggle(0)
  expect(await claims()).toEqual(['0 -'])
})

it('filters the tabs only once the filter is applied, and never the summary', async () => {
  const { count } = await showWords()
  await press(t('筛选词表'))
  await press(t('只看待复习'))
  pressBackKey()
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(rows()).toHaveLength(count)

  await press(t('筛选词表'))
  expect(screen.getByLabelText(t('只看待复习')).getAttribute('aria-pressed')).toBe('false')
  await press(t('只看待复习'))
  fireEvent.click(screen.getByText(t('应用筛选')))
  await tabShows('未学', 0)
  expect(screen.getByLabelText(t('掌握进度')).getAttribute('aria-valuemax')).toBe(`${count}`)
})

it('leads from adding a word back to where that began, and to a new collection that holds it', async () => {
  await showWords()
  await openTools(0)
  await press(t('词集来源'))
  await within(screen.getByRole('dialog')).findByText(/N4/)
  await press(t('加入词集'))
  await screen.findByText(t('暂无词集'))
  pressBackKey()
  await within(screen.getByRole('dialog')).findByText(/N4/)
  pressBackKey()

  fireEvent.click(rows()[1]!)
  await screen.findByTestId('word-detail-content')
  await press(t('加入词集'))
  await screen.findByText(t('暂无词集'))
  pressBackKey()
  await waitFor(() => expect(screen.queryByTestId('vocabulary-tools')).toBeNull())
  await screen.findByTestId('word-detail-content')

  await press(t('加入词集'))
  await press(t('创建词集并加入'))
  await press(t('保存'))
  await screen.findByText(t('学习词集'))
  expect(
    await learner.values(
      'SELECT title FROM personal_wordbooks JOIN personal_wordbook_members ON wordbook_id = personal_wordbooks.id',
    ),
  ).toEqual([t('新词集')])
})

it('closes the form of a collection once it is saved, while the list is still being read', async () => {
  const holdList = () => {
    const read = Promise.withResolvers<void>()
    learner.control.plan(({ path }) =>
      path.endsWith('/study') ? { after: read.promise } : undefined,
    )
    return read.resolve
  }
  await showWords()
  await press(t('管理学习词集'))
  await tabShows('我的词本', 0)
  await press(t('新建'))
  const showList = holdList()
  await press(t('保存'))
  await screen.findByLabelText(t('我的词本')) // without a size, and so not "0" either
  expect(screen.queryByText(t('创建你的第一个词集'))).toBeNull()
  showList()
  await tabShows('我的词本', 1)

  await press(`${t('重命名词集')} ${t('新词集')}`)
  await type(t('词集名称'), 'Kitchen')
  const showTitles = holdList()
  await press(t('保存'))
  await screen.findByLabelText(`${t('重命名词集')} Kitchen`)
  showTitles()
})

it('goes back by the back key one step at a time, and says when its home is covered', async () => {
  const covered: boolean[] = []
  const props = { manageBooksNonce: 0, onCoveredChange: (now: boolean) => void covered.push(now) }
  const { rerender } = await showWords(props)
  expect(covered).toEqual([false])
  rerender(<Tab {...props} manageBooksNonce={1} />)
  await arrivedAt('1')
  await press(new RegExp(t('查看词集 {{title}}', { title: '.*N3' })))
  await arrivedAt('2')
  pressBackKey()
  pressBackKey() // during the transition
  await arrivedAt('1')
  await press(t('新建'))
  pressBackKey()
  await screen.findByText(t('学习词集'))
  expect(covered).toEqual([false, true])
  pressBackKey()
  await arrivedAt('home')
  expect(covered).toEqual([false, true, false])
})

it('opens the collections for the request that brought the tab into being, and once only', async () => {
  showTab({ manageBooksNonce: 1 })
  await arrivedAt('1')
  cleanup()
  await showWords({ manageBooksNonce: 1 })
  expect(screen.queryByTestId('study-1')).toBeNull()
})

it('keeps the studied collections in a choice that was begun before the summary had loaded', async () => {
  await contentCatalog(true)
  await ensureContentCatalog()
  showTab({ center: { data: null } })
  await press(t('管理学习词集'))
  await arrivedAt('1')
  await press(new RegExp(`${t('选择')} .*N3`))
  fireEvent.click(screen.getByText(t('完成 · 已选 {{count}} 本', { count: 2 })))
  await arrivedAt('home')
  expect(await learner.values('SELECT count(*) FROM space_active_wordbooks')).toEqual([2])
})

it('shows a new choice of collections at once, though the server tells of it last', async () => {
  await contentCatalog(true)
  await ensureContentCatalog()
  await showWords()
  learner.control.plan({ path: '*/study', status: 503, times: Infinity })
  await press(t('管理学习词集'))
  await arrivedAt('1')
  await press(new RegExp(`${t('选择')} .*N3`))
  await press(new RegExp(`${t('选择')} .*N4`))
  fireEvent.click(screen.getByText(t('完成 · 已选 {{count}} 本', { count: 1 })))
  await arrivedAt('home')
  expect(screen.getByLabelText(t('管理学习词集')).textContent).toMatch(/N3(?!.*N4)/)
  await press(t('管理学习词集'))
  await arrivedAt('2')
  const choices = await screen.findAllByRole('checkbox', { checked: true })
  expect(choices.map((choice) => choice.getAttribute('aria-label'))).toEqual([
    expect.stringMatching(/N3/),
  ])
})

it('closes the manager without a write when the ticks are as they were', async () => {
  await showWords()
  await press(t('管理学习词集'))
  await arrivedAt('1')
  await press(new RegExp(`${t('选择')} .*N4`))
  await press(new RegExp(`${t('选择')} .*N4`))
  fireEvent.click(screen.getByText(new RegExp(`^${t('完成')} · `)))
  await arrivedAt('home')
  expect(await learner.values('SELECT operation FROM local_state_commands')).toEqual([])
})

it('shows a found word of the learner once, as theirs and as it is now', async () => {
  await showWords()
  const plan = sampleWord('予定')
  await toggle(labels().findIndex((label) => label.startsWith(plan.word)))
  await tabShows('已掌握', 1)
  await press(t('查词'))
  // By its sound, which the search of the learner's own words doesn't know.
  await type(t('查词 · 日语、假名或中文'), 'yotei')
  await waitFor(() =>
    expect(labels('search')[0]).toMatch(new RegExp(`^予定.*${t('在词单中')}，${t('已掌握')}$`)),
  )
  await type(t('查词 · 日语、假名或中文'), '予定')
  await screen.findByText(t('{{count}} 条结果', { count: 1 }))
  pressBackKey()
  await screen.findByLabelText(t('管理学习词集'))
})

it('still knows a found word that is in none of the studied collections', async () => {
  await showWords()
  const search = async () => {
    await press(t('查词'))
    await type(t('查词 · 日语、假名或中文'), '猫')
    await waitFor(() => expect(labels('search')[0]).toMatch(/^猫/))
  }
  await search()
  await toggle(0, 'search')
  await refreshAccountData()
  pressBackKey()
  await search()
  await waitFor(() => expect(labels('search')[0]).toMatch(new RegExp(`${t('已掌握')}$`)))
  expect(labels('search')[0]).not.toContain(t('在词单中'))
})

it('can take back a mark of the search when the collections have come only since', async () => {
  const { rerender } = showTab({ center: { data: null } })
  await press(t('查词'))
  await type(t('查词 · 日语、假名或中文'), '猫')
  await waitFor(() => expect(labels('search')[0]).toMatch(/^猫/))
  await toggle(0, 'search')
  expect(labels('search')[0]).toMatch(new RegExp(`${t('已掌握')}$`))
  rerender(<Tab />)
  await waitFor(() => expect(getSessionQueryClient().isFetching()).toBe(0))
  await toggle(0, 'search')
  await waitFor(() => expect(labels('search')[0]).toMatch(new RegExp(`${t('未学')}$`)))
})

it('goes on with a search after a lost connection', async () => {
  await showWords()
  await press(t('查词'))
  await type(t('查词 · 日语、假名或中文'), '予定')
  const now = connectivity.getServiceConnectivitySnapshot()
  const isCutOff = vi.spyOn(connectivity, 'getServiceConnectivitySnapshot')
  isCutOff.mockReturnValue({ ...now, status: 'unavailable' })
  cleanup()
  isCutOff.mockRestore()
  showTab()
  await waitFor(() => expect(labels('search')[0]).toMatch(/^予定/))
})

it('counts a word that was marked in the search, which the learner leaves at once', async () => {
  await showWords()
  await press(t('查词'))
  await type(t('查词 · 日语、假名或中文'), '予定')
  await waitFor(() => expect(labels('search')[0]).toMatch(/^予定/))
  await toggle(0, 'search')
  await toggle(0, 'search')
  await rests(0, 'search')
  pressLeft(0, 'search')
  pressBackKey()
  expect(await tabShows('已掌握', 1)).toBeDefined()
})

it.each([
  { status: 503, shown: () => screen.findByLabelText(/^猫 ねこ，/) },
  { status: 400, shown: () => screen.findByText(t('词典搜索失败，请重试。')) },
])(
  'searches without suggestions only where the server has none: $status',
  async ({ status, shown }) => {
    learner.control.plan({ path: SEARCH, status, times: 9 })
    await showWords()
    await press(t('查词'))
    await type(t('查词 · 日语、假名或中文'), 'ねこ')
    expect(await shown()).toBeDefined()
    expect(screen.queryByText(t('重试')) !== null).toBe(status === 400)
  },
)

it('never calls a word unknown when the server could not be asked for it', async () => {
  learner.control.plan({ path: '/v*/dictionary/search', status: 503, times: 9 })
  await showWords()
  await press(t('查词'))
  await type(t('查词 · 日语、假名或中文'), 'れいぞうこ')
  expect(await screen.findByText(t('重试'))).toBeDefined()
  expect(screen.queryByText(t('没有符合条件的词条'))).toBeNull()
})
