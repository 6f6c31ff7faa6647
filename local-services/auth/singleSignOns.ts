import type { JsonRecord } from '../http/call.ts'
import { createAttempts } from './attempts.ts'
import { authError } from './authError.ts'
import { type Provider, readEmailAddress, type Users } from './users.ts'

/** The application's own links, by which a phone takes the learner back to it. */
const APPLICATION_LINK = /^pelto[a-z-]*:$/

type Attempt = {
  provider: Provider
  redirectUrl: string
  /** Set when a signed-in learner links the provider to their account. */
  linkTo?: { userId: string; externalAccountId: string }
  address?: string
}

export type SingleSignOns = ReturnType<typeof createSingleSignOns>

/**
 * Stands in for Google and Apple: the consent page asks which address to sign in with and believes
 * the answer. That is why it opens on this machine only.
 */
export function createSingleSignOns(users: Users, origin: () => string) {
  const attempts = createAttempts<Attempt>('sso')
  const authorizationUrl = (id: string) => `${origin()}/auth/consent?sign_on=${id}`

  function readRedirect(value: unknown): string {
    const url = typeof value === 'string' && URL.canParse(value) ? new URL(value) : undefined
    if (!url || (url.origin !== origin() && !APPLICATION_LINK.test(url.protocol))) {
      throw authError(422, 'form_param_invalid')
    }
    return url.href
  }

  return {
    start({ strategy, redirectUrl }: JsonRecord, linkTo?: Attempt['linkTo']) {
      const attempt: Attempt = {
        provider: readProvider(strategy),
        redirectUrl: readRedirect(redirectUrl),
        ...(linkTo ? { linkTo } : {}),
      }
      const id = attempts.start(attempt)
      return { id, authorizationUrl: authorizationUrl(id) }
    },

    provider: (id: string) => attempts.get(id).provider,

    /** What the learner decided on the consent page. The result is where their browser goes next. */
    decide(id: string, emailAddress: string | undefined): string {
      const attempt = attempts.get(id)
      let agreed = false
      if (emailAddress !== undefined) {
        const address = readEmailAddress(emailAddress)
        const { linkTo } = attempt
        agreed =
          !linkTo || users.markExternalVerified(linkTo.userId, linkTo.externalAccountId, address)
        if (agreed) attempt.address = address
      }
      const next = new URL(attempt.redirectUrl)
      next.searchParams.set('sign_on', id)
      next.searchParams.set('status', agreed ? 'complete' : 'cancelled')
      return next.href
    },

    /** The user behind the identity: known, or known by the same address, or new. */
    finalize(id: string): string {
      const { provider, address, linkTo } = attempts.get(id)
      if (!address || linkTo) throw authError(422, 'attempt_not_ready')
      attempts.end(id)
      const known = users.findIdOfExternal(provider, address)
      if (known) return known
      const userId = users.findId(address) ?? users.create({ emailAddress: address })
      users.addExternal(userId, provider, address)
      return userId
    },
  }
}

export function readProvider(strategy: unknown): Provider {
  if (strategy === 'oauth_google') return 'google'
  if (strategy === 'oauth_apple') return 'apple'
  throw authError(422, 'form_param_invalid')
}
