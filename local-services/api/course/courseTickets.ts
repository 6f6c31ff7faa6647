import { type Call, header } from '../../http/call.ts'
import { unauthenticated } from '../../http/errors.ts'
import { TOKEN_HEADER, type Tokens } from '../../tokens.ts'

const LIFETIME_SECONDS = 600
const COOKIE = '__Secure-mivelo_course'

export type CourseTickets = ReturnType<typeof createCourseTickets>

/** What admits a learner to the lesson page: a signed token without its first part, which never differs. */
export function createCourseTickets(tokens: Tokens) {
  return {
    issue(accountId: string) {
      const expiresAt = (Math.floor(Date.now() / 1000) + LIFETIME_SECONDS) * 1000
      const token = tokens.issue('course', LIFETIME_SECONDS, { sub: accountId })
      return { ticket: token.slice(TOKEN_HEADER.length + 1), expiresAt }
    },

    /** Refuses a call without a good ticket. Gives the header that lets the page's own calls in. */
    admit(call: Call): { 'set-cookie': string } {
      const cookie = new RegExp(`(?:^|; )${COOKIE}=([^;]*)`).exec(header(call, 'cookie') ?? '')?.[1]
      const ticket = header(call, 'x-mivelo-course-session') ?? cookie ?? ''
      const isGood =
        /^[\w.-]+$/.test(ticket) && tokens.verify('course', `${TOKEN_HEADER}.${ticket}`)
      if (!isGood || call.credentialsExpired)
        throw unauthenticated('This course ticket is not valid.')
      return { 'set-cookie': `${COOKIE}=${ticket}; Path=/; Secure; HttpOnly; SameSite=Strict` }
    },
  }
}
