// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { t } from '@/i18n/translator'
import { eventually, setUpLearners, type Learner } from '@/learning/progress/learner.fixture'
import { pendingLearningEvents } from '@/learning/progress/learningEvents'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { addProductObserver } from '@/lib/reporting/productEvents'
import { recordRecallAnswer } from '../recallAnswers'
import { readRecallCheckpoint } from '../recallCheckpointStore'
import { parseRecallExtraPageId, recallExtraPageId } from './recallPages'
import { RecallRun } from './RecallRun'
import { useRecallFeed, type RecallFeedInputs } from './useRecallFeed'

vi.mock('../recallAnswers', { spy: true })
const learners = setUpLearners()

const signIn = () => learners.signIn({ history: { words: 14, days: 1 } })

function showFeed(learner: Learner, limit: number) {
  const inputs = {
    spaceId: learner.space,
    request: { id: 'first', limit },
    visible: true,
    onExit: vi.fn(),
    onCompleted: vi.fn(),
  }
  const show = () =>
    renderHook((change: Partial<RecallFeedInputs>) => useRecallFeed({ ...inputs, ...change }), {
      initialProps: {},
      wrapper: (props) => <QueryClientProvider client={getSessionQueryClient()} {...props} />,
    })
  let shown = show()
  learner.atEnd(() => shown.unmount())
  const feed = () => shown.result.current
  return {
    ...inputs,
    feed,
    rerender: (change: Partial<RecallFeedInputs>) => shown.rerender(change),
    /** As a lost connection does. */
    showAgain() {
      shown.unmount()
      shown = show()
    },
    prepared: () => eventually(() => expect(feed().loading).toBe(false)),
    taskIds: () => feed().session!.items.map(({ task }) => task.id),
    queued: () => pendingLearningEvents(learner.space),
    async answer(recalled: boolean) {
      act(() => feed().claim(recalled))
      await act(feed().next)
    },
  }
}

async function beginRound(limit: number) {
  const learner = await signIn()
  const round = showFeed(learner, limit)
  await round.prepared()
  return { learner, ...round }
}

it('takes actions again when it was hidden while an answer was being saved', async () => {
  const { learner, feed } = await beginRound(2)
  const run = new RecallRun(learner.space, 2)
  const surroundings = { prepared: feed().session, active: true, onCompleted: vi.fn() }
  const hide = run.attach(surroundings)
  run.claim(true)
  const saving = run.next()
  hide()
  await saving
  run.attach(surroundings)
  expect(run.getSnapshot().save).toBe('idle')
})

it('ends on the results only after a missed word was asked again, and records no skip', async () => {
  const { learner, feed, answer, taskIds, queued, rerender, ...calls } = await beginRound(3)
  const recorded: unknown[] = []
  learner.atEnd(addProductObserver(({ name, properties }) => recorded.push([name, properties])))
  await answer(true)
  act(() => feed().requestAdvance(feed().selectedId))
  expect(feed()).toMatchObject({ skipRequested: true, selectedId: taskIds()[1] })
  act(feed().confirmSkip)
  await eventually(async () =>
    expect((await readRecallCheckpoint(learner.space))?.priorOutcomes).toHaveLength(2),
  )
  await answer(false)
  expect(feed().selectedId).toBe(taskIds()[3])
  expect(calls.onCompleted).not.toHaveBeenCalled()

  await answer(true)
  expect(feed().groups.map(({ id }) => id)).toEqual(['recall-complete'])
  expect(feed().roundResults.map(({ stepOutcome }) => stepOutcome.kind)).toEqual([
    'level_up',
    'relearn',
  ])
  expect(calls.onCompleted.mock.calls).toEqual([['first']])
  expect(await queued()).toHaveLength(3)
  expect(recorded).toEqual(
    [true, false, true].map((recalled) => ['review_answer_recorded', { recalled }]),
  )
  await eventually(async () => expect(await readRecallCheckpoint(learner.space)).toBeNull())

  expect(calls.onExit).not.toHaveBeenCalled()
  rerender({ visible: false })
  expect(calls.onExit).toHaveBeenCalledOnce()
})

it('commits one answer for a double tap, and stays on the question until it is saved', async () => {
  const { feed, taskIds, queued } = await beginRound(3)
  act(() => feed().claim(true))
  let taps: Promise<void>[] = []
  act(() => void (taps = [feed().next(), feed().next()]))
  act(feed().undoWrong)
  expect(feed()).toMatchObject({ busy: true, selectedId: taskIds()[0] })
  await act(() => Promise.all(taps))
  expect(feed()).toMatchObject({ busy: false, selectedId: taskIds()[1] })
  expect(await queued()).toMatchObject([{ resolution: { recalled: true } }])
})

