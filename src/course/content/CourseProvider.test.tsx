// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { courseCompletionAction } from '@/learning/progress/courseCompletions'
import { setDeviceForeground, setDeviceNetwork } from '@/lib/device/deviceEnvironment'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { publicSpace } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { setDebugLogWriter } from '@/lib/telemetry/debugLog'
import { courseRelease } from '../../../local-services/api/course/publishedCourse.ts'
import { setUpApplication } from '../../../local-services/application.ts'
import { finishedAttempt } from '../model/cards.fixture'
import { clearContentResources } from '../packages/contentStorage'
import { courseReleaseQuery } from './courseReleaseQuery'
import { CourseProvider, useCourses } from './CourseProvider'

const application = setUpApplication()
/**
 * In the order of the path: a jump to SA skips A and KA.
 */
const [A, KA, SA] = ['a', 'k', 's'].map((row) => `mivelo:alphabet:hiragana:row:${row}`) as [
  string,
  string,
  string,
]
const RELEASE = '/v1/courses/release'

afterEach(async () => {
  // Unmounted first, so that the resets below don't set a mounted provider to work.
  cleanup()
  setDeviceNetwork('wifi', true)
  setDeviceForeground(true)
  await clearContentResources()
  // The device keeps the last release that it has seen, whoever signs in next.
  application.control.clearPlans()
  // With the plans gone, this fetches the real release, which takes the place of any that a test
  // has published.
  await getSessionQueryClient().fetchQuery({ ...courseReleaseQuery(), staleTime: 0 })
})

function mount(scope: string) {
  // The session's own client, shared by all mounts. A test that imitates a restart has to clear it
  // itself.
  const client = getSessionQueryClient()
  return renderHook(useCourses, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={client}>
        <CourseProvider scope={scope}>{children}</CourseProvider>
      </QueryClientProvider>
    ),
  }).result
}

/**
 * Signs in a new account and mounts the provider for it. Requests are recorded only once the
 * lessons and the path are ready, so a test sees just those that it causes.
 */
async function learner() {
  const account = await application.control.createAccount()
  const signOut = application.signIn(account)
  onTestFinished(signOut)
  const courses = mount(`${account.userId}:${publicSpace(account.spaceId!)}`)
  await expect.poll(() => courses.current.ready && courses.current.pathNavigationReady).toBe(true)
  const requests: string[] = []
  // Keeps the start of each path: "/v1/content/packages/x" becomes "/v1/content/packages". The
  // callback returns undefined and so plans no answer of its own.
  application.control.plan(({ path }) => void requests.push(path.split('/').slice(0, 4).join('/')))
  const open = (lessonId: string, skipped?: string[]) =>
    act(() => courses.current.openLesson(lessonId, skipped))
  return { account, courses, signOut, requests, open }
}

