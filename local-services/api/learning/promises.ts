import { validDailyNewGoal } from '../../../src/learning/progress/dailyGoals.ts'
import { type FirstClip, firstDayOf } from '../../content/firstDay.ts'
import { isRecord } from '../../http/call.ts'
import type { ReplicaRows } from '../../sync/replicaRows.ts'
import { parseSetting } from '../requests.ts'

/** The account setting in which a device leaves the answers. */
export const ANSWERS_SETTING = 'onboarding.record'

export type Promises = ReturnType<typeof createPromises>

/** What learners chose, and were promised, before they had an account. */
export function createPromises(rows: ReplicaRows) {
  function answersOf(accountId: string) {
    const [row] = rows.list(accountId, 'account_settings', { key: ANSWERS_SETTING })
    const record = row && row.deleted !== 1 ? parseSetting(row.value) : undefined
    return isRecord(record) && isRecord(record.answers) ? record.answers : undefined
  }

  /** Onboarding counts one minute for each new word, so the minutes are the number of words. */
  function dailyWords(accountId: string): number | undefined {
    const minutes = answersOf(accountId)?.dailyMinutes
    return validDailyNewGoal(minutes) && minutes > 0 ? minutes : undefined
  }

  return {
    dailyWords,

    /** Answers can come after the learning space. They set its pace until the learner does. */
    keepPace(accountId: string): void {
      const words = dailyWords(accountId)
      for (const space of rows.list(accountId, 'learning_spaces')) {
        const isUntouched = space.updated_at === space.created_at
        if (!words || !isUntouched) continue
        const updated = { daily_new_target: words, updated_at: new Date().toISOString() }
        rows.put(accountId, 'learning_spaces', { ...space, ...updated })
      }
    },

    firstClips(accountId: string): readonly FirstClip[] {
      const answers = answersOf(accountId)
      return answers ? firstDayOf(answers.level) : []
    },
  }
}
