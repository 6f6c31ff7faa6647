import { randomInt } from 'node:crypto'
import { authError } from './authError.ts'
import { createGuessLimit } from './guessLimit.ts'

const CODE_LIFETIME_MS = 10 * 60_000
const TRIES_FOR_ONE_CODE = 5
const KEPT_MAILS = 1000

export type Mail = { to: string; subject: string; code: string; sentAt: number }

type SentMail = Mail & {
  /** What the code proves: an attempt, a login, an address. */
  purpose: string
  triesLeft: number
}

export type Mailbox = ReturnType<typeof createMailbox>

/** Every mail of the sign-in service ends here, to be read on the page `/mailbox`. */
export function createMailbox(clock = Date.now, onMail?: (mail: Mail) => void) {
  const mails: SentMail[] = []
  // For each address, since a new code can be had for the asking.
  const wrongCodes = createGuessLimit(clock)
  return {
    mails: (): readonly Mail[] => mails,
    latestCode: (to: string) => mails.find((mail) => mail.to === to.toLowerCase())?.code,

    /** Mails a new six-digit code, which takes the place of the last one for the same purpose. */
    sendCode(purpose: string, to: string, subject: string): void {
      const code = String(randomInt(1_000_000)).padStart(6, '0')
      const mail = { to, subject, code, sentAt: clock() }
      mails.unshift({ ...mail, purpose, triesLeft: TRIES_FOR_ONE_CODE })
      mails.length = Math.min(mails.length, KEPT_MAILS)
      onMail?.(mail)
    },

    /** A code works once. Wrong ones are counted, or six digits could be guessed. */
    verifyCode(purpose: string, given: unknown): void {
      const mail = mails.find((sent) => sent.purpose === purpose)
      if (!mail) throw authError(422, 'verification_not_sent')
      if (mail.triesLeft === 0 || clock() >= mail.sentAt + CODE_LIFETIME_MS) {
        throw authError(422, 'verification_expired')
      }
      wrongCodes.count(mail.to)
      mail.triesLeft -= 1
      if (given !== mail.code) throw authError(422, 'form_code_incorrect')
      mail.triesLeft = 0
      wrongCodes.forget(mail.to)
    },
  }
}
