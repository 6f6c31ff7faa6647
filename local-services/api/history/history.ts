import { randomUUID } from 'node:crypto'
import { loadContent } from '../../content/loadContent.ts'
import type { Database } from '../../database.ts'
import type { ReplicaRows } from '../../sync/replicaRows.ts'
import { selectWordbook } from '../account/selectWordbook.ts'
import { getWord } from '../../content/contentById.ts'
import type { Dictionary } from '../dictionary/dictionary.ts'
import type { Learning } from '../learning/learning.ts'
import type { LearningEvent } from '../learning/learningEvents.ts'
import { type Meeting, scheduleWord } from '../learning/scheduleWord.ts'
import type { Space } from '../learning/spaces.ts'
import { readInteger } from '../requests.ts'
import { createMadeUpShelf, madeUpWordId } from './madeUpShelf.ts'

const HOUR_MS = 3_600_000
const LISTENING_MS_FOR_A_WORD = 40_000
const LONGEST_LISTENING_MS = HOUR_MS
/** Every so many words, one is forgotten at its second recall. */
const HARD_WORDS = 5

/** So many words, learned evenly over so many days in a row, of which yesterday was the last. */
export type History = { words: number; days: number }

type Services = {
  database: Database
  rows: ReplicaRows
  learning: Learning
  dictionary: Dictionary
}

/** Gives an account a past, as events, so that every view of it is worked out the usual way. */
export function createHistories({ database, rows, learning, dictionary }: Services) {
  const madeUp = createMadeUpShelf()
  dictionary.addShelf(madeUp.shelf)

  /** The taught words come first, and their books are selected. The rest get a personal book. */
  function enrol(space: Space, count: number): string[] {
    const taught = loadContent()
      .books.flatMap((book) => book.wordIds)
      .slice(0, count)
    for (const level of new Set(taught.flatMap((id) => getWord(id)?.level ?? []))) {
      selectWordbook(rows, space, level)
    }
    const others = Array.from({ length: count - taught.length }, (_, row) => madeUpWordId(row))
    if (others.length === 0) return taught

    madeUp.growTo(others.length)
    const { now } = space.calendar
    const owned = { user_id: space.accountId, space_id: space.id, created_at: now }
    const book = {
      ...owned,
      id: randomUUID(),
      title: 'Made-up words',
      selected_at: now,
      updated_at: now,
    }
    rows.put(space.accountId, 'personal_wordbooks', book)
    for (const id of others) {
      const member = { ...owned, id: randomUUID(), wordbook_id: book.id, identity_id: id }
      rows.put(space.accountId, 'personal_wordbook_members', member)
    }
    // Words with clips come last, as the latest ones learned, so that recall has something to ask.
    return [...others, ...taught]
  }

  return database.transaction((accountId: string, history: History): void => {
    const count = readInteger('words', history.words, [0, 100_000])
    const days = readInteger('days', history.days, [1, 3650])
    const space = learning.spaces.ofAccount(accountId)
    const words = enrol(space, count)
    const events = Array.from({ length: days }, (_, day) => {
      // In the middle of the day, where a change to summer time can't move it into another.
      const at = new Date(
        Date.parse(space.calendar.todayBegins) + (10 - 24 * (days - day)) * HOUR_MS,
      )
      const [from, to] = [day, day + 1].map((each) => Math.ceil((each * count) / days))
      return eventsOfDay(space, at.toISOString(), words.slice(from, to), from!)
    })
    learning.events.record(space, events.flat())
    // However few the words, they were that day's goal.
    learning.goals.add(
      space,
      events.map(([listening]) => listening!.at),
    )
  })
}

function eventsOfDay(space: Space, at: string, words: string[], before: number): LearningEvent[] {
  const ms = Math.min(LONGEST_LISTENING_MS, (words.length + 1) * LISTENING_MS_FOR_A_WORD)
  const [easy, hard] = [meetingsFrom(space, at, Infinity), meetingsFrom(space, at, 2)]
  const met = words.flatMap((wordId, index) => {
    const clips = getWord(wordId)?.clipIds ?? [wordId]
    return ((before + index + 1) % HARD_WORDS === 0 ? hard : easy).map((meeting, turn) => ({
      ...meeting,
      id: randomUUID(),
      wordId,
      clipId: clips[turn % clips.length]!,
    }))
  })
  return [{ id: randomUUID(), at, fact: 'listening', ms }, ...met]
}

/** A word is watched, and recalled whenever it was due. Yesterday's still wait for their first recall. */
function meetingsFrom({ calendar }: Space, introducedAt: string, failing: number): Meeting[] {
  const meetings: Meeting[] = [{ fact: 'watch', at: introducedAt }]
  if (Date.parse(calendar.todayBegins) - Date.parse(introducedAt) < 24 * HOUR_MS) return meetings
  for (;;) {
    const { due_at: dueAt, due_queue: queue } = scheduleWord('any word', meetings, calendar)
    if (dueAt >= calendar.todayBegins) return meetings
    const at = new Date(Date.parse(dueAt) + (queue === 'review' ? 10 * HOUR_MS : 0)).toISOString()
    meetings.push({ fact: meetings.length === failing ? 'recall_fail' : 'recall_pass', at })
  }
}
