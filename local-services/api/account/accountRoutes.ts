import { randomUUID } from 'node:crypto'
import type { Sessions, SignedIn } from '../../auth/sessions.ts'
import type { Users } from '../../auth/users.ts'
import type { Database } from '../../database.ts'
import { conditionalJson, noContent, readRecord } from '../../http/call.ts'
import { invalid, problem } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import type { OperationLog } from '../../sync/operationLog.ts'
import { accountBucket, type ReplicaRows } from '../../sync/replicaRows.ts'
import type { AppSettings } from '../appSettings.ts'
import { publicId } from '../ids.ts'

const TARGET_LANGUAGE = 'ja'

type Services = {
  database: Database
  sessions: Sessions
  users: Users
  rows: ReplicaRows
  log: OperationLog
  settings: AppSettings
}

/** The account itself: its settings, its consent, its learning space, its end. */
export function accountRoutes({ database, sessions, users, rows, log, settings }: Services) {
  const account = (accountId: string) =>
    database
      .prepare<[string], { manager: number; ai_consent_version: string | null }>(
        'SELECT manager, ai_consent_version FROM accounts WHERE id = ?',
      )
      .get(accountId)!

  const aiConsent = ({ accountId }: SignedIn) => ({
    requiredVersion: settings.aiConsentVersion,
    accepted: account(accountId).ai_consent_version === settings.aiConsentVersion,
  })

  return [
    route('GET', '/v1/me/settings', (call) => {
      const { accountId } = sessions.signedIn(call)
      const values = rows.list(accountId, 'account_settings').map((row) => ({
        key: row.key,
        value: parseJson(row.value),
        deleted: row.deleted === 1,
        updatedAt: row.updated_at,
      }))
      const snapshot = { accountId, values }
      const confirmedThrough = String(log.state(accountBucket(accountId)).lastOperation)
      // Other tables move that number too, so the tag speaks for the settings alone.
      return conditionalJson(call, { ...snapshot, confirmedThrough }, snapshot)
    }),

    route('GET', '/v1/me/ai-consent', (call) => ({ json: aiConsent(sessions.signedIn(call)) })),
    route('PUT', '/v1/me/ai-consent', async (call) => {
      const who = sessions.signedIn(call)
      const { version, accepted } = await readRecord(call)
      if (typeof version !== 'string' || typeof accepted !== 'boolean') {
        throw invalid('A consent names its version and the answer.')
      }
      if (accepted && version !== settings.aiConsentVersion) {
        throw problem(409, 'CONSENT_VERSION_CHANGED', 'There is a newer text to agree to.')
      }
      database
        .prepare('UPDATE accounts SET ai_consent_version = ? WHERE id = ?')
        .run(accepted ? version : null, who.accountId)
      return { json: aiConsent(who) }
    }),

    route('DELETE', '/v1/me/session', (call) => {
      sessions.leaveApp(sessions.signedIn(call).sessionId)
      return noContent
    }),
    route('DELETE', '/v1/me', (call) => {
      const { userId, accountId } = sessions.signedIn(call)
      database.transaction(() => {
        users.remove(userId) // with all logins, so the streams end that hear of the next line
        log.drop(accountBucket(accountId))
      })()
      return { status: 202, json: { status: 'accepted' } }
    }),

    route('GET', '/v1/me/bootstrap', (call) => {
      const { accountId } = sessions.signedIn(call)
      const [preferences] = rows.list(accountId, 'account_preferences')
      return {
        json: {
          manager: account(accountId).manager === 1,
          pronunciationVersion: settings.pronunciationVersion,
          preferences: preferences ? { defaultSupportLanguage: preferences.support_language } : {},
        },
      }
    }),

    route('POST', '/v1/account/learning/initialize', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const { supportLanguage, timeZone } = await readRecord(call)
      if (typeof supportLanguage !== 'string' || !isTimeZone(timeZone)) {
        throw invalid('A learning space needs a support language and a time zone.')
      }
      const space = database.transaction(() =>
        initializeLearning(rows, accountId, { supportLanguage, timeZone }),
      )()
      return { json: space }
    }),
  ]
}

/** Creates the account's preferences and its learning space, unless they are there already. */
export function initializeLearning(
  rows: ReplicaRows,
  accountId: string,
  { supportLanguage, timeZone }: { supportLanguage: string; timeZone: string },
) {
  const now = new Date().toISOString()
  let [preferences] = rows.list(accountId, 'account_preferences')
  if (!preferences) {
    preferences = {
      id: accountId,
      user_id: accountId,
      support_language: supportLanguage,
      revision: 1,
      updated_at: now,
    }
    rows.put(accountId, 'account_preferences', preferences)
  }
  let [space] = rows.list(accountId, 'learning_spaces', { target_language: TARGET_LANGUAGE })
  if (!space) {
    space = {
      id: randomUUID(),
      user_id: accountId,
      target_language: TARGET_LANGUAGE,
      time_zone: timeZone,
      daily_new_target: 10,
      daily_clip_target: 10,
      active_wordbook_revision: 1,
      revision: 1,
      created_at: now,
      updated_at: now,
    }
    rows.put(accountId, 'learning_spaces', space)
  }
  return {
    scopeId: publicId('spc_', space.id),
    targetLanguage: TARGET_LANGUAGE,
    supportLanguage: space.support_language_override ?? preferences.support_language,
    activeWordbooks: [],
  }
}

/** Devices send each value as JSON text. One that isn't must not hide all the others. */
function parseJson(value: unknown): unknown {
  try {
    return JSON.parse(String(value))
  } catch {
    return null
  }
}

function isTimeZone(value: unknown): value is string {
  if (typeof value !== 'string' || value === '') return false
  try {
    new Intl.DateTimeFormat('en', { timeZone: value })
    return true
  } catch {
    return false
  }
}