describe('opening a lesson', () => {
  it('goes release, grant, package, and needs the package only once', async () => {
    const { courses, requests, open } = await learner()
    expect(await open(A)).toBe(true)
    // Compares by identity: the catalog must hold the opened lesson itself, not a copy.
    expect(courses.current.catalog.lessons.at(-1)).toBe(courses.current.openedCourse!.lesson)
    // Three openings make only two rounds of requests, since a lesson that is already open needs
    // none.
    expect(await open(A)).toBe(true)
    act(courses.current.leaveReview)
    // No card was reported as shown, so there is no attempt to keep.
    expect(courses.current.progress.attempts).toEqual({})
    expect(await open(A)).toBe(true)
    const opening = [RELEASE, '/v1/course-web/sessions']
    expect(requests).toEqual([...opening, '/v1/content/packages', ...opening])
  })

  const grant = (ticket: string, lifetimeMs: number) => ({
    status: 200,
    json: { ticket, expiresAt: Date.now() + lifetimeMs },
  })
  // The first grant has a ticket in three parts and lasts ten minutes. The other two have two
  // parts and last one and fifteen minutes, too short and too long.
  it.each([
    { fault: () => ({ status: 403 }), message: 'Course document authorization is unavailable.' },
    { fault: () => grant('a.b.c', 600_000), message: 'Invalid course document authorization.' },
    { fault: () => grant('a.b', 60_000), message: 'Invalid course document authorization.' },
    { fault: () => grant('a.b', 900_000), message: 'Invalid course document authorization.' },
  ])('fails with "$message", and succeeds at a retry', async ({ fault, message }) => {
    const { courses, open } = await learner()
    // The plan is used up by one request, so the retry at the end gets the usual answer.
    application.control.plan({ path: '/v1/course-web/*', ...fault() })
    expect(await open(A)).toBe(false)
    await expect.poll(() => courses.current.lessonLoadError?.message).toBe(message)
    // A failed opening must also take the cover away, or the learner couldn't reach the lessons
    // again.
    expect(courses.current).toMatchObject({
      activeLessonId: null,
      entryPhase: null,
      loadingLesson: false,
    })
    expect(await act(courses.current.retryLesson)).toBe(true)
  })

  it('asks nobody while the device is offline', async () => {
    const { courses, requests, open } = await learner()
    setDeviceNetwork('none', false)
    expect(await open(A)).toBe(false)
    await expect.poll(() => courses.current.lessonLoadError).toMatchObject({ key: '联网后再试' })
    // Not even the release is asked for.
    expect(requests).toEqual([])
  })

  it('refuses a second one meanwhile, and applies nothing after a sign-out', async () => {
    const { courses, requests, signOut } = await learner()
    const signedOut = Promise.withResolvers<void>()
    // Holds the grant back until the learner has signed out.
    application.control.plan({ path: '/v1/course-web/*', after: signedOut.promise })
    // Not awaited, because the opening has to be still under way for the next steps.
    const opening = courses.current.openLesson(A)
    expect(await courses.current.openLesson(KA)).toBe(false)
    // Signing out earlier would miss the moment in question, when the grant has been asked for but
    // not given.
    await expect.poll(() => requests).toContain('/v1/course-web/sessions')
    act(signOut)
    signedOut.resolve()
    expect(await opening).toBe(false)
    expect(courses.current.openedCourse).toBeNull()
  })

  it('saves a jump only once its lesson has loaded', async () => {
    const { courses, open } = await learner()
    application.control.plan({ path: '/v1/course-web/*', status: 500 })
    await open(SA, [A, KA])
    expect(courses.current.pathNavigation.lastJump).toBeNull()
    // The retry is given no arguments, so it has to remember the skipped lessons from the failed
    // opening.
    await act(courses.current.retryLesson)
    await expect
      .poll(() => courses.current.pathNavigation)
      .toEqual({
        lastJump: { lessonId: SA, previousCompletion: null },
        skippedLessonIds: [A, KA],
      })
  })
})

