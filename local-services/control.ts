import { initializeLearning } from './api/account/initializeLearning.ts'
import type { AppSettings } from './api/appSettings.ts'
import type { Clips } from './api/clips/clips.ts'
import type { Dictionary } from './api/dictionary/dictionary.ts'
import { createHistories, type History } from './api/history/history.ts'
import { readId } from './api/ids.ts'
import type { Learning } from './api/learning/learning.ts'
import type { Media } from './api/media/media.ts'
import type { Mailbox } from './auth/mailbox.ts'
import type { Sessions } from './auth/sessions.ts'
import { hashNewPassword, readEmailAddress, readUsername, type Users } from './auth/users.ts'
import type { Clock } from './clock.ts'
import type { Level } from './content/Content.ts'
import type { Database } from './database.ts'
import type { Faults, PlannedFault } from './faults.ts'
import { noContent, readRecord } from './http/call.ts'
import { invalid } from './http/errors.ts'
import { route } from './http/router.ts'
import type { ReplicaRows } from './sync/replicaRows.ts'

type NewAccount = {
  emailAddress?: string
  password?: string
  username?: string
  /** May change clips. */
  manager?: boolean
  /** Leave out the learning space, as for somebody who has just signed up. */
  withoutSpace?: boolean
  /** The official books that it studies. Without one its feed is empty. */
  wordbooks?: readonly Level[]
  history?: History
}

/** An account with a login, ready for a test. */
export type TestAccount = {
  userId: string
  accountId: string
  sessionId: string
  /** The secret of the login, which the sign-in service asks for. */
  secret: string
  emailAddress: string
  spaceId: string | null
  timeZone: string
}

type Services = {
  clock: Clock
  database: Database
  users: Users
  sessions: Sessions
  mailbox: Mailbox
  rows: ReplicaRows
  faults: Faults
  settings: AppSettings
  clips: Clips
  media: Media
  learning: Learning
  dictionary: Dictionary
}

export type Control = ReturnType<typeof createControl>

/** In which no learning day ends for hours: a test that ran through such an end would see two days. */
export const calmTimeZone = (now: number) =>
  new Date(now).getUTCHours() < 12 ? 'Asia/Tokyo' : 'UTC'

let lastAccount = 0

/** What tests may do behind the learner's back. */
export function createControl(services: Services) {
  const { clock, database, users, sessions, mailbox, rows, faults, settings, clips, media } =
    services

  const { learning, dictionary } = services
  const giveHistory = createHistories(services)

  const signIn = (userId: string) => {
    const { secret, session } = sessions.start(userId)
    return { secret, sessionId: session.id }
  }

  const accountOf = (emailAddress: string) =>
    database
      .prepare<[unknown], { id: string }>('SELECT id FROM accounts WHERE user_id = ?')
      .get(users.findId(emailAddress))!.id

  return {
    plan: faults.plan,
    clearPlans: faults.clear,
    clock,
    /** Change its fields: the next request sees them. */
    settings,
    rows,
    addClip: clips.add,
    /** As a manager would, somewhere else. */
    reviseClip: clips.revise,
    withdrawClip: clips.withdraw,
    addMedia: media.add,
    grantMedia: media.grant,
    addEdict: dictionary.addEdict,
    giveHistory,
    /** What the account's devices have reported, the earliest first. */
    learningEvents: (accountId: string) =>
      learning.events.list(learning.spaces.ofAccount(accountId)),
    /** The id of the account that signed up with this address. */
    accountOf,
    latestCode: mailbox.latestCode,

    async createAccount(account: NewAccount = {}): Promise<TestAccount> {
      lastAccount += 1
      const emailAddress = readEmailAddress(
        account.emailAddress ?? `learner${lastAccount}@example.com`,
      )
      const username = readUsername(account.username)
      const userId = users.create({
        emailAddress,
        ...(username ? { username } : {}),
        ...(account.password ? { passwordHash: await hashNewPassword(account.password) } : {}),
      })
      const accountId = accountOf(emailAddress)
      const timeZone = calmTimeZone(clock.now())
      if (account.manager) {
        database.prepare('UPDATE accounts SET manager = 1 WHERE id = ?').run(accountId)
      }
      const space = account.withoutSpace
        ? undefined
        : initializeLearning(rows, accountId, {
            supportLanguage: 'en',
            timeZone,
            levels: account.wordbooks ?? [],
          })
      const spaceId = space ? readId('spc_', space.scopeId) : null
      if (account.history) giveHistory(accountId, account.history)
      return { userId, accountId, emailAddress, spaceId, timeZone, ...signIn(userId) }
    },

    /** One more login of the same account: a second device. */
    signIn,
    accessToken: ({ userId, sessionId }: Pick<TestAccount, 'userId' | 'sessionId'>) =>
      sessions.accessToken({ userId, id: sessionId }).token,
    /** As if the learner had signed this device out from another one. */
    endSession: sessions.end,
    /** The next change to how one signs in asks for a code. */
    requireReverification: (sessionId: string) => sessions.markVerified(sessionId, 0),
  }
}

/** The same switches for browser tests, which run in another process. */
export const controlRoutes = (control: Control) => [
  route('POST', '/control/plans', async (call) => {
    control.plan((await readRecord(call)) as PlannedFault)
    return noContent
  }),
  route('DELETE', '/control/plans', () => {
    control.clearPlans()
    return noContent
  }),
  route('POST', '/control/clock', async (call) => {
    const { now, advanceMs } = await readRecord(call)
    if (typeof advanceMs === 'number') control.clock.advance(advanceMs)
    else if (typeof now === 'string' && !Number.isNaN(Date.parse(now))) control.clock.set(now)
    else throw invalid('Give the time as `now`, or the way to it as `advanceMs`.')
    return { json: { now: new Date(control.clock.now()).toISOString() } }
  }),
  route('DELETE', '/control/clock', () => {
    control.clock.reset()
    return noContent
  }),
  route('PATCH', '/control/settings', async (call) => {
    Object.assign(control.settings, await readRecord(call))
    return noContent
  }),
  route('POST', '/control/accounts', async (call) => ({
    json: await control.createAccount((await readRecord(call)) as NewAccount),
  })),
  route('POST', '/control/accounts/:account/history', async (call) => {
    control.giveHistory(call.params.account!, (await readRecord(call)) as History)
    return noContent
  }),
  route('GET', '/control/accounts/:account/events', ({ params }) => ({
    json: { events: control.learningEvents(params.account!) },
  })),
  route('GET', '/control/codes/:address', ({ params }) => ({
    json: { code: control.latestCode(params.address!) ?? null },
  })),
  route('DELETE', '/control/sessions/:session', ({ params }) => {
    control.endSession(params.session!)
    return noContent
  }),
  route('POST', '/control/sessions/:session/require-reverification', ({ params }) => {
    control.requireReverification(params.session!)
    return noContent
  }),
]
