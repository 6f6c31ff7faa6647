import type { Sessions } from '../../auth/sessions.ts'
import type { Database } from '../../database.ts'
import { type Call, header, isRecord, readRecord } from '../../http/call.ts'
import { invalid, notFound } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import { differentRequest, invalidKey, type Receipts } from '../../receipts.ts'
import type { ReplicaRows } from '../../sync/replicaRows.ts'
import { readId } from '../ids.ts'

type Services = {
  database: Database
  sessions: Sessions
  rows: ReplicaRows
  receipts: Receipts
}

/** What the learner's devices report: answers, finished lessons, mistakes in exercises. */
export function learningRoutes({ database, sessions, rows, receipts }: Services) {
  /** Runs once for an idempotency key, and gives a repeated request the first answer. */
  function once<T>(accountId: string, call: Call, body: unknown, run: (key: string) => T): T {
    const key = header(call, 'idempotency-key')
    if (!key || key.length > 128) throw invalidKey()
    return database.transaction(() => {
      const request = { path: call.url.pathname, body }
      const known = receipts.lookUp<T>(accountId, key, request)
      if (known.status === 'different-request') throw differentRequest()
      if (known.status === 'found') return known.answer
      const answer = run(key)
      receipts.save(accountId, key, known.requestDigest, answer)
      return answer
    })()
  }

  function requireSpace(accountId: string, value: unknown): string {
    const space = readId('spc_', value)
    if (!rows.get(accountId, 'learning_spaces', space)) throw notFound('No such learning space.')
    return space
  }

  return [
    route('POST', '/v1/challenges/:challenge/reports', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const report = await readRecord(call)
      const challenge = isRecord(report.challenge) ? report.challenge : {}
      const card = isRecord(challenge.card) ? challenge.card : {}
      const answered = isRecord(challenge.answer) && challenge.answer.submitted === true
      const { problems } = report
      if (card.id !== call.params.challenge || !answered) {
        throw invalid('A report belongs to an answered exercise.')
      }
      if (!Array.isArray(problems) || problems.length === 0) {
        throw invalid('A report names at least one problem.')
      }
      const receipt = once(accountId, call, report, (id) => {
        const createdAt = new Date().toISOString()
        database
          .prepare(
            `INSERT INTO challenge_reports (account_id, id, challenge_id, report, created_at)
             VALUES (?, ?, ?, ?, ?)`,
          )
          .run(accountId, id, card.id, JSON.stringify(report), createdAt)
        return { status: 'recorded', id, createdAt }
      })
      return { json: receipt }
    }),

    route('POST', '/v1/learning-spaces/:space/learning-events', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const space = requireSpace(accountId, call.params.space)
      const event = await readRecord(call)
      const eventId = readId('rev_', event.eventId)
      const { resolution, reviewedAt } = event
      if (!isRecord(resolution) || typeof resolution.action !== 'string' || !isTime(reviewedAt)) {
        throw invalid('A learning event says what happened, and when.')
      }
      const { action } = resolution
      const identityId = action === 'record_listening' ? null : readId('idn_', event.identityId)
      const receipt = once(accountId, call, event, () => {
        // The same event counts once, also when it comes again under another key.
        database
          .prepare(
            `INSERT OR IGNORE INTO learning_events
               (account_id, event_id, space_id, identity_id, action, reviewed_at, event)
             VALUES (?, ?, ?, ?, ?, ?, ?)`,
          )
          .run(accountId, eventId, space, identityId, action, reviewedAt, JSON.stringify(event))
        return { status: 'recorded', eventId }
      })
      return { json: receipt }
    }),

    route('PUT', '/v1/learning-spaces/:space/courses/:lesson/completion', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const space = requireSpace(accountId, call.params.space)
      const lesson = call.params.lesson!
      const completion = await readRecord(call)
      const { attempt, completedAt } = completion
      if (!isRecord(attempt) || !isTime(completedAt)) {
        throw invalid('A completion holds the attempt and its time.')
      }
      const receipt = once(accountId, call, completion, () => {
        database
          .prepare(
            `INSERT OR REPLACE INTO course_completions
               (account_id, space_id, lesson_id, attempt, completed_at)
             VALUES (?, ?, ?, ?, ?)`,
          )
          .run(accountId, space, lesson, JSON.stringify(attempt), completedAt)
        return { status: 'recorded', lessonId: lesson, completedAt }
      })
      return { json: receipt }
    }),
  ]
}

const isTime = (value: unknown): value is string =>
  typeof value === 'string' && !Number.isNaN(Date.parse(value))
