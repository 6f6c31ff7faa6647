/*
 * Serves what a signed-in learner asks about the account itself, from reading settings to deleting
 * everything. Each handler first resolves the call through `sessions.signedIn` and takes the
 * account from there, never from the request's body. Bodies are checked by hand before anything is
 * written. Where several writes belong together, they run in one database transaction.
 */
import type { Sessions } from '../../auth/sessions.ts'
import type { Users } from '../../auth/users.ts'
import type { Database } from '../../database.ts'
import { conditionalJson, noContent, readRecord } from '../../http/call.ts'
import { invalid } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import type { OperationLog } from '../../sync/operationLog.ts'
import { accountBucket, type ReplicaRows } from '../../sync/replicaRows.ts'
import type { AppSettings } from '../appSettings.ts'
import { isTimeZone, parseSetting } from '../requests.ts'
import type { Learning } from '../learning/learning.ts'
import { FIRST_LEVEL } from '../learning/studyBooks.ts'
import type { AiConsents } from './aiConsents.ts'
import { initializeLearning } from './initializeLearning.ts'

type Services = {
  database: Database
  sessions: Sessions
  users: Users
  rows: ReplicaRows
  log: OperationLog
  settings: AppSettings
  consents: AiConsents
  learning: Learning
}

/** The account itself: its settings, its consent, its learning space, its end. */
export function accountRoutes({
  database,
  sessions,
  users,
  rows,
  log,
  settings,
  consents,
  learning,
}: Services) {
  // `pluck` gives the bare column instead of a row; an account that isn't found gives undefined
  // and so counts as no manager.
  const isManager = database
    .prepare<[string], number>('SELECT manager FROM accounts WHERE id = ?')
    .pluck()

  return [
    route('GET', '/v1/me/settings', (call) => {
      const { accountId } = sessions.signedIn(call)
      // Deleted settings are sent too, with their flag, so a device can tell a removed value from
      // one it never had.
      const values = rows.list(accountId, 'account_settings').map((row) => ({
        key: row.key,
        value: parseSetting(row.value),
        deleted: row.deleted === 1,
        updatedAt: row.updated_at,
      }))
      const snapshot = { accountId, values }
      const confirmedThrough = String(log.state(accountBucket(accountId)).lastOperation)
      // Other tables move that number too, so the tag speaks for the settings alone.
      return conditionalJson(call, { ...snapshot, confirmedThrough }, snapshot)
    }),

    route('GET', '/v1/me/ai-consent', (call) => ({
      json: consents.of(sessions.signedIn(call).accountId),
    })),
    route('PUT', '/v1/me/ai-consent', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const { version, accepted } = await readRecord(call)
      // Both types are checked before anything is stored; whether the version is the current one
      // is decided in `record`.
      if (typeof version !== 'string' || typeof accepted !== 'boolean') {
        throw invalid('A consent names its version and the answer.')
      }
      consents.record(accountId, { version, accepted })
      // Read back after saving, so the answer has the same form as that of the GET route.
      return { json: consents.of(accountId) }
    }),

    route('DELETE', '/v1/me/session', (call) => {
      sessions.leaveApp(sessions.signedIn(call).sessionId)
      return noContent
    }),
    route('DELETE', '/v1/me', (call) => {
      const { userId, accountId } = sessions.signedIn(call)
      // Both steps succeed or neither does: if dropping the log fails, the user is still there.
      database.transaction(() => {
        users.remove(userId) // with all logins, so the streams end that hear of the next line
        log.drop(accountBucket(accountId))
      })()
      return { status: 202, json: { status: 'accepted' } }
    }),

    route('GET', '/v1/me/bootstrap', (call) => {
      const { accountId } = sessions.signedIn(call)
      // Before the learning space is opened there may be no preferences, and the answer then
      // carries an empty object.
      const [preferences] = rows.list(accountId, 'account_preferences')
      return {
        json: {
          manager: isManager.get(accountId) === 1,
          pronunciationVersion: settings.pronunciationVersion,
          preferences: preferences ? { defaultSupportLanguage: preferences.support_language } : {},
        },
      }
    }),

    route('POST', '/v1/account/learning/initialize', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const { supportLanguage, timeZone } = await readRecord(call)
      // Any string passes as the support language here; book titles fall back to English for a
      // language that isn't known.
      if (typeof supportLanguage !== 'string' || !isTimeZone(timeZone)) {
        throw invalid('A learning space needs a support language and a time zone.')
      }
      // If this is undefined, `initializeLearning` uses its default goal.
      const dailyWords = learning.promises.dailyWords(accountId)
      const beginning = { supportLanguage, timeZone, dailyWords, levels: [FIRST_LEVEL] }
      // Preferences, space and books are written as one. Should a level have no book, the error
      // undoes the space as well, and the next attempt starts from nothing.
      const space = database.transaction(() => initializeLearning(rows, accountId, beginning))()
      return { json: space }
    }),
  ]
}
