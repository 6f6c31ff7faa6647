/*
 * Loads and checks the rows on which the language and time zone preferences rest. Both ways in
 * share readRow, which joins the account's preferences with one space, and differ in how they
 * treat a bad result. loadPreferenceRow serves reads and answers null, while requireOwnPreferences
 * serves commands and throws a fault whose recovery tells whether waiting can help.
 * decodePreferenceInput checks the input of such a command before it is applied.
 */
import { t } from '@/i18n/translator'
import { ensureAccountData } from '@/lib/account-sync/accountSync'
import type { SqlReader } from '@/lib/replica/rowBatches'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { ContractError, type FaultDefaults } from '@/lib/errors/contractFault'
import { asRecord } from '@/lib/valueChecks'
import { decodeId, decodeTime } from './commands/commandInputs'

// What the preferences for the language and for the time zone have in common.

export type PreferenceInput = { scopeId: string; value: string; recordedAt: string }

/**
 * The tables that readRow joins; a table added to its query belongs here, too, because reads name
 * their sources with this list.
 */
export const PREFERENCE_TABLES = ['account_preferences', 'learning_spaces']

export type PreferenceRow = {
  preferencesId: string
  userId: string
  /**
   * Kept apart from userId so that callers can compare the two; readRow itself doesn't check the
   * owner.
   */
  spaceUserId: string
  /** The account's support language, or else the space's target language. */
  language: string | null
  timeZone: string | null
  pendingTimeZone: string | null
}

/** Null while this device doesn't know both the account's preferences and its space. */
export async function loadPreferenceRow(scopeId: string): Promise<PreferenceRow | null> {
  // Has to come before the query, which looks at nothing but the local database.
  await ensureAccountData()
  // An id that can't be decoded gives null, and in SQL "id = NULL" matches no row, so the result
  // is null as well.
  const row = await readRow(powerSyncDatabase, decodeId('spc_', scopeId))
  return row && row.userId === row.spaceUserId ? row : null
}

/** For a command, which waits for rows that are missing and is refused for somebody else's space. */
export async function requireOwnPreferences(
  store: SqlReader,
  spaceUuid: string,
): Promise<PreferenceRow> {
  const row = await readRow(store, spaceUuid)
  // A missing row is told apart from a foreign one: the first may still arrive, the second stays
  // refused.
  if (!row) throw preferencesUnavailable()
  if (row.userId === row.spaceUserId) return row
  throw syncFailure({
    code: 'learning-preferences-owner-mismatch',
    category: 'authorization',
    recovery: 'none',
  })
}

export function decodePreferenceInput(raw: unknown): PreferenceInput {
  const { value, ...input } = asRecord(raw)
  const scopeId = decodeId('spc_', input.scopeId)
  const recordedAt = decodeTime(input.recordedAt)
  // An empty value passes, since only its type is checked; what it may say is up to the caller's
  // own decoder.
  if (scopeId && recordedAt && typeof value === 'string') return { scopeId, value, recordedAt }
  throw syncFailure({
    code: 'invalid-learning-preference',
    category: 'validation',
    recovery: 'change-input',
  })
}

export const preferencesUnavailable = () =>
  syncFailure({
    code: 'learning-preferences-unavailable',
    category: 'dependency',
    recovery: 'wait',
  })

/**
 * The join has no condition between the tables, so it relies on the single preferences row that
 * the subquery picks. If either side has no row, the result is null.
 */
function readRow(store: SqlReader, spaceUuid: string | null): Promise<PreferenceRow | null> {
  return store.getOptional<PreferenceRow>(
    `SELECT preferences.id AS preferencesId, preferences.user_id AS userId,
       space.user_id AS spaceUserId,
       coalesce(preferences.support_language, space.target_language) AS language,
       space.time_zone AS timeZone, space.pending_time_zone AS pendingTimeZone
     FROM learning_spaces AS space, (SELECT * FROM account_preferences LIMIT 1) AS preferences
     WHERE space.id = ?`,
    [spaceUuid],
  )
}

/**
 * The message is the same for each of these faults; code and recovery are what tell them apart.
 */
const syncFailure = (fault: FaultDefaults) =>
  new ContractError({ ...fault, message: t('无法同步学习副本。') })