describe('an open lesson', () => {
  it('is left only when the learner says so', async () => {
    const { courses, open } = await learner()
    await open(A)
    const [first, second] = courses.current.openedCourse!.lesson.cards
    // Showing the second card is what completes the first, as the attempt below confirms.
    courses.current.noteShownCard(second!.id)
    const staying = courses.current.requestExit()
    // While the first request waits for an answer, a second one is refused at once and leaves the
    // first waiting.
    expect(await courses.current.requestExit()).toBe(false)
    expect(await open(KA)).toBe(false)
    expect(courses.current.exitLessonId).toBe(A)
    expect(courses.current.progress.attempts[A]!.completed).toEqual([first!.id])
    act(courses.current.cancelExit)
    expect(await staying).toBe(false)

    const leaving = courses.current.requestExit()
    act(courses.current.confirmExit)
    expect(await leaving).toBe(true)
    expect(courses.current).toMatchObject({ activeLessonId: null, overlayOpen: false })
  })

  it('is queued once when it is finished, and tells nobody of a success before there is one', async () => {
    const { account, courses, open } = await learner()
    await open(A)
    // Both calls of each pair below use this one function, as two quick taps in the same render
    // would.
    const { completeCourse, openedCourse } = courses.current
    const attempt = finishedAttempt(openedCourse!.lesson)
    await expect(completeCourse(KA, attempt)).rejects.toThrow('Course session is no longer active')
    await expect(completeCourse(A, { ...attempt, completed: [] })).rejects.toThrow(
      'Only completed courses may be recorded',
    )
    const twice = () =>
      act(() => Promise.allSettled([completeCourse(A, attempt), completeCourse(A, attempt)]))

    // Throws when the attempt is turned into JSON, which makes the write fail.
    const unwritable = { ...attempt, toJSON: vi.fn().mockThrow(new Error('The disk is full.')) }
    // The second call has a good attempt and fails all the same: calls made during a save share
    // its outcome.
    const failed = await Promise.allSettled([
      completeCourse(A, unwritable),
      completeCourse(A, attempt),
    ])
    expect(failed.map(({ status }) => status)).toEqual(['rejected', 'rejected'])
    // The failure must not block the next save, and two calls still leave one entry in the queue.
    expect((await twice()).map(({ status }) => status)).toEqual(['fulfilled', 'fulfilled'])
    expect(await courseCompletionAction.pending(account.userId)).toHaveLength(1)
    expect(courses.current.progress).toMatchObject({ lastLessonId: A, completedLessons: [A] })
    // A finished lesson is left without asking the learner.
    expect(await act(courses.current.requestExit)).toBe(true)

    cleanup() // as after a change of the interface language
    // The new provider starts without the state of the old one, so the completed lesson has to
    // come from what was kept outside it.
    const again = mount(`${account.userId}:${publicSpace(account.spaceId!)}`)
    await expect.poll(() => again.current.progress.completedLessons).toEqual([A])
  })

  it('counts as being saved until the server has taken it, also after a refusal', async () => {
    const { account, courses, open } = await learner()
    await open(A)
    const attempt = finishedAttempt(courses.current.openedCourse!.lesson)
    application.control.plan({ path: '*/completion', status: 422 })
    onTestFinished(courseCompletionAction.observe(account.userId))
    // Resolves although the server will refuse: the lesson is queued by then, and the refusal
    // shows up later as saveError.
    await act(() => courses.current.completeCourse(A, attempt))
    await expect.poll(() => courses.current.saveError).not.toBeNull()

    const answer = Promise.withResolvers<void>()
    // Keeps the retry unanswered, so that the state in between can be seen.
    application.control.plan({ path: '*/completion', after: answer.promise })
    act(() => courses.current.retrySave())
    await expect.poll(() => courses.current.saveError).toBeNull()
    // The error goes as soon as the retry begins, but saving lasts until the answer.
    expect(courses.current.saving).toBe(true)
    answer.resolve()
    await expect.poll(() => courses.current.saving).toBe(false)
    expect(courses.current.saveError).toBeNull()
  })
})

