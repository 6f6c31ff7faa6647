/*
 * Feeds altered server answers to the release, lesson admission and progress readers. Each attempt
 * plans one hostile body, then runs the real reading code on it; an error is acceptable if its
 * message matches the stated pattern. The cases also check that proper data can still be read
 * afterwards or alongside, so a bad answer mustn't leave lasting damage.
 */
import { expect, it, onTestFinished } from 'vitest'
import { readCourseProgress } from '@/learning/progress/courseProgressQueries'
import { courseRecordsKey } from '@/learning/progress/courseRecords'
import { appApi, contentApi } from '@/lib/app-api/appApi'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { setUpApplication } from '../../../local-services/application.ts'
import { expectToWithstand } from '../../../local-services/hostileInput.ts'
import { finishedAttempt } from '../model/cards.fixture'
import { courseOutlinePath, courseStages } from '../model/courseOutline'
import { parseCourseRelease, releaseCatalog } from '../model/courseRelease'
import { restoreCourseProgress } from '../model/restoreCourseProgress'
import { courseLessonQuery } from './courseLessonQuery'
import { coursePlaybackSource } from './courseVideo'

const application = setUpApplication()
const LESSON = 'mivelo:lesson:cd4e09115f92d0a23645916ffd6b85a6:hello'

async function signIn() {
  const account = await application.control.createAccount()
  // What signIn returns is run when the test ends, so the session doesn't reach the next test.
  onTestFinished(application.signIn(account))
  const client = getSessionQueryClient()
  const openLesson = () => client.fetchQuery(courseLessonQuery('scope', { lessonId: LESSON }))
  return { account, client, openLesson }
}

it('a hostile release is refused or gives a path, and a lesson opens afterwards', async () => {
  const { openLesson } = await signIn()
  await expectToWithstand({
    cases: 80,
    stated: /is not JSON|Unsupported course release|Invalid (published course|course catalog)/,
    async attempt(body) {
      application.control.plan({ path: '/v1/courses/release', body })
      // Calls the API directly rather than through the release query, so the device's stored
      // release plays no part.
      const { value } = (await contentApi.courseRelease(undefined, undefined, 'en'))!
      const { directory } = releaseCatalog(parseCourseRelease(value))
      // A release that parses must also yield a path and stages. If one of these broke on an odd
      // directory, its error wouldn't match the stated messages.
      courseOutlinePath(directory)
      courseStages(directory)
    },
  })
  // Opened after all the cases, in the same session that received the hostile releases.
  expect((await openLesson()).lesson.id).toBe(LESSON)
})

it('a hostile admission to a lesson is refused, or the lesson opens', async () => {
  const { openLesson } = await signIn()
  await expectToWithstand({
    cases: 80,
    stated: /^SyntaxError|Invalid course document authorization/,
    async attempt(body) {
      application.control.plan({ path: '/v1/course-web/sessions/*', body })
      const { lesson, document } = await openLesson()
      for (const { id: cardId, materials = [] } of lesson.cards) {
        // The grants come from the hostile answer too, so a source is built for every video to
        // exercise them. The result isn't checked, but a throw would have to match the stated
        // pattern.
        for (const video of materials.filter((material) => material.kind === 'video'))
          coursePlaybackSource('https://media', { ...video, cardId }, document?.grant.mediaPlayback)
      }
    },
  })
})

it('a hostile list of finished lessons is refused or read, and the next list is read in full', async () => {
  const { account, client, openLesson } = await signIn()
  // A real completion is stored first, so that a full list is known to contain this lesson.
  const attempt = finishedAttempt((await openLesson()).lesson)
  const completion = { attempt, completedAt: new Date().toISOString() }
  await appApi.completeCourse(account.spaceId!, LESSON, crypto.randomUUID(), completion)
  const scope = `${account.userId}:${account.spaceId}`
  const read = async () =>
    restoreCourseProgress(releaseCatalog(), await readCourseProgress(scope)).completedLessons
  await expectToWithstand({
    cases: 60,
    stated: /is not JSON|Invalid course progress/,
    async attempt(body) {
      // Without this, a list cached by an earlier case could answer the read and the planned body
      // would go unused.
      client.removeQueries({ queryKey: courseRecordsKey(scope) })
      application.control.plan({ path: '*/course-progress', body })
      await read()
      // Reached when the hostile list was accepted. Refetching replaces it in the cache, and
      // throwOnError keeps a failed refetch from passing unnoticed.
      await client.refetchQueries({ queryKey: courseRecordsKey(scope) }, { throwOnError: true })
      expect(await read()).toContain(LESSON)
    },
  })
})
