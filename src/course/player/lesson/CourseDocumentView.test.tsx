// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, render, screen } from '@testing-library/react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { courseLessonQuery } from '@/course/content/courseLessonQuery'
import { finishedAttempt } from '@/course/model/cards.fixture'
import { courseReportAction } from '@/lib/actions/reportActions'
import { publicSpace } from '@/lib/ids/publicIds'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import * as connectivity from '@/lib/connectivity/serviceConnectivity'
import { ensureAccountData } from '@/lib/account-sync/accountSync'
import { setFaultSink, type FaultReport } from '@/lib/telemetry/monitoring'
import { addProductObserver, type ProductEvent } from '@/lib/reporting/productEvents'
import { simulateAppState } from '@/platform/app-state/index.node'
import { playingSounds } from '@/platform/audio/index.node'
import { clipPreparation, player, resetPlayer } from '@/platform/clip-preparation/index.node'
import { mountedSurfaces } from '@/platform/clip-surface/index.node'
import { mountedWebViews } from '@/platform/web-view/index.node'
import { setUpApplication } from '../../../../local-services/application.ts'
import type { TestAccount } from '../../../../local-services/control.ts'
import { expectToWithstand } from '../../../../local-services/hostileInput.ts'
import * as hostRequests from '../host/executeHostRequest'
import type {
  CourseEnvironment,
  CourseHostRecord,
  CourseHostReply,
  CourseMedia,
} from '../host/protocol'
import { CourseDocumentView, type CourseDocumentViewProps } from './CourseDocumentView'

// Tests the phone's variant. The browser's is covered by the browser tests.
vi.mock('@/config/appEnvironment', async (original) => ({
  ...(await original()),
  browserApp: false,
}))

const application = setUpApplication()
const LESSON = 'mivelo:lesson:cd4e09115f92d0a23645916ffd6b85a6:hello'
const [TAUGHT, ASKED] = [`${LESSON}:card:1`, `${LESSON}:card:4`]
const INSETS = { top: 24, left: 0, right: 0, bottom: 0 }

afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.restoreAllMocks()
  simulateAppState('active')
  resetPlayer()
})

async function opened(first: Partial<CourseDocumentViewProps> = {}, learner?: TestAccount) {
  const account = learner ?? (await application.control.createAccount())
  const signOut = application.signIn(account)
  const client = getSessionQueryClient()
  const course = await client.fetchQuery(courseLessonQuery('scope', { lessonId: LESSON }))
  const told = {
    onPath: vi.fn(),
    onFailure: vi.fn(),
    onEntryResult: vi.fn(),
    leaveReview: vi.fn(),
    completeCourse: vi.fn(),
  }
  const viewWith = (props: Partial<CourseDocumentViewProps>) => (
    <QueryClientProvider client={client}>
      <SafeAreaInsetsContext value={INSETS}>
        <CourseDocumentView
          {...course}
          {...told}
          attemptId="attempt"
          spaceId={publicSpace(account.spaceId!)}
          visible
          overlayOpen={false}
          {...props}
        />
      </SafeAreaInsetsContext>
    </QueryClientProvider>
  )
  const { rerender } = render(viewWith(first))
  await screen.findByTestId('course-webview')
  const events: ProductEvent[] = []
  onTestFinished(addProductObserver((event) => events.push(event)))
  return {
    account,
    course,
    signOut,
    events,
    ...told,
    ...playPage(),
    update: (props: typeof first) => rerender(viewWith(props)),
  }
}

function playPage() {
  const [view] = mountedWebViews()
  const received: CourseHostRecord[] = []
  view!.window.miveloCourseReceive = (record: CourseHostRecord) =>
    received.push(JSON.parse(JSON.stringify(record)))
  const environment = () =>
    received.findLast((record) => record.type === 'init')?.environment as CourseEnvironment
  const post = (record: object) =>
    act(() =>
      view!.props.onMessage(
        JSON.stringify({ version: 1, session: environment()?.session, ...record }),
      ),
    )
  async function request(method: string, params?: unknown) {
    const id = crypto.randomUUID()
    post({ id, method, params })
    const reply = () =>
      received.find((record) => record.type === undefined && record.id === id) as CourseHostReply
    await expect.poll(reply).toBeDefined()
    return reply().error ?? reply().result
  }
  const show = (cardId: string) => post({ type: 'rendered', lessonId: LESSON, cardId })
  post({ type: 'ready' })
  return { view: view!, received, environment, post, request, show }
}

