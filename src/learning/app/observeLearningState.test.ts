/*
 * Publishes study changes and counts how often the queries on the screen are read again. `observe`
 * starts the observers for the signed-in account, and `show` puts up a query with old data whose
 * read function is a counter. A test has to observe before it publishes, and it polls the counts,
 * since the work on a change goes on after `publishStudyChange` returns.
 */
import { focusManager, QueryObserver, type QueryKey } from '@tanstack/react-query'
import { expect, it, onTestFinished, vi } from 'vitest'
import {
  madeUpUuid,
  sampleWord,
  setUpSignedInLearner,
} from '../../../local-services/signedInLearner.ts'
import { courseProgressKey, courseRecordsKey } from '@/learning/progress/courseRecords'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { publishStudyChange } from '@/lib/replica/studyChanges'
import { setFaultSink } from '@/lib/telemetry/monitoring'
import { WorkOwner } from '@/lib/work/workScheduler'
import { observeLearningState } from './observeLearningState'

const learner = setUpSignedInLearner()
const [cat, dog] = [sampleWord('猫').id, sampleWord('犬').id]

/**
 * The observers stop with the test that began them, so they don't answer the changes of the next
 * one.
 */
function observe() {
  const { userId, sessionId } = learner.account
  onTestFinished(observeLearningState(getSessionQueryClient(), [userId, sessionId]))
}

/** A query on the screen that has its data. Gives how often it has been read again. */
function show(queryKey: QueryKey, study?: { space: string; detailId: string }) {
  const queryFn = vi.fn(async () => 'new')
  const options = { queryKey, queryFn, initialData: 'old', meta: { study } }
  new QueryObserver(getSessionQueryClient(), options).subscribe(() => {})
  return () => queryFn.mock.calls.length
}
const showWord = (detailId: string, space = learner.space) => show([detailId], { space, detailId })

it('loses no change when a newer one overtakes it', async () => {
  observe()
  const [catReads, dogReads] = [showWord(cat), showWord(dog)]
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  publishStudyChange({ kind: 'content', language: 'en', identityIds: [cat] })
  // Gives the first change 25 ms of faked timer time, so the second is published when work on the
  // first may have begun. Both words must still be read once.
  vi.advanceTimersByTime(25)
  vi.useRealTimers()
  publishStudyChange({ kind: 'state', identityIds: [dog] })
  await expect.poll(() => [catReads(), dogReads()]).toEqual([1, 1])
})

it('leaves queries alone for content in another language', async () => {
  observe()
  const [catReads, dogReads] = [showWord(cat), showWord(dog)]
  publishStudyChange({ kind: 'content', language: 'zh-CN', identityIds: [cat] })
  // This change is a marker: once the dog has been read again, the earlier change has had its
  // turn, and a count of 0 for the cat isn't just too early.
  publishStudyChange({ kind: 'content', language: 'en', identityIds: [dog] })
  await expect.poll(dogReads).toBe(1)
  expect(catReads()).toBe(0)
})

it('reads everything again, and reports it, when a change cannot be worked out', async () => {
  const report = vi.fn()
  setFaultSink(report)
  onTestFinished(() => setFaultSink(undefined))
  observe()
  // The change names the cat, while this query is for the dog in a made-up space. That it is read
  // shows that the fallback doesn't go by words.
  const dogReads = showWord(dog, madeUpUuid(1))
  publishStudyChange({ kind: 'content', language: 'en', identityIds: [cat] })
  await expect.poll(dogReads).toBe(1)
  expect(report.mock.calls).toMatchObject([[{ code: 'projection_failed' }]])
})

it('renews the course progress when its records are fetched, not when they are set', async () => {
  observe()
  const client = getSessionQueryClient()
  const reads = show(courseProgressKey('scope'))
  // `setQueryData` reports a success that is marked as manual, which the observer passes over. The
  // fetch below carries no such mark.
  client.setQueryData(courseRecordsKey('scope'), [])
  expect(reads()).toBe(0)
  // With a `staleTime` of 0 the records that were just set count as stale, so the query function
  // does run.
  await client.query({ queryKey: courseRecordsKey('scope'), queryFn: () => [], staleTime: 0 })
  expect(reads()).toBe(1)
})

it('sweeps the dictionary only in the foreground', () => {
  // Comes before `observe`, so that an interval begun there is one that the test can advance.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => focusManager.setFocused(undefined))
  const jobs = vi.spyOn(WorkOwner.prototype, 'defer')
  observe()
  focusManager.setFocused(false)
  // Fifteen minutes in the background defer no work, and the five in the foreground after them
  // defer one sweep.
  vi.advanceTimersByTime(900_000)
  focusManager.setFocused(true)
  vi.advanceTimersByTime(300_000)
  expect(jobs.mock.calls).toEqual([['study-cache', expect.any(Function), 'maintenance']])
})
