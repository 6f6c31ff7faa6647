/*
 * Checks reading, saving and retrying of completions together, with planned server answers and the
 * session's own query client. Each test signs in and builds its scope as user id, colon, space.
 */
import { expect, it } from 'vitest'
import type { CourseAttempt } from '@/course/model/courseAttempt'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import {
  pendingCourseCompletions,
  retryCourseSubmissions,
  saveCourseCompletion,
} from './courseCompletions'
import { readCourseProgress } from './courseProgressQueries'
import { courseRecordsKey } from './courseRecords'
import { eventually, setUpLearners } from './learner.fixture'

const learners = setUpLearners()
const attempt = { studyMs: 1000 } as CourseAttempt
/**
 * Reads past the cached progress, so each call derives the lessons anew from the records and the
 * queue.
 */
const lessonsOf = async (scope: string) => (await readCourseProgress(scope))?.completedLessons

it('knows a queued lesson without the server, and fails only when it knows nothing', async () => {
  const { userId, space } = await learners.signIn()
  const scope = `${userId}:${space}`
  learners.control.plan({ path: '*/course-progress', status: 503, times: 100 })
  // Without this the query could repeat the failing request before it rejects.
  getSessionQueryClient().setQueryDefaults(courseRecordsKey(scope), { retry: false })
  await expect(lessonsOf(scope)).rejects.toMatchObject({ status: 503 })
  await saveCourseCompletion(scope, 'greetings', attempt)
  // The server still answers 503 and no list is cached, so the lesson can come only from the
  // queue.
  expect(await lessonsOf(scope)).toEqual(['greetings'])
})

it("sends a refused completion again when asked, and keeps it against the server's older list", async () => {
  const learner = await learners.signIn()
  const scope = `${learner.userId}:${learner.space}`
  learners.control.plan({ path: '*/completion', status: 422 })
  // The plans are used in order: the first upload is refused, the repeated one accepted.
  learners.control.plan({ path: '*/completion', status: 200, json: {} })
  await saveCourseCompletion(scope, 'greetings', attempt)
  learner.upload()
  await eventually(async () => expect(await pendingCourseCompletions(scope)).toEqual([]))
  // A refused completion is no longer pending, so it doesn't count as progress either.
  expect(await lessonsOf(scope)).toEqual([])

  await retryCourseSubmissions(scope)
  // The first request came from reading the lessons above, the second from the refetch after the
  // confirmation.
  await eventually(() => expect(learner.requests('/course-progress')).toBe(2))
  await eventually(() => expect(getSessionQueryClient().isFetching()).toBe(0))
  expect(await lessonsOf(scope)).toEqual(['greetings'])
})

it("refuses another account's scope, and one without a space", async () => {
  const { userId, space } = await learners.signIn()
  // The first scope fails on the account, the second on "none", which isn't a space id.
  for (const scope of [`somebody:${space}`, `${userId}:none`]) {
    const saving = saveCourseCompletion(scope, 'greetings', attempt)
    await expect(saving).rejects.toMatchObject({ name: 'AccountStateUnavailableError' })
  }
})