const isCovered = () => screen.queryByTestId('course-document-loading') !== null

describe('the view', () => {
  it('offers to practise only a lesson that has taught something', async () => {
    const onPractice = vi.fn()
    const { course, environment, post, update } = await opened({ onPractice })
    expect(environment().canPractice).toBe(true)
    const cards = course.lesson.cards.filter(({ category }) => category === 'exercise')
    update({ onPractice, lesson: { ...course.lesson, cards } })
    post({ type: 'ready' })
    expect(environment().canPractice).toBe(false)
  })

  it('reveals the page once it is drawn and its sounds are there, and again after the background', async () => {
    const sounds = Promise.withResolvers<boolean>()
    vi.spyOn(clipPreparation, 'prepareCourseFeedback').mockReturnValueOnce(sounds.promise)
    const { environment, show, received, onEntryResult } = await opened()
    expect(Object.keys(environment().colors)).toHaveLength(38)
    expect(environment()).toMatchObject({
      active: false,
      canPractice: false,
      nativeCourseVideo: true,
      safeArea: { top: 24 },
    })
    show(TAUGHT)
    expect(isCovered()).toBe(true)
    await act(async () => sounds.resolve(false))
    expect(isCovered()).toBe(false)
    expect(onEntryResult.mock.calls).toEqual([[true]])
    expect(received.at(-1)).toMatchObject({ type: 'activity', active: true })
    await expect.poll(() => player.preparations.size).toBe(2)

    act(() => simulateAppState('background'))
    expect([isCovered(), player.preparations.size]).toEqual([true, 0])
    await act(async () => simulateAppState('active'))
    expect(isCovered()).toBe(false)
  })

  it('counts the page as ready, and plays sounds, only once the loader has gone', async () => {
    const { show, post, update, events } = await opened({ entryBlocked: true })
    const grade = { type: 'course-grade', cardId: ASKED, correct: true, submission: 1 }
    show(TAUGHT)
    post(grade)
    post({ type: 'course-feedback', cue: 'correct' })
    expect([events, player.sounds]).toEqual([[], []])

    update({})
    for (const cardId of [TAUGHT, ASKED]) show(cardId)
    for (const record of [
      grade,
      grade,
      { type: 'course-feedback', cue: 'opening' },
      { type: 'course-feedback', cue: 'fifth' },
    ])
      post(record)
    expect(player.sounds).toEqual(['opening', 'fifth'])
    expect(events).toMatchObject([
      { name: 'course_player_ready', properties: { attempt_id: 'attempt', has_exercises: true } },
      { name: 'exercise_answer_graded', properties: { card_index: 4, exercise_type: 'choice' } },
    ])
  })

  it('fails for the page’s own 404 only, and says so when it is in front', async () => {
    const faults: FaultReport[] = []
    setFaultSink((fault) => faults.push(fault))
    const { view, update, onFailure, onEntryResult } = await opened({ visible: false })
    const { uri } = view.props.source
    act(() => view.props.onHttpError!({ url: `${uri}assets/fox.png`, statusCode: 404 }))
    expect(onEntryResult).not.toHaveBeenCalled()
    act(() => view.props.onHttpError!({ url: uri, statusCode: 404 }))
    expect(faults).toMatchObject([
      {
        fingerprint: ['course', 'webview_http_error', '404'],
        tags: { status: 404, lesson_id: LESSON },
      },
    ])
    expect([mountedWebViews(), onEntryResult.mock.calls, onFailure.mock.calls]).toEqual([
      [],
      [[false]],
      [],
    ])
    for (const visible of [true, false, true]) update({ visible })
    expect(onFailure).toHaveBeenCalledOnce()
  })

  it.each([
    { attemptId: 'attempt', kept: { card: 2 } },
    { attemptId: undefined, kept: null },
  ])(
    'hands the run $kept to a page whose attempt is $attemptId, after a lost connection',
    async ({ attemptId, kept }) => {
      const { account, environment, post } = await opened({ attemptId })
      expect(environment().run).toBeNull()
      post({ type: 'run', run: { card: 2 } })
      const snapshot = connectivity.getServiceConnectivitySnapshot()
      vi.spyOn(connectivity, 'getServiceConnectivitySnapshot').mockReturnValue({
        ...snapshot,
        status: 'unavailable',
      })
      cleanup()
      expect((await opened({ attemptId }, account)).environment().run).toEqual(kept)
    },
  )

  it('gives a page 30 s in the foreground to draw something', async () => {
    const { onFailure } = await opened()
    application.control.plan({ path: '/v1/course-web/*', status: 503, times: 9 })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    act(() => simulateAppState('background'))
    act(() => void vi.advanceTimersByTime(60_000))
    await act(async () => simulateAppState('active'))
    act(() => void vi.advanceTimersByTime(29_999))
    expect(onFailure).not.toHaveBeenCalled()
    act(() => void vi.advanceTimersByTime(1))
    expect(onFailure).toHaveBeenCalledOnce()
  })

  it('unloads the page at a sign-out, which is no failure', async () => {
    const { signOut, onFailure, onEntryResult } = await opened()
    await act(async () => signOut())
    expect([mountedWebViews(), onEntryResult.mock.calls, onFailure.mock.calls]).toEqual([
      [],
      [[false]],
      [],
    ])
  })

  it('plays a video beneath the page, and doesn’t load it anew when it is paused', async () => {
    const { show, post, received } = await opened()
    const control = {
      id: 'v',
      cardId: TAUGHT,
      materialId: 'video',
      paused: false,
      rate: 1,
      bounds: { left: 1, top: 2, width: 3, height: 4 },
    }
    show(TAUGHT)
    post({ type: 'course-video', control })
    await expect.poll(() => mountedSurfaces()[0]?.paused).toBe(false)
    const { configuration, onPosition, onOutsidePause } = mountedSurfaces()[0]!
    expect((await fetch(configuration.uri)).status).toBe(200)
    onPosition!({ positionMs: 250 })
    expect(received.at(-1)).toMatchObject({ id: 'v', event: { kind: 'position', positionMs: 250 } })
    onOutsidePause!({ paused: true })
    expect(received.at(-1)).toMatchObject({ event: { kind: 'status', status: 'paused' } })

    post({ type: 'course-video', control: { ...control, paused: true } })
    expect(mountedSurfaces()[0]!.paused).toBe(true)
    expect(mountedSurfaces()[0]!.configuration).toBe(configuration)
    post({ type: 'ready' })
    expect(mountedSurfaces()).toEqual([])
  })
})

