/*
 * Checks how the growth read brings together the server's answer, the copy on the device and what
 * still waits in the outbox. Each test signs in a learner, sets up the device copy or the server's
 * replies, and then watches the read or the query cache until the expected figures appear. Waiting
 * is needed because answers, uploads and saved copies arrive in their own time. Subscriptions are
 * handed to atEnd so that they don't outlive their test.
 */
import { expect, it, vi } from 'vitest'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import type { CourseAttempt } from '@/course/model/courseAttempt'
import { saveCourseCompletion } from '@/learning/progress/courseCompletions'
import { eventually, setUpLearners, type Learner } from '@/learning/progress/learner.fixture'
import { pendingLearningEvents, saveLearningEvent } from '@/learning/progress/learningEvents'
import { recordBookSelection } from '@/learning/study/commands/bookSelection'
import { ensureAccountData } from '@/lib/account-sync/accountSync'
import { appApi } from '@/lib/app-api/appApi'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { observeWebAccountSnapshots } from '@/lib/query/webAccountSnapshot'
import { growthSnapshotCache } from './growthSnapshotCache'
import { learningGrowthRead } from './learningGrowthRead'

const learners = setUpLearners()
const GROWTH = '*/growth'

const readOf = ({ userId, space }: Learner) => learningGrowthRead(userId, space)
/**
 * The copy is kept under the space's UUID, while the learner carries the public id.
 */
const deviceCopy = ({ userId, space }: Learner) =>
  growthSnapshotCache(userId, asUuid('spc_', space)!)
/**
 * Undefined until a query with this key exists, so callers wait for it with eventually.
 */
const serverCopy = () =>
  getSessionQueryClient()
    .getQueryCache()
    .findAll({ queryKey: ['account-learning-growth'] })[0]?.state

/** A learner whose device has read the growth once, in an earlier run. */
async function returningLearner() {
  const learner = await learners.signIn({ history: { words: 6, days: 2 } })
  // This read also leaves the copy on the device that the tests below rely on.
  expect((await readOf(learner).get()).totalTrackedWords).toBe(6)
  const client = getSessionQueryClient()
  // Empties the memory but not the device, as a restart would. The next read then has only the
  // device copy to begin with.
  client.removeQueries({ predicate: ({ queryKey }) => String(queryKey[0]).endsWith('-growth') })
  learner.atEnd(observeWebAccountSnapshots(client))
  return learner
}

it('shows the device copy while the server is away, and counts a lesson as soon as it is queued', async () => {
  const learner = await returningLearner()
  // Fails a hundred times, so that repeated requests don't reach a good answer during the test.
  learners.control.plan({ path: GROWTH, status: 503, times: 100 })
  const read = readOf(learner)
  learner.atEnd(read.subscribe(() => {}))
  await eventually(() => expect(serverCopy()).toMatchObject({ data: { confirmedThrough: 0 } }))
  // Waits until the failed request is over. From then on a changed figure can only come from the
  // device.
  await eventually(() => expect(read.snapshot().activity).toBe('idle'))

  // Only the study time is filled in; the cast covers the rest.
  const attempt = { studyMs: 5000 } as CourseAttempt
  await saveCourseCompletion(`${learner.userId}:${learner.space}`, 'first', attempt)
  await eventually(() =>
    expect(read.snapshot()).toMatchObject({
      data: { value: { totalTrackedWords: 6, completedLessons: 1 } },
      error: null,
    }),
  )
})

it('keeps the device copy when the server says that its tag is still good', async () => {
  const learner = await returningLearner()
  const copy = (await deviceCopy(learner).get())!
  // The value changes but its tag doesn't, so the server still calls the copy good. 777 is a
  // number the server never sent: seeing it later proves that the device's value was used.
  await deviceCopy(learner)
    .set({ ...copy, value: { ...copy.value, watchedClips: 777 } })
    .commit()
  await readOf(learner).get()
  await eventually(() =>
    expect(serverCopy()?.data).toMatchObject({
      confirmedThrough: 0,
      etag: copy.etag,
      value: { watchedClips: 777 },
    }),
  )
})

it('replaces an outdated device copy, on the screen and on the device', async () => {
  const learner = await returningLearner()
  const copy = (await deviceCopy(learner).get())!
  // With a tag the server doesn't know, it has to send the full figures, which must push out the
  // 777.
  await deviceCopy(learner)
    .set({ etag: '"old"', value: { ...copy.value, watchedClips: 777 } })
    .commit()
  const read = readOf(learner)
  learner.atEnd(read.subscribe(() => {}))
  await eventually(() =>
    expect(read.snapshot().data?.value.watchedClips).toBe(copy.value.watchedClips),
  )
  // Compares the tag as well, so the new one must have been saved with the value.
  expect(await deviceCopy(learner).get()).toEqual(copy)
})

// This learner has no device copy, so "not modified" refers to nothing that could be shown and
// must fail like a refusal.
it.each([403, 304])('fails on a first answer of %i', async (status) => {
  const learner = await learners.signIn()
  learners.control.plan({ path: GROWTH, status, times: 100 })
  await expect(readOf(learner).get()).rejects.toThrow()
})

it('counts a word whose upload has overtaken the figures', async () => {
  const learner = await learners.signIn()
  const { space } = learner
  learner.atEnd(observeWebAccountSnapshots(getSessionQueryClient()))
  // Taken before the spy is set, or the replacement would call itself.
  const ask = appApi.learningGrowth
  const uploaded = Promise.withResolvers<void>()
  // Holds back the first answer only. It is fetched before the upload and delivered after it, so
  // its figures lack the clip; later requests go straight through.
  vi.spyOn(appApi, 'learningGrowth').mockImplementationOnce(async (...given) => {
    const answer = await ask(...given)
    await uploaded.promise
    return answer
  })
  const read = readOf(learner)
  learner.atEnd(read.subscribe(() => {}))
  // The request must be on its way before the event is saved, or its answer might already include
  // the clip.
  await eventually(() => expect(learner.requests('/growth')).toBe(1))

  await saveLearningEvent(space, {
    eventId: crypto.randomUUID(),
    identityId: loadContent().books[0]!.wordIds[0]!,
    clipId: loadContent().clips[0]!.id,
    resolution: { action: 'advance_no_question', watchCompletion: 'ended' },
    reviewedAt: new Date().toISOString(),
  })
  learner.upload()
  // The outbox has to be empty before the answer is let go. At that point neither of the two knows
  // the clip, and the read must still arrive at 1.
  await eventually(async () => expect(await pendingLearningEvents(space)).toEqual([]))
  uploaded.resolve()
  await eventually(() => expect(read.snapshot().data?.value.watchedClips).toBe(1))
})

it('forecasts the reviews of other books once the server has heard of the choice', async () => {
  const learner = await learners.signIn({ history: { words: 6, days: 1 } })
  learner.atEnd(observeWebAccountSnapshots(getSessionQueryClient()))
  const read = readOf(learner)
  learner.atEnd(read.subscribe(() => {}))
  const due = () => read.snapshot().data?.value.forecastTotal7d
  // There must be reviews due at first, or the zero at the end would prove nothing.
  await eventually(() => expect(due()).toBeGreaterThan(0))
  const selection = { scopeId: asUuid('spc_', learner.space)!, personal: [] }
  // Chooses the second book alone, for which no review is expected to be due.
  const ids = [loadContent().books[1]!.id]
  await recordBookSelection({ ...selection, ids, at: new Date().toISOString() })
  // The forecast is the server's, so the choice has to get there before the figure can change.
  await ensureAccountData(true)
  await eventually(() => expect(due()).toBe(0))
})
