import {
  DEFAULT_DAILY_REVIEW_CAP,
  DEFAULT_DAILY_WORD_GOAL,
  validDailyNewGoal,
  validDailyReviewCap,
} from '../../../src/learning/progress/dailyGoals.ts'
import type { Sessions } from '../../auth/sessions.ts'
import type { Clock } from '../../clock.ts'
import type { Language } from '../../content/Content.ts'
import { type Call, isRecord } from '../../http/call.ts'
import { notFound } from '../../http/errors.ts'
import type { ReplicaRows, Row } from '../../sync/replicaRows.ts'
import { readId } from '../ids.ts'
import { isLanguage, isTimeZone, parseSetting } from '../requests.ts'
import { type Calendar, createCalendar } from './calendar.ts'

export const TARGET_LANGUAGE = 'ja'
const DEFAULT_LANGUAGE = 'en'

/** A learning space at one moment. Devices write its rows, so nothing in them is taken on trust. */
export type Space = {
  id: string
  accountId: string
  language: Language
  calendar: Calendar
  pendingTimeZone: string | null
  dailyNewTarget: number
  /** Null stands for no cap. */
  dailyReviewCap: number | null
}

export type Spaces = ReturnType<typeof createSpaces>

export function createSpaces(rows: ReplicaRows, sessions: Sessions, clock: Clock) {
  function spaceOf(accountId: string, row: Row | undefined): Space {
    if (!row) throw notFound('No such learning space.')
    const language = rows.list(accountId, 'account_preferences')[0]?.support_language
    const { time_zone: zone, pending_time_zone: pendingZone, daily_new_target: target } = row
    return {
      id: row.id,
      accountId,
      language: isLanguage(language) ? language : DEFAULT_LANGUAGE,
      calendar: createCalendar(isTimeZone(zone) ? zone : 'UTC', clock.now()),
      pendingTimeZone: isTimeZone(pendingZone) ? pendingZone : null,
      dailyNewTarget: validDailyNewGoal(target) ? target : DEFAULT_DAILY_WORD_GOAL,
      dailyReviewCap: reviewCapOf(accountId),
    }
  }

  function reviewCapOf(accountId: string): number | null {
    const [row] = rows.list(accountId, 'account_settings', { key: 'learning.review_cap' })
    const value = row && row.deleted !== 1 ? parseSetting(row.value) : undefined
    return isRecord(value) && validDailyReviewCap(value.cap) ? value.cap : DEFAULT_DAILY_REVIEW_CAP
  }

  return {
    /** The space that the path names as `:space`. Another account's isn't found. */
    of(call: Call): Space {
      const { accountId } = sessions.signedIn(call)
      const id = readId('spc_', call.params.space)
      return spaceOf(accountId, rows.get(accountId, 'learning_spaces', id))
    },

    ofAccount(accountId: string): Space {
      const [row] = rows.list(accountId, 'learning_spaces', { target_language: TARGET_LANGUAGE })
      return spaceOf(accountId, row)
    },
  }
}