describe('the page’s requests', () => {
  it('get a video’s address and its words', async () => {
    const { request } = await opened()
    await ensureAccountData(true)
    const media = await request('media', { cardId: TAUGHT, materialId: 'video' })
    expect(media).toMatchObject({ uri: expect.any(String) })
    const { uri, transcript } = media as CourseMedia
    expect((await fetch(uri!)).status).toBe(200)
    expect(transcript).toMatchObject({ targetText: 'こんにちは。', translation: 'Hello.' })
    expect(transcript!.tokens[0]).toMatchObject({
      text: 'こんにちは',
      timing: { startMs: expect.any(Number) },
    })
    expect(
      await request('media', { cardId: TAUGHT, materialId: 'video', transcriptOnly: true }),
    ).toEqual({ transcript })
  })

  it('let the newest speech win, and stop only the one that is named', async () => {
    const { request, show } = await opened()
    const first = request('audio', { cardId: TAUGHT, target: 'focus' })
    const second = request('audio', { cardId: ASKED, materialId: 'speech' })
    expect(await first).toEqual({ native: true })
    await expect.poll(() => playingSounds).toHaveLength(1)
    await request('audio', { cardId: TAUGHT, target: 'focus', action: 'stop' })
    show(ASKED)
    expect(playingSounds).toHaveLength(1)
    show(TAUGHT)
    expect([await second, playingSounds]).toEqual([{ native: true }, []])
  })

  it('are refused with their reasons, and the lesson goes on', async () => {
    const { request, onFailure } = await opened()
    const report = {
      cardId: ASKED,
      problems: ['other'],
      correct: false,
      answer: { submitted: true },
      explanation: '',
    }
    const refusals: [string, unknown, string][] = [
      ['media', { cardId: 'none' }, 'Unknown course card'],
      ['media', { cardId: TAUGHT, materialId: 'speech' }, 'Unknown course video'],
      ['audio', { cardId: TAUGHT, materialId: 'none' }, 'Unknown course audio'],
      ['haptic', { kind: 'press' }, 'Invalid feedback'],
      ['complete', {}, 'Invalid completed course run'],
      ['report', { ...report, cardId: TAUGHT }, 'Invalid challenge report'],
      ['report', { ...report, problems: [] }, 'Invalid challenge report'],
      ['report', { ...report, explanation: 'x'.repeat(2001) }, 'Invalid challenge report'],
    ]
    const answers = await Promise.all(refusals.map(([method, params]) => request(method, params)))
    expect(answers).toEqual(refusals.map(([, , error]) => error))
    expect(onFailure).not.toHaveBeenCalled()
  })

  it('queue a report, and leave by way of closing the lesson', async () => {
    const { account, request, leaveReview, onPath } = await opened()
    const report = {
      cardId: ASKED,
      problems: ['other'],
      correct: false,
      answer: { submitted: true },
      explanation: '',
      timeTakenMs: -5,
    }
    expect(await request('report', report)).toMatchObject({ status: 'queued' })
    expect(await courseReportAction.pending(account.userId)).toMatchObject([
      { input: { challenge: { card: { id: ASKED }, timeTakenMs: 0 } } },
    ])
    await request('exit', { destination: 'practice' })
    expect(onPath).not.toHaveBeenCalled()
    await request('exit')
    expect(leaveReview).toHaveBeenCalledBefore(onPath)
  })

  it('only finish the lesson and fetch the artwork while the learner looks away', async () => {
    const { course, request, completeCourse } = await opened({ overlayOpen: true })
    expect(await request('claim-coach', 5)).toBe('Course is inactive')
    expect(await request('exit-fox', { asset: 'poster', offset: 0 })).toMatchObject({
      base64: expect.stringMatching(/^UklGR/),
    })
    expect(await request('complete', finishedAttempt(course.lesson))).toEqual({
      status: 'recorded',
    })
    expect(completeCourse).toHaveBeenCalledOnce()
  })
})

