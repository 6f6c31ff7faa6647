// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, fireEvent, render, screen } from '@testing-library/react'
import { PortalHost } from 'heroui-native/portal'
import { expect, it, vi } from 'vitest'
import { FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { t, type SourceText } from '@/i18n/translator'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { prepareRecallSession } from '@/learning/recall/prepareRecallSession'
import type { RecallItem } from '@/learning/recall/recallItem'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { mountedSurfaces } from '@/platform/clip-surface/index.node'
import { RecallClipController, type RecallClipControllerProps } from './RecallClipController'

vi.mock('@/learning/app/LearningFlow', () => ({ useLearningActions: () => ({}) }))
vi.mock('@/ui/toasts/statusToasts', () => ({ usePresentNotice: () => () => {} }))
const learners = setUpLearners()
const FAILED = '无法加载视频，请重试。'
const STALE = '学习资料已更新，请跳过这题。'

type Props = Partial<RecallClipControllerProps>

async function showQuestion(propsOf: (item: RecallItem) => Props = () => ({})) {
  const learner = await learners.signIn({ history: { words: 3, days: 1 } })
  const { items } = await prepareRecallSession(learner.space, new AbortController().signal, 1)
  const item = items[0]!
  const calls = { retryPlayback: vi.fn(), onOverlayChange: vi.fn(), onNext: vi.fn() }
  const first = propsOf(item)
  const page = (props: Props) => (
    <QueryClientProvider client={getSessionQueryClient()}>
      <FeedLayoutProvider>
        <RecallClipController
          {...{ pageId: 'page', space: learner.space, item, playback: item.card.clip.playback }}
          {...{ active: true, moving: false, busy: false, revealed: false, playbackPending: false }}
          {...{ ...calls, ...first, ...props }}
        />
      </FeedLayoutProvider>
      <PortalHost />
    </QueryClientProvider>
  )
  const { rerender, unmount } = render(page({}))
  learner.atEnd(unmount)
  return { ...calls, item, show: (props: Props) => rerender(page(props)) }
}

const plays = () => eventually(() => expect(mountedSurfaces()).toHaveLength(1))
const says = (text: SourceText) => eventually(() => screen.getByText(t(text)))
const ofOlderClip = (item: RecallItem) => ({
  item: { ...item, task: { ...item.task, contentProjectionDigest: '0'.repeat(64) } },
})

it('plays only once the clip is known to be the right one, and tries a failed video again', async () => {
  const { retryPlayback } = await showQuestion()
  expect([mountedSurfaces(), screen.queryByRole('alert')]).toEqual([[], null])
  await plays()
  act(() => mountedSurfaces()[0]!.onFailure?.({ domain: 'decoder', causes: [] }))
  await says(FAILED)
  fireEvent.click(screen.getByLabelText(t('重试视频')))
  expect([screen.queryByRole('alert'), retryPlayback.mock.calls.length]).toEqual([null, 1])
})

it('asks to skip a question whose clip has changed, and still shows its examples', async () => {
  const { item, show } = await showQuestion(ofOlderClip)
  await says(STALE)
  expect(mountedSurfaces()).toEqual([])
  show({ extraClip: item.card.clip })
  await plays()
  expect(screen.queryByText(t(STALE))).toBeNull()
})

it('calls an expired grant a failure only when no other is on its way', async () => {
  const { show } = await showQuestion(() => ({ playback: { ticket: 'old', expiresAt: 1 } }))
  await says(FAILED)
  show({ playbackPending: true })
  expect(screen.queryByText(t(FAILED))).toBeNull()
})

it("opens the word's entry only after the judgement, and holds the pager meanwhile", async () => {
  const { show, onOverlayChange } = await showQuestion()
  await plays()
  fireEvent.click(screen.getByRole('heading'))
  expect(onOverlayChange).not.toHaveBeenCalledWith('page', true)

  show({ draftRecalled: true })
  fireEvent.click(screen.getByRole('heading'))
  expect(onOverlayChange).toHaveBeenLastCalledWith('page', true)
  expect(mountedSurfaces()[0]!.paused).toBe(true)
  show({ draftRecalled: true, active: false })
  expect(onOverlayChange).toHaveBeenLastCalledWith('page', false)
})
