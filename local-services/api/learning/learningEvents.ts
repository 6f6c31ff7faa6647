import type { Database } from '../../database.ts'
import { isRecord, type JsonRecord } from '../../http/call.ts'
import { invalid } from '../../http/errors.ts'
import { readId } from '../ids.ts'
import { readTime } from '../requests.ts'
import { type Meeting, scheduleWord } from './scheduleWord.ts'
import type { Space } from './spaces.ts'
import type { WordProgress } from './wordProgress.ts'

const DAY_MS = 86_400_000
const LONGEST_LISTENING_MS = DAY_MS

/** Something that a learner did, as it is kept. */
export type LearningEvent = { id: string; at: string } & (
  | {
      fact: Meeting['fact']
      wordId: string
      clipId: string
      /** The word's revision when it was asked, if a device tells it. */
      askedRevision?: number
    }
  | { fact: 'listening'; ms: number }
  | { fact: 'lesson' }
)

/** An event as it is read back. What its kind doesn't have is null. */
export type PastEvent = {
  fact: LearningEvent['fact']
  at: string
  wordId: string | null
  clipId: string | null
  ms: number | null
}

/** All that the learners did. Every number about their progress follows from this. */
export function createLearningEvents(database: Database, progress: WordProgress) {
  const insert = database.prepare(
    `INSERT OR IGNORE INTO study_events
       (account_id, id, space_id, fact, at, identity_id, clip_id, ms, afresh)
     VALUES (@accountId, @id, @spaceId, @fact, @at, @wordId, @clipId, @ms, @afresh)`,
  )
  const ofWord = database.prepare<
    [string, string, string],
    Omit<Meeting, 'afresh'> & { afresh: number }
  >(
    `SELECT fact, at, afresh FROM study_events
     WHERE account_id = ? AND space_id = ? AND identity_id = ? ORDER BY at, rowid`,
  )
  const pastEvents = <Parameters extends unknown[]>(condition: string) =>
    database.prepare<[string, string, ...Parameters], PastEvent>(
      `SELECT fact, at, identity_id AS wordId, clip_id AS clipId, ms FROM study_events
       WHERE account_id = ? AND space_id = ? AND ${condition} ORDER BY at`,
    )
  const since = pastEvents<[from: string]>('at >= ?')
  const listening = pastEvents<[]>("fact = 'listening'")
  const listened = database
    .prepare<object, number>(
      `SELECT coalesce(sum(ms), 0) FROM study_events
       WHERE account_id = @accountId AND space_id = @id AND fact = 'listening'
       AND at >= @from AND at < @to`,
    )
    .pluck()

  /** Both devices had the question, and the word was remembered on the other one since. */
  function isRepeat(space: Space, event: LearningEvent): boolean {
    if (event.fact !== 'recall_pass' || event.askedRevision === undefined) return false
    const card = progress.states(space, [event.wordId]).get(event.wordId)?.card
    return card?.phase === 'review' && event.askedRevision < card.revision && event.at < card.due_at
  }

  return {
    /** An event counts once for its id. One that comes late takes its place in the word's history. */
    record: database.transaction((space: Space, events: readonly LearningEvent[]): void => {
      const { accountId, id: spaceId } = space
      const met = new Set<string>()
      for (const event of events) {
        const wordId = 'wordId' in event ? event.wordId : null
        if (wordId) progress.correctEarlyClaim(space, wordId, event.at)
        const afresh = wordId && !met.has(wordId) && progress.startsAfresh(space, wordId, event.at)
        const fact = isRepeat(space, event) ? 'recall_repeat' : event.fact
        const row = { clipId: null, ms: null, ...event, fact, wordId, afresh: afresh ? 1 : 0 }
        const { changes } = insert.run({ ...row, accountId, spaceId })
        if (wordId && changes > 0) met.add(wordId)
      }
      for (const wordId of met) {
        const meetings = ofWord
          .all(accountId, spaceId, wordId)
          .map((row) => ({ ...row, afresh: row.afresh === 1 }))
        progress.saveCard(space, scheduleWord(wordId, meetings, space.calendar))
      }
    }),

    /** The earliest first. */
    list: (space: Space, from = '') => since.all(space.accountId, space.id, from),
    listening: (space: Space) => listening.all(space.accountId, space.id),
    /** In all, or within bounds. */
    listenedMs: (
      { accountId, id }: Space,
      [from, to]: readonly [string, string] = ['', '~'],
    ): number => listened.get({ accountId, id, from, to })!,
  }
}

/**
 * When something happened, by the clock of the device that tells it. If that is more than a day ahead,
 * the time is the server's: the words would be asked only when the device's day has come. Smaller
 * differences stay, since the device goes on counting by its clock.
 */
export function readStudyTime(name: string, value: unknown, { calendar: { now } }: Space): string {
  const at = readTime(name, value)
  return Date.parse(at) - Date.parse(now) > DAY_MS ? now : at
}

/** An event as a device sends it. */
export function readLearningEvent(body: JsonRecord, space: Space): LearningEvent {
  const id = readId('rev_', body.eventId)
  const at = readStudyTime('reviewedAt', body.reviewedAt, space)
  const resolution = isRecord(body.resolution) ? body.resolution : {}
  if (resolution.action !== 'record_listening') {
    const [wordId, clipId] = [readId('idn_', body.identityId), readId('clp_', body.clipId)]
    const { displayedRevision: asked } = resolution
    const askedRevision = typeof asked === 'number' ? asked : undefined
    return { id, at, fact: readFact(resolution), wordId, clipId, askedRevision }
  }
  const { elapsedMs } = resolution
  if (typeof elapsedMs !== 'number' || elapsedMs < 0 || elapsedMs > LONGEST_LISTENING_MS) {
    throw invalid('"elapsedMs" is a time of at most a day.')
  }
  return { id, at, fact: 'listening', ms: Math.floor(elapsedMs) }
}

function readFact({ action, watchCompletion, recalled }: JsonRecord): Meeting['fact'] {
  if (action === 'advance_no_question' && watchCompletion === 'ended') return 'watch'
  if (action === 'confirm_target_known') return 'known'
  if (action === 'recall_meaning' && typeof recalled === 'boolean') {
    return recalled ? 'recall_pass' : 'recall_fail'
  }
  throw invalid('This resolution is not known.')
}
