import type { Factor, SignInAttempt, SignInStatus } from '../authProtocol.ts'
import type { JsonRecord } from '../http/call.ts'
import { createAttempts } from './attempts.ts'
import { authError } from './authError.ts'
import { createGuessLimit } from './guessLimit.ts'
import type { Mailbox } from './mailbox.ts'
import { isPassword } from './passwords.ts'
import type { Sessions } from './sessions.ts'
import { hashNewPassword, type Users } from './users.ts'

type Purpose = 'first' | 'second' | 'reset-password'
type Attempt = { identifier: string; userId: string; status: SignInStatus }

const SUBJECTS: Record<Purpose, string> = {
  first: 'Your code to sign in',
  second: 'Your code to confirm the sign-in',
  'reset-password': 'Your code for a new password',
}
/** The step that a code belongs to. */
const EXPECTED: Record<Purpose, SignInStatus> = {
  first: 'needs_first_factor',
  second: 'needs_second_factor',
  'reset-password': 'needs_first_factor',
}

export type SignIns = ReturnType<typeof createSignIns>

export function createSignIns(users: Users, mailbox: Mailbox, sessions: Sessions) {
  const attempts = createAttempts<Attempt>('sia')
  const wrongPasswords = createGuessLimit()

  const show = (id: string): SignInAttempt => {
    const { identifier, userId, status } = attempts.get(id)
    return {
      id,
      status,
      identifier,
      supportedFirstFactors: firstFactors(userId),
      supportedSecondFactors: status === 'needs_second_factor' ? [emailFactor(userId)] : [],
    }
  }

  const emailFactor = (userId: string, strategy: Factor['strategy'] = 'email_code'): Factor => {
    const { id, emailAddress } = primaryEmail(users, userId)
    return { strategy, emailAddressId: id, safeIdentifier: hideMiddle(emailAddress) }
  }

  const firstFactors = (userId: string): Factor[] => [
    emailFactor(userId),
    ...(users.get(userId).passwordEnabled
      ? [{ strategy: 'password' as const }, emailFactor(userId, 'reset_password_email_code')]
      : []),
  ]

  const at = (id: string, status: SignInStatus): Attempt => {
    const attempt = attempts.get(id)
    if (attempt.status !== status) throw authError(422, 'attempt_not_ready')
    return attempt
  }

  return {
    start({ identifier }: JsonRecord): SignInAttempt {
      const name = typeof identifier === 'string' ? identifier.trim() : ''
      const userId = name ? users.findId(name) : undefined
      if (!userId) throw authError(422, 'form_identifier_not_found')
      const status = 'needs_first_factor'
      return show(attempts.start({ identifier: name, userId, status }))
    },

    sendCode(id: string, { factor }: JsonRecord): SignInAttempt {
      const purpose = readPurpose(factor)
      const attempt = at(id, EXPECTED[purpose])
      const { emailAddress } = primaryEmail(users, attempt.userId)
      mailbox.sendCode(`${id} ${purpose}`, emailAddress, SUBJECTS[purpose])
      return show(id)
    },

    verifyCode(id: string, { factor, code }: JsonRecord): SignInAttempt {
      const purpose = readPurpose(factor)
      const attempt = at(id, EXPECTED[purpose])
      mailbox.verifyCode(`${id} ${purpose}`, code)
      attempt.status = purpose === 'reset-password' ? 'needs_new_password' : 'complete'
      return show(id)
    },

    async password(id: string, { password }: JsonRecord): Promise<SignInAttempt> {
      const attempt = at(id, 'needs_first_factor')
      const hash = users.passwordHash(attempt.userId)
      // Counted before the slow comparison, or many guesses at once would all slip through.
      wrongPasswords.count(attempt.userId)
      if (typeof password !== 'string' || !hash || !(await isPassword(password, hash))) {
        throw authError(422, 'form_password_or_identifier_incorrect')
      }
      wrongPasswords.forget(attempt.userId)
      attempt.status = users.get(attempt.userId).secondFactorEnabled
        ? 'needs_second_factor'
        : 'complete'
      return show(id)
    },

    async newPassword(id: string, { password }: JsonRecord): Promise<SignInAttempt> {
      const attempt = at(id, 'needs_new_password')
      users.setPassword(attempt.userId, await hashNewPassword(password))
      sessions.endAllOf(attempt.userId) // whoever knew the old password is signed out
      wrongPasswords.forget(attempt.userId)
      attempt.status = 'complete'
      return show(id)
    },

    /** Gives the user once. */
    finalize(id: string): string {
      const { userId } = at(id, 'complete')
      attempts.end(id)
      return userId
    },
  }
}

function primaryEmail(users: Users, userId: string) {
  const { emailAddresses, primaryEmailAddressId } = users.get(userId)
  const primary = emailAddresses.find(({ id }) => id === primaryEmailAddressId)
  if (!primary) throw authError(422, 'form_identifier_not_found')
  return primary
}

export function hideMiddle(emailAddress: string): string {
  const [name = '', host = ''] = emailAddress.split('@')
  return `${name.slice(0, 1)}***@${host}`
}

function readPurpose(value: unknown): Purpose {
  if (value === 'first' || value === 'second' || value === 'reset-password') return value
  throw authError(422, 'form_param_invalid')
}
