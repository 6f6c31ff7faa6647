/*
 * Runs the report actions against a local application whose control can create accounts, list
 * stored rows and plan answers. Each test signs in with a new account, so queues and rows start
 * empty. Saving a report just puts it in the queue; it goes out when an observer is started, which
 * is why the tests look at the queue and the server separately.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { submitDeferredStateRows } from './deferredStateRows'
import type { ClipQualityReason } from './clipQualityReasons'
import {
  clipReportAction,
  courseReportAction,
  saveClipQualityReport,
  type CourseReport,
} from './reportActions'

const SPACE = '0f8fad5b-d9cb-469f-a165-70867728950e'
const CLIP = '7c9e6679-7425-40de-944b-e07fc1f90ae7'
/**
 * Builds the prefixed form of an id: `spc_` and the space above give
 * `spc_0f8fad5bd9cb469fa16570867728950e`.
 */
const publicId = (prefix: string, id: string) => prefix + id.replaceAll('-', '')

const application = setUpApplication()
let account: TestAccount
let signOut = () => {}
beforeEach(async () => {
  account = await application.control.createAccount()
  signOut = application.signIn(account)
})
afterEach(() => signOut())

const reports = () => application.control.rows.list(account.accountId, 'clip_quality_reports')

it('brings each report about a clip to the server, as a row of its own', async () => {
  // The first report uses prefixed ids and the second bare UUIDs; both must be stored as the same
  // bare UUIDs.
  const ids = [publicId('spc_', SPACE), publicId('clp_', CLIP)] as const
  expect(await saveClipQualityReport(...ids, 'subtitle', '  ')).toBe(true)
  expect(await saveClipQualityReport(SPACE, CLIP, 'other', ' too fast ')).toBe(true)
  // Read before the observer starts, because reports leave the queue once they are sent. The ids
  // are needed below, as each row takes the id of its queued report.
  const queued = await clipReportAction.pending(account.userId)
  const stop = clipReportAction.observe(account.userId)
  await expect.poll(reports).toHaveLength(2)
  const sent = { space_id: SPACE, clip_id: CLIP }
  const row = (index: number) => reports().find(({ id }) => id === queued[index]!.id)
  const reported_at = queued[0]!.input.at
  expect(row(0)).toMatchObject({ ...sent, reason: 'subtitle', note: null, reported_at })
  expect(row(1)).toMatchObject({ ...sent, reason: 'other', note: 'too fast' })
  stop()
})

// What a case leaves out falls back to a valid id, so each case breaks one rule. The last note is
// one character over the limit of 200.
it.each([
  { space: 'space', reason: 'subtitle', why: 'the space has no id' },
  { clip: publicId('spc_', CLIP), reason: 'subtitle', why: 'the clip is none' },
  { reason: 'subtitle', note: 'x', why: 'a note stands beside a reason from the list' },
  { reason: 'other', note: 'x'.repeat(201), why: 'the note is too long' },
])('queues no report when $why', async ({ space = SPACE, clip = CLIP, reason, note }) => {
  expect(await saveClipQualityReport(space, clip, reason as ClipQualityReason, note)).toBe(false)
  expect(await clipReportAction.pending(account.userId)).toEqual([])
})

// Here the call rejects and doesn't return false: without a note the early check passes, and the
// decoder of the action finds the bad reason.
it('refuses a reason that is not on the list', async () => {
  const reason = 'boring' as ClipQualityReason
  await expect(saveClipQualityReport(SPACE, CLIP, reason)).rejects.toThrow(
    'Invalid quality report.',
  )
})

/**
 * A complete report. `change` replaces whole top-level fields, so a test that alters part of the
 * challenge has to spread the rest itself.
 */
const courseReport = (change: Partial<CourseReport> = {}): CourseReport => ({
  challenge: {
    lessonId: 'lesson',
    lessonRevision: 1,
    card: { id: 'card' },
    answer: { submitted: true },
    correct: false,
    timeTakenMs: 900,
    interfaceLanguage: 'en',
  },
  problems: ['audio'],
  explanation: '',
  ...change,
})

it.each([
  { answer: undefined, why: 'once the server has recorded it' },
  { answer: { status: 'seen', id: '1', createdAt: '2025-01-01' }, why: 'after an odd answer' },
])('sends a report about an exercise once: $why', async ({ answer }) => {
  // Undefined leaves the request to the application's own handling, so the first case gets a real
  // receipt.
  const asked = vi.fn(() => (answer ? { status: 200, json: answer } : undefined))
  application.control.plan(({ path }) =>
    path === '/v1/challenges/card/reports' ? asked() : undefined,
  )
  await courseReportAction.save(courseReport())
  const stop = courseReportAction.observe(account.userId)
  // The odd answer fails the receipt check, and still the report must leave the queue without a
  // second request.
  await expect.poll(() => courseReportAction.pending(account.userId)).toEqual([])
  expect(asked).toHaveBeenCalledOnce()
  stop()
})

it('takes no report about an exercise that was not answered, or without a problem', async () => {
  const { challenge } = courseReport()
  for (const broken of [
    courseReport({ problems: [] }),
    courseReport({ challenge: { ...challenge, answer: { submitted: false } } }),
    courseReport({ challenge: { ...challenge, card: { id: '' } } }),
  ]) {
    await expect(courseReportAction.save(broken)).rejects.toThrow(
      'Invalid completed challenge report.',
    )
  }
})

it('writes rows once, however often they are sent, and says why they were refused', async () => {
  const { signal } = new AbortController()
  const row = { op: 'PUT', table: 'clip_quality_reports', id: CLIP } as const
  const send = (id: string, opData: Record<string, unknown>) =>
    submitDeferredStateRows('clip-test', id, [{ ...row, opData }], signal)
  // The second call repeats both the id and the content, and has to resolve like the first.
  await send('1', { reason: 'accent' })
  await send('1', { reason: 'accent' })
  expect(reports()).toHaveLength(1)
  // A new id makes this a write of its own, and it names a user other than the signed-in one.
  await expect(send('2', { user_id: SPACE })).rejects.toMatchObject({
    fault: { code: 'WRONG_SUBJECT', category: 'authorization', recovery: 'none' },
  })
})
