import type { SignUpAttempt } from '../authProtocol.ts'
import type { JsonRecord } from '../http/call.ts'
import { createAttempts } from './attempts.ts'
import { authError } from './authError.ts'
import type { Mailbox } from './mailbox.ts'
import { hashNewPassword, readEmailAddress, readUsername, type Users } from './users.ts'

type Attempt = {
  emailAddress: string
  emailVerified: boolean
  credentials?: { passwordHash: string; username?: string }
}

export type SignUps = ReturnType<typeof createSignUps>

export function createSignUps(users: Users, mailbox: Mailbox) {
  const attempts = createAttempts<Attempt>('sua')

  const show = (id: string): SignUpAttempt => {
    const { emailAddress, emailVerified, credentials } = attempts.get(id)
    return {
      id,
      emailAddress,
      status: emailVerified && credentials ? 'complete' : 'missing_requirements',
      unverifiedFields: emailVerified ? [] : ['email_address'],
    }
  }

  return {
    start({ emailAddress }: JsonRecord): SignUpAttempt {
      const address = readEmailAddress(emailAddress)
      users.requireFreeEmail(address)
      return show(attempts.start({ emailAddress: address, emailVerified: false }))
    },

    sendCode(id: string): SignUpAttempt {
      const { emailAddress } = attempts.get(id)
      // Also sent when the address is proven already: there is no reason to hold the learner up.
      mailbox.sendCode(id, emailAddress, 'Your code to create an account')
      return show(id)
    },

    verifyCode(id: string, { code }: JsonRecord): SignUpAttempt {
      const attempt = attempts.get(id)
      mailbox.verifyCode(id, code)
      attempt.emailVerified = true
      return show(id)
    },

    async password(id: string, { password, username }: JsonRecord): Promise<SignUpAttempt> {
      const attempt = attempts.get(id)
      if (!attempt.emailVerified) throw authError(422, 'attempt_not_ready')
      const name = readUsername(username)
      if (name && users.findId(name)) throw authError(422, 'form_identifier_exists')
      const passwordHash = await hashNewPassword(password)
      attempt.credentials = { passwordHash, ...(name ? { username: name } : {}) }
      return show(id)
    },

    /** Creates the user, once. */
    finalize(id: string): string {
      const { emailAddress, emailVerified, credentials } = attempts.get(id)
      if (!emailVerified || !credentials) throw authError(422, 'attempt_not_ready')
      const userId = users.create({ emailAddress, ...credentials })
      attempts.end(id)
      return userId
    },
  }
}