it.each([
  { repeat: 'retrySave', looksAround: false },
  { repeat: 'next', looksAround: false },
  { repeat: 'next', looksAround: true },
] as const)(
  'counts an answer once when its save seems to fail and is repeated: %o',
  async ({ repeat, looksAround }) => {
    const { feed, answer, taskIds, queued } = await beginRound(2)
    vi.mocked(recordRecallAnswer).mockImplementationOnce(async (...given) => {
      await recordRecallAnswer(...given)
      throw new Error('The receipt was lost.')
    })
    await answer(false)
    expect(feed().error).toBe(t('这次回答未能保存，请重试。'))
    expect(feed().session).toMatchObject({ index: 0, responses: [], draft: { recalled: false } })

    if (looksAround) act(() => feed().select(taskIds()[0]!))
    await act(feed()[repeat])
    expect(feed().error).toBeUndefined()
    expect(taskIds()).toHaveLength(3)
    expect(await queued()).toHaveLength(1)
  },
)

it('leaves the next request, and the checkpoint, alone when a save ends after its round was left', async () => {
  const { learner, feed, rerender, prepared } = await beginRound(3)
  act(() => feed().claim(true))
  let saving = Promise.resolve()
  act(() => void (saving = feed().next()))
  rerender({ request: { id: 'second', limit: 2 } })
  expect(feed()).toMatchObject({ busy: false, loading: true, selectedId: 'recall-empty' })
  await act(() => saving)
  await prepared()
  expect(feed().session).toMatchObject({ index: 0, responses: [], items: { length: 2 } })
  expect(await readRecallCheckpoint(learner.space)).toBeNull()
})

it('offers other clips of a word once its answer is open, and keeps a draft while looking back', async () => {
  const { feed, answer, taskIds } = await beginRound(2)
  const [first, second] = taskIds() as [string, string]
  await answer(true)
  act(feed().requestHorizontal)
  expect(feed().extraClipsByTask[second]).toBeUndefined()

  act(() => feed().claim(true))
  await eventually(() => expect(feed().groups[1]!.ids.length).toBeGreaterThan(1))
  const [, example, ...more] = feed().groups[1]!.ids as [string, string]
  const ownClip = feed().session!.items[1]!.card.clip.clipId
  expect([example, ...more]).not.toContain(recallExtraPageId(second, ownClip))
  act(() => feed().select(example))
  expect(feed().selectedId).toBe(example)

  act(() => feed().select(first))
  expect(feed()).toMatchObject({ selectedId: first, session: { draft: { index: 1 } } })
  await act(feed().next)
  act(() => feed().select(example))
  expect(feed()).toMatchObject({ selectedId: second, session: { revealed: false } })
  expect(feed().groups[1]!.ids).toEqual([second])
})

it('goes on after a lost connection with the claim that was made, and its earlier answers', async () => {
  const { feed, answer, taskIds, showAgain } = await beginRound(2)
  await answer(false)
  act(() => feed().claim(true))
  showAgain()
  expect(feed()).toMatchObject({ selectedId: taskIds()[1], session: { draft: { recalled: true } } })
  await act(feed().next)
  expect(feed().roundResults).toHaveLength(2)
})

it('takes no answer while it is hidden', async () => {
  const { feed, answer, rerender, queued } = await beginRound(1)
  act(() => feed().claim(true))
  rerender({ visible: false })
  await answer(false)
  expect(feed().session?.draft?.recalled).toBe(true)
  expect(await queued()).toEqual([])
})

it('says that the session could not be prepared, and prepares it on request', async () => {
  const learner = await signIn()
  const heal = learners.control.plan({ path: '*/pages', status: 400, times: 10 })
  const { feed, prepared } = showFeed(learner, 2)
  await prepared()
  expect(feed()).toMatchObject({ loadError: expect.any(Error), selectedId: 'recall-empty' })
  heal()
  act(feed().retryLoad)
  await eventually(() => expect(feed().session?.items).toHaveLength(2))
})

it.each([
  [recallExtraPageId('task', 'clip:1'), { taskId: 'task', clipId: 'clip:1' }],
  ['recall-extra::clip', undefined],
  ['recall-extra:task:', undefined],
  ['recall-extra:task', undefined],
  ['task:clip', undefined],
])('reads the page id %s', (pageId, parts) => {
  expect(parseRecallExtraPageId(pageId)).toEqual(parts)
})