describe('releases', () => {
  // Publishes the current release again with only its edition changed, and has the client fetch
  // it. The function returned reads which edition the provider shows at the moment.
  async function publishEdition(courses: ReturnType<typeof mount>) {
    const json = { ...(await courseRelease('en')), editionRevision: 'next' }
    application.control.plan({ path: RELEASE, status: 200, json })
    await act(() => getSessionQueryClient().refetchQueries({ queryKey: ['course-release'] }))
    return () => courses.current.publishedRelease?.editionRevision
  }

  it('are shown to a guest at once, and after a restart without a network', async () => {
    const first = mount('anonymous:none')
    // Gives false until the provider is ready and then the number of running fetches, so 0 means
    // ready and idle.
    await expect.poll(() => first.current.ready && getSessionQueryClient().isFetching()).toBe(0)
    cleanup()
    // With the memory emptied as well, only what the device has stored can provide a release.
    getSessionQueryClient().clear()
    // A release without a manifest can't be used, so this fetch fails.
    application.control.plan({ path: RELEASE, status: 200, json: { releaseId: '0' } })
    const second = mount('anonymous:none')
    // Waits for the failure itself; checked earlier, the provider might be ready only because the
    // bad answer hadn't come yet.
    await expect
      .poll(
        () =>
          getSessionQueryClient()
            .getQueryCache()
            .find({ queryKey: ['course-release'], exact: false })?.state.error,
      )
      .toBeTruthy()
    expect(second.current).toMatchObject({ ready: true, loadError: null })
  })

  it('and jumps that another version stored give way to the newest release and no jumps', async () => {
    const { account, courses, signOut } = await learner()
    const release = courses.current.publishedRelease!
    // Differs from the published release in the player's host version alone.
    const player = { ...release.manifest.player, hostVersion: 0 }
    const stored = {
      'course-usable-release': { ...release, manifest: { ...release.manifest, player } },
      [`course-path:${account.spaceId}`]: { skippedLessonIds: [A] },
    }
    // The provider and the session end before the rows are written, so that neither replaces them.
    cleanup()
    signOut()
    const database = await getDeviceDatabase()
    // Written straight into the table, as values in these forms would be left by another version.
    // The key is a JSON array that includes the user id.
    for (const [key, value] of Object.entries(stored)) {
      await database.execute(
        'INSERT OR REPLACE INTO local_device_values (id, payload) VALUES (?, ?)',
        [JSON.stringify(['account-device', account.userId, key]), JSON.stringify(value)],
      )
    }

    onTestFinished(application.signIn(account))
    const again = mount(`${account.userId}:${publicSpace(account.spaceId!)}`)
    // A stored path of an unknown form must not keep the navigation from becoming ready.
    await expect.poll(() => again.current.ready && again.current.pathNavigationReady).toBe(true)
    expect(again.current.publishedRelease).toEqual(release)
  })

  it('become usable only once the next lesson is on the device, which waits for the foreground', async () => {
    const { courses, requests } = await learner()
    setDeviceForeground(false)
    const edition = await publishEdition(courses)
    expect(edition()).not.toBe('next')
    // In the background the release is fetched, but nothing is prepared for it.
    expect(requests).toEqual([RELEASE])
    setDeviceForeground(true)
    await expect.poll(edition).toBe('next')
    // Leaves out the release and counts what the preparation asked for: sessions, packages and
    // builds.
    expect(requests.filter((path) => /course-web|packages|builds/.test(path))).toHaveLength(3)
  })

  it('become usable when their preparation is started over while the page is being warmed up', async () => {
    const { courses } = await learner()
    const startedOver = Promise.withResolvers<void>()
    let isWarming = false
    // Holds back only the first request for a build; later ones are answered as usual.
    application.control.plan(({ path }) => {
      if (isWarming || !path.startsWith('/course/builds/')) return undefined
      isWarming = true
      return { after: startedOver.promise }
    })
    const edition = await publishEdition(courses)
    await expect.poll(() => isWarming).toBe(true)
    // Going to the background and back starts the preparation over while the first one still waits
    // for its build.
    act(() => {
      setDeviceForeground(false)
      setDeviceForeground(true)
    })
    // The first preparation gets its answer only now, when it has already been replaced.
    startedOver.resolve()
    await expect.poll(edition).toBe('next')
  })

  it('stay as they are while the page can’t be warmed up, until the learner retries', async () => {
    const { courses } = await learner()
    const logged: string[] = []
    setDebugLogWriter(({ event }) => logged.push(event))
    onTestFinished(() => setDebugLogWriter(undefined))
    application.control.plan({ path: '/course/builds/*', status: 200 })
    const edition = await publishEdition(courses)
    // The provider shows nothing of the failure, so the log is the only sign that the preparation
    // has ended.
    await expect.poll(() => logged).toContain('release_preparation_failed')
    expect(edition()).not.toBe('next')
    expect(courses.current.loadError).toBeNull()

    // The server reports no change, so it must be the repeated preparation that makes the edition
    // usable.
    application.control.plan({ path: RELEASE, status: 304 })
    act(courses.current.retryLoad)
    await expect.poll(edition).toBe('next')
  })
})
