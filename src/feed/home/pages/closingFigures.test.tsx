// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen } from '@testing-library/react'
import type { ReactElement } from 'react'
import { afterEach, expect, it } from 'vitest'
import { loadContent } from '../../../../local-services/content/loadContent.ts'
import { eventually, setUpLearners, type Learner } from '@/learning/progress/learner.fixture'
import { pendingLearningEvents, saveLearningEvent } from '@/learning/progress/learningEvents'
import { loadLearningReplica } from '@/learning/progress/learningReplica'
import { prepareRecallSession } from '@/learning/recall/prepareRecallSession'
import { recallRoundResults } from '@/learning/recall/recallRoundResults'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import type { LearningPagerInputs } from '../LearningPagerInputs'
import type { FeedHeader } from '../useFeedHeader'
import type { LearnView } from '../useLearnView'
import { BoundaryEntry } from './BoundaryEntry'
import { RecallCompletionEntry } from './RecallCompletionEntry'

const learners = setUpLearners()
afterEach(cleanup)

const header = {
  bookTitle: 'N5',
  todayNewCount: 3,
  dailyNewGoal: 3,
  awaitedIds: [] as readonly string[],
} as FeedHeader
const inputsOf = ({ userId, space }: Learner) =>
  ({ userId, spaceId: space, visible: true, flow: { state: {} } }) as LearningPagerInputs
const draw = (page: ReactElement) =>
  render(<QueryClientProvider client={getSessionQueryClient()}>{page}</QueryClientProvider>)
const card = (id: string) => screen.getByTestId(id).textContent

it('shows where the words of a review and a new one stand while nothing can be sent', async () => {
  const learner = await learners.signIn({ history: { words: 6, days: 1 } })
  const { items } = (await loadLearningReplica(learner.space))!
  const { identityId } = items.find(({ reps }) => reps === 0)!
  const afterOne = { ...header, awaitedIds: [asUuid('idn_', identityId)!] }
  const { signal } = new AbortController()
  const session = await prepareRecallSession(learner.space, signal, null)
  const responses = session.items.map(() => ({ recalled: true, at: new Date().toISOString() }))
  const results = recallRoundResults({ ...session, responses })
  learners.control.plan({ path: '*', status: 503, times: Infinity })
  draw(<RecallCompletionEntry {...{ inputs: inputsOf(learner), header: afterOne, results }} />)
  expect(card('recall-milestone-card-1')).toMatch(/0 → 0 \/ \d+已掌握0稳固0巩固6初识1/)
})

it('counts every word of a batch of which the server has heard in part', async () => {
  const learner = await learners.signIn({ history: { words: 12, days: 1 } })
  const { items } = (await loadLearningReplica(learner.space))!
  const words = items.filter(({ reps }) => reps === 0).slice(0, 3)
  const watch = ({ identityId }: (typeof words)[number]) =>
    saveLearningEvent(learner.space, {
      eventId: crypto.randomUUID(),
      identityId,
      clipId: loadContent().clips[0]!.id,
      resolution: { action: 'advance_no_question', watchCompletion: 'ended' },
      reviewedAt: new Date().toISOString(),
    })
  learner.upload()
  await watch(words[0]!)
  await watch(words[1]!)
  await eventually(async () => expect(await pendingLearningEvents(learner.space)).toEqual([]))
  learners.control.plan({ path: '*', status: 503, times: Infinity })
  await watch(words[2]!)

  const entries = words.map((target) => ({
    isNewWord: true,
    watchedToEnd: true,
    step: { stepId: target.targetId, target },
  }))
  const view = { boundaryShown: true, snapshot: { entries } } as unknown as LearnView
  draw(<BoundaryEntry {...{ inputs: inputsOf(learner), header, view }} />)
  expect(card('learn-boundary-card-1')).toMatch(
    /已学 12 → 15 \/ \d+已掌握0稳固0巩固0初识15 \(\+3\)/,
  )
})

it('counts a new word after a restart, before the server has heard of it', async () => {
  const learner = await learners.signIn()
  const { items } = (await loadLearningReplica(learner.space))!
  const awaitedIds = [asUuid('idn_', items[0]!.identityId)!]
  const view = { boundaryShown: true, snapshot: { entries: [] } } as unknown as LearnView
  const afterOne = { ...header, awaitedIds, todayNewCount: 1, dailyNewGoal: 1, reviewDueTotal: 1 }
  draw(<BoundaryEntry {...{ inputs: inputsOf(learner), header: afterOne, view }} />)
  expect(card('learn-boundary-card-1')).toMatch(/已学 0 → 1 \/ \d+已掌握0稳固0巩固0初识1 \(\+1\)/)
})
