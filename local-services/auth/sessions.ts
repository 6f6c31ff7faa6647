import { randomBytes } from 'node:crypto'
import type { AuthSessionRecord, SessionToken } from '../authProtocol.ts'
import type { Database } from '../database.ts'
import { type Call, header, sha256 } from '../http/call.ts'
import { unauthenticated } from '../http/errors.ts'
import type { ReplicaRows } from '../sync/replicaRows.ts'
import type { Tokens } from '../tokens.ts'
import { authError } from './authError.ts'
import { newId } from './newId.ts'

const ACCESS_TOKEN_SECONDS = 60
const REVERIFY_AFTER_MS = 10 * 60_000

type SessionRow = {
  id: string
  user_id: string
  created_at: number
  last_verified_at: number
  left_app: number
}

/** Who sends a request to the app API. */
export type SignedIn = { userId: string; accountId: string; sessionId: string }

export type Sessions = ReturnType<typeof createSessions>

export function createSessions(database: Database, tokens: Tokens, rows: ReplicaRows) {
  const find = database.prepare<[string], SessionRow>('SELECT * FROM sessions WHERE id = ?')
  const findAccount = database.prepare<[string], { id: string }>(
    'SELECT id FROM accounts WHERE user_id = ?',
  )

  const findSecret = (call: Call) =>
    database
      .prepare<[string], SessionRow>('SELECT * FROM sessions WHERE secret_digest = ?')
      .get(sha256(bearer(call)))

  const inApp = (sessionId: string): SessionRow | undefined => {
    const session = find.get(sessionId)
    return session?.left_app ? undefined : session
  }

  /** The app API refuses this login from now on, and its devices' streams end. */
  function leaveApp(sessionId: string): void {
    const session = find.get(sessionId)
    if (!session) return
    database.prepare('UPDATE sessions SET left_app = 1 WHERE id = ?').run(sessionId)
    const account = findAccount.get(session.user_id)
    if (account) rows.remove(account.id, 'sync_login_sessions', sessionId)
  }

  function end(sessionId: string): void {
    leaveApp(sessionId)
    database.prepare('DELETE FROM sessions WHERE id = ?').run(sessionId)
  }

  return {
    leaveApp,
    end,
    endAllOf(userId: string): void {
      const logins = database.prepare<[string], string>('SELECT id FROM sessions WHERE user_id = ?')
      for (const id of logins.pluck().all(userId)) end(id)
    },

    /** A new login. Its secret is known to the device alone; only a digest is kept. */
    start(userId: string): { secret: string; session: AuthSessionRecord } {
      const secret = randomBytes(32).toString('base64url')
      const id = newId('sess')
      const now = Date.now()
      database
        .prepare(
          `INSERT INTO sessions (id, user_id, secret_digest, created_at, last_verified_at)
           VALUES (?, ?, ?, ?, ?)`,
        )
        .run(id, userId, sha256(secret), now, now)
      return { secret, session: toRecord(find.get(id)!) }
    },

    /** The login that a request to the sign-in service belongs to. */
    ofSecret(call: Call): AuthSessionRecord {
      const session = findSecret(call)
      if (!session || call.credentialsExpired) throw authError(401, 'session_ended')
      return toRecord(session)
    },

    /** Signing out works also when the login has ended before. */
    endOfSecret(call: Call): void {
      const session = findSecret(call)
      if (session) end(session.id)
    },

    accessToken({ id, userId }: Pick<AuthSessionRecord, 'id' | 'userId'>): SessionToken {
      const token = tokens.issue('app', ACCESS_TOKEN_SECONDS, {
        sub: userId,
        sid: id,
        sts: 'active',
      })
      return { token, expiresAt: Date.now() + ACCESS_TOKEN_SECONDS * 1000 }
    },

    /** The learner who calls the app API. Every endpoint that isn't public asks here first. */
    signedIn(call: Call): SignedIn {
      const claims = tokens.verify('app', bearer(call))
      const session = claims?.sid && !call.credentialsExpired ? inApp(claims.sid) : undefined
      const account = session && findAccount.get(session.user_id)
      if (!account) throw unauthenticated()
      return { userId: session.user_id, accountId: account.id, sessionId: session.id }
    },

    isInApp: (sessionId: string) => inApp(sessionId) !== undefined,

    /** Changes to how one signs in want a learner who has shown lately that it is them. */
    requireFresh(session: AuthSessionRecord): void {
      if (Date.now() - session.lastVerifiedAt > REVERIFY_AFTER_MS) {
        throw authError(403, 'session_reverification_required')
      }
    },
    markVerified(sessionId: string, at = Date.now()): void {
      database.prepare('UPDATE sessions SET last_verified_at = ? WHERE id = ?').run(at, sessionId)
    },
  }
}

function bearer(call: Call): string {
  const [scheme, token = ''] = (header(call, 'authorization') ?? '').split(' ')
  return scheme?.toLowerCase() === 'bearer' ? token : ''
}

const toRecord = (row: SessionRow): AuthSessionRecord => ({
  id: row.id,
  userId: row.user_id,
  status: 'active',
  createdAt: row.created_at,
  lastVerifiedAt: row.last_verified_at,
})