it('answers a hostile message, ignores it or ends the lesson, and opens the lesson again', async () => {
  let page = await opened()
  const bounds = { left: 1, top: 2, width: 3, height: 4 }
  const video = { cardId: TAUGHT, materialId: 'video' }
  const report = { cardId: ASKED, problems: ['other'], correct: false, explanation: '' }
  const messages = [
    { type: 'rendered', lessonId: LESSON, cardId: TAUGHT },
    { type: 'course-grade', cardId: ASKED, correct: true, submission: 1 },
    { type: 'course-video', control: { ...video, id: 'v', paused: false, rate: 1, bounds } },
    { type: 'course-feedback', cue: 'correct' },
    { method: 'media', params: video },
    { method: 'audio', params: { ...video, target: 'focus', action: 'stop' } },
    { method: 'haptic', params: { kind: 'success' } },
    { method: 'claim-coach', params: 5 },
    { method: 'exit-fox', params: { asset: 'poster', offset: 0 } },
    { method: 'report', params: { ...report, answer: { submitted: true }, timeTakenMs: 1 } },
    { method: 'complete', params: finishedAttempt(page.course.lesson) },
  ]
  const execute = vi.spyOn(hostRequests, 'executeHostRequest')
  let turn = 0
  await expectToWithstand({
    cases: 132,
    stated:
      /^(Contract)?Error: (Unknown course|Invalid |Exit animation offset|The lesson has ended)/,
    async attempt(spoil) {
      const { session } = page.environment()
      const sound = { version: 1, session, id: `${turn}`, ...messages[turn++ % messages.length] }
      execute.mockClear()
      act(() => page.view.props.onMessage(spoil(JSON.stringify(sound))))
      await execute.mock.results[0]?.value
      if (page.onFailure.mock.calls.length === 0) return
      cleanup()
      page = await opened()
      throw new Error('The lesson has ended.')
    },
  })
  expect(await page.request('haptic', { kind: 'success' })).toBeNull()
})
