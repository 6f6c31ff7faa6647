/*
 * Runs the collection queries for a signed-in test learner. The first test keeps a query observed,
 * writes through the prepared commands and waits until the observer shows the change. The second
 * calls listStudyBooks directly while some requests fail. Both use the same learner and shape the
 * server's answers with control.plan.
 */
import { QueryObserver } from '@tanstack/react-query'
import { expect, it, onTestFinished } from 'vitest'
import { observeLearningState } from '@/learning/app/observeLearningState'
import {
  prepareCreatePersonalWordbook,
  preparePersonalMembership,
} from '@/learning/study/commands/personalWordbooks'
import { listStudyBooks } from '@/learning/study/studyBooks'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { observeReplicaQueries } from '@/lib/replica/replicaQueryObservation'
import { setAccountSyncActive } from '@/lib/account-sync/accountSync'
import { sampleWord, setUpSignedInLearner } from '../../../local-services/signedInLearner.ts'
import { studyBooksQuery } from './studyCollectionQueries'

const learner = setUpSignedInLearner({ wordbooks: ['N4'] })

it('lists a new collection and counts its word, though the server tells of them last', async () => {
  const { space, account, control } = learner
  const client = getSessionQueryClient()
  const books = new QueryObserver(client, studyBooksQuery(space))
  onTestFinished(observeLearningState(client, [account.userId, account.sessionId]))
  onTestFinished(observeReplicaQueries(client))
  // The empty listener makes the query active, so invalidating it leads to a new fetch. Without a
  // subscriber the observer's result would not follow the writes.
  onTestFinished(books.subscribe(() => {}))
  const own = () => books.getCurrentResult().data?.filter(({ personal }) => personal)
  // Polls, since the change arrives some time after the commit. Fields that aren't named are
  // ignored, but the number of collections has to match.
  const lists = (expected: object[]) => expect.poll(own).toMatchObject(expected)
  await setAccountSyncActive(true)
  await lists([])

  // Holds back answers on the `/study` path by 200 ms, so the local tables change well before the
  // server's snapshot arrives.
  control.plan(({ path }) => (path.endsWith('/study') ? { delayMs: 200 } : undefined))
  await prepareCreatePersonalWordbook(space, 'Pets').commit()
  await lists([{ title: 'Pets', selected: false, total: 0 }])
  // The wait before this has passed, so there is a first collection to take the id from.
  await preparePersonalMembership(space, own()![0]!.id, sampleWord('猫').id, true).commit()
  await lists([{ total: 1 }])
})

it('lists a collection without its progress when the server has none for it', async () => {
  const { space, control } = learner
  // Fails just the requests that name a bookId. The list must still resolve, with total undefined
  // where progress couldn't be had.
  control.plan(({ incoming }) => (incoming.url?.includes('bookId=') ? { status: 404 } : undefined))
  const books = await listStudyBooks(space)
  expect(books.map(({ total }) => total)).toEqual([undefined, 9, undefined, undefined, undefined])
})
