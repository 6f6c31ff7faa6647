import type { Sessions } from '../../auth/sessions.ts'
import type { Database } from '../../database.ts'
import { type Call, header, isRecord, readRecord } from '../../http/call.ts'
import { invalid } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import { differentRequest, invalidKey, type Receipts } from '../../receipts.ts'
import type { FeedItems } from '../feed/feedItems.ts'
import { eventChanges } from '../study/eventChanges.ts'
import type { Learning } from './learning.ts'
import { readLearningEvent, readStudyTime } from './learningEvents.ts'

type Services = {
  database: Database
  sessions: Sessions
  learning: Learning
  feedItems: FeedItems
  receipts: Receipts
}

/** What the learner's devices report: answers, finished lessons, mistakes in exercises. */
export function learningRoutes({ database, sessions, learning, feedItems, receipts }: Services) {
  const { spaces, events, lessons } = learning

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
      const space = spaces.of(call)
      const body = await readRecord(call)
      const event = readLearningEvent(body, space)
      const receipt = once(space.accountId, call, body, () => {
        events.record(space, [event])
        return { status: 'recorded', eventId: event.id }
      })
      return { json: { ...receipt, ...eventChanges(space, event, { learning, feedItems }) } }
    }),

    route('PUT', '/v1/learning-spaces/:space/courses/:lesson/completion', async (call) => {
      const space = spaces.of(call)
      const lessonId = call.params.lesson!
      const completion = await readRecord(call)
      const { attempt } = completion
      if (!isRecord(attempt)) throw invalid('A completion holds the attempt.')
      const completedAt = readStudyTime('completedAt', completion.completedAt, space)
      const receipt = once(space.accountId, call, completion, (key) => {
        lessons.save(space, { lessonId, attempt, completedAt })
        events.record(space, [{ id: key, at: completedAt, fact: 'lesson' }])
        return { status: 'recorded', lessonId, completedAt }
      })
      return { json: receipt }
    }),
  ]
}
