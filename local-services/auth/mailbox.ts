import { randomInt } from 'node:crypto'
import { authError } from './authError.ts'

const CODE_LIFETIME_MS = 10 * 60_000
const TRIES_FOR_ONE_CODE = 5
const KEPT_MAILS = 100

export type Mail = { to: string; subject: string; code: string; sentAt: number }

export type Mailbox = ReturnType<typeof createMailbox>

/** Every mail of the sign-in service ends here, to be read on the page `/mailbox`. */
export function createMailbox(clock = Date.now) {
  const mails: Mail[] = []
  return {
    mails: (): readonly Mail[] => mails,
    latestCode: (to: string) => mails.find((mail) => mail.to === to.toLowerCase())?.code,

    /** Mails a new six-digit code. The result judges what the learner types. */
    sendCode(to: string, subject: string): SentCode {
      const code = String(randomInt(1_000_000)).padStart(6, '0')
      const sentAt = clock()
      mails.unshift({ to, subject, code, sentAt })
      mails.length = Math.min(mails.length, KEPT_MAILS)
      let triesLeft = TRIES_FOR_ONE_CODE
      return {
        verify(given) {
          if (triesLeft === 0 || clock() >= sentAt + CODE_LIFETIME_MS) {
            throw authError(422, 'verification_expired')
          }
          triesLeft -= 1
          if (given !== code) throw authError(422, 'form_code_incorrect')
          triesLeft = 0
        },
      }
    },
  }
}

/** A code works once. Wrong ones are counted, or six digits could be guessed. */
export type SentCode = { verify(given: unknown): void }

export function verifyCode(sent: SentCode | undefined, given: unknown): void {
  if (!sent) throw authError(422, 'verification_not_sent')
  sent.verify(given)
}
