import type { AuthSessionRecord, SessionGrant, SessionVerification } from '../authProtocol.ts'
import {
  type Answer,
  type Call,
  type Handler,
  noContent,
  readRecord,
  readText,
} from '../http/call.ts'
import { notFound } from '../http/errors.ts'
import { route } from '../http/router.ts'
import { authError } from './authError.ts'
import type { Mailbox } from './mailbox.ts'
import { consentPage, mailboxPage } from './pages.ts'
import type { Sessions } from './sessions.ts'
import { hideMiddle, type SignIns } from './signIns.ts'
import type { SignUps } from './signUps.ts'
import { readProvider, type SingleSignOns } from './singleSignOns.ts'
import { readEmailAddress, type Users } from './users.ts'

type Services = {
  users: Users
  sessions: Sessions
  signIns: SignIns
  signUps: SignUps
  singleSignOns: SingleSignOns
  mailbox: Mailbox
}

const BASE = '/auth/v1'

/** The sign-in service, as `authProtocol.ts` tells it. */
export function authRoutes(services: Services) {
  const { users, sessions, signIns, signUps, singleSignOns, mailbox } = services

  const grant = (userId: string): Answer => {
    const user = users.get(userId) // refuses when the account was deleted meanwhile
    return { json: { ...sessions.start(userId), user } satisfies SessionGrant }
  }
  const step = (path: string, run: (id: string, call: Call) => unknown) =>
    route('POST', BASE + path, async (call) => ({ json: await run(call.params.id!, call) }))

  const verification = (
    session: AuthSessionRecord,
    status: SessionVerification['status'] = 'needs_first_factor',
  ): Answer => ({
    json: {
      status,
      level: 'first_factor',
      supportedFirstFactors: verifiedEmails(session.userId).map(({ id, emailAddress }) => ({
        strategy: 'email_code',
        emailAddressId: id,
        safeIdentifier: hideMiddle(emailAddress),
      })),
    } satisfies SessionVerification,
  })
  const verifiedEmails = (userId: string) =>
    users.get(userId).emailAddresses.filter((email) => email.verification.status === 'verified')

  /** For the calls that change how one signs in. */
  const freshSession = (call: Call) => {
    const session = sessions.ofSecret(call)
    sessions.requireFresh(session)
    return session
  }

  const link = async (call: Call, externalId: (userId: string, provider: unknown) => string) => {
    const { userId } = freshSession(call)
    const request = await readRecord(call)
    const id = externalId(userId, request.strategy)
    const account = users.external(userId, id)
    const { authorizationUrl } = singleSignOns.start(
      { ...request, strategy: `oauth_${account.provider}` },
      { userId, externalAccountId: id },
    )
    return { json: { ...account, verification: { ...account.verification, authorizationUrl } } }
  }

  return [
    step('/sign-ins', async (_, call) => signIns.start(await readRecord(call))),
    step('/sign-ins/:id/send-code', async (id, call) =>
      signIns.sendCode(id, await readRecord(call)),
    ),
    step('/sign-ins/:id/verify-code', async (id, call) =>
      signIns.verifyCode(id, await readRecord(call)),
    ),
    step('/sign-ins/:id/password', async (id, call) =>
      signIns.password(id, await readRecord(call)),
    ),
    step('/sign-ins/:id/new-password', async (id, call) =>
      signIns.newPassword(id, await readRecord(call)),
    ),
    route('POST', `${BASE}/sign-ins/:id/finalize`, ({ params }) =>
      grant(signIns.finalize(params.id!)),
    ),

    step('/sign-ups', async (_, call) => signUps.start(await readRecord(call))),
    step('/sign-ups/:id/send-code', (id) => signUps.sendCode(id)),
    step('/sign-ups/:id/verify-code', async (id, call) =>
      signUps.verifyCode(id, await readRecord(call)),
    ),
    step('/sign-ups/:id/password', async (id, call) =>
      signUps.password(id, await readRecord(call)),
    ),
    route('POST', `${BASE}/sign-ups/:id/finalize`, ({ params }) =>
      grant(signUps.finalize(params.id!)),
    ),

    step('/single-sign-ons', async (_, call) => singleSignOns.start(await readRecord(call))),
    route('POST', `${BASE}/single-sign-ons/:id/finalize`, ({ params }) =>
      grant(singleSignOns.finalize(params.id!)),
    ),
    onThisMachine('GET', '/auth/consent', ({ url }) => {
      const signOn = url.searchParams.get('sign_on') ?? ''
      return consentPage(signOn, singleSignOns.provider(signOn))
    }),
    onThisMachine('POST', '/auth/consent', async (call) => {
      const form = new URLSearchParams(await readText(call))
      const agreed = form.get('decision') === 'continue'
      const next = singleSignOns.decide(
        form.get('sign_on') ?? '',
        agreed ? (form.get('email') ?? '') : undefined,
      )
      return { status: 303, headers: { location: next } }
    }),
    onThisMachine('GET', '/mailbox', () => mailboxPage(mailbox.mails())),

    route('GET', `${BASE}/session`, (call) => {
      const session = sessions.ofSecret(call)
      return { json: { session, user: users.get(session.userId) } }
    }),
    route('POST', `${BASE}/session/token`, (call) => ({
      json: sessions.accessToken(sessions.ofSecret(call)),
    })),
    route('DELETE', `${BASE}/session`, (call) => {
      sessions.endOfSecret(call)
      return noContent
    }),
    route('POST', `${BASE}/session/verification`, (call) => verification(sessions.ofSecret(call))),
    route('POST', `${BASE}/session/verification/send-code`, async (call) => {
      const session = sessions.ofSecret(call)
      const { emailAddressId } = await readRecord(call)
      const email = verifiedEmails(session.userId).find(({ id }) => id === emailAddressId)
      if (!email) throw authError(404, 'resource_not_found')
      mailbox.sendCode(session.id, email.emailAddress, 'Your code to go on')
      return verification(session)
    }),
    route('POST', `${BASE}/session/verification/verify-code`, async (call) => {
      const session = sessions.ofSecret(call)
      mailbox.verifyCode(session.id, (await readRecord(call)).code)
      sessions.markVerified(session.id)
      return verification(session, 'complete')
    }),

    route('GET', `${BASE}/user`, (call) => ({ json: users.get(sessions.ofSecret(call).userId) })),
    route('PATCH', `${BASE}/user`, async (call) => {
      const { userId } = freshSession(call)
      const { primaryEmailAddressId, secondFactorEnabled } = await readRecord(call)
      if (typeof primaryEmailAddressId === 'string') {
        users.setPrimaryEmail(userId, primaryEmailAddressId)
      }
      if (typeof secondFactorEnabled === 'boolean') {
        users.setSecondFactor(userId, secondFactorEnabled)
      }
      return { json: users.get(userId) }
    }),
    route('POST', `${BASE}/user/email-addresses`, async (call) => {
      const { userId } = freshSession(call)
      const { emailAddress } = await readRecord(call)
      return { json: users.addEmail(userId, readEmailAddress(emailAddress)) }
    }),
    route('POST', `${BASE}/user/email-addresses/:id/send-code`, (call) => {
      const { userId } = sessions.ofSecret(call)
      const email = users.email(userId, call.params.id!)
      mailbox.sendCode(email.id, email.emailAddress, 'Your code for the new address')
      return { json: email }
    }),
    route('POST', `${BASE}/user/email-addresses/:id/verify-code`, async (call) => {
      const { userId } = sessions.ofSecret(call)
      const { id } = users.email(userId, call.params.id!)
      mailbox.verifyCode(id, (await readRecord(call)).code)
      users.markEmailVerified(userId, id)
      return { json: users.email(userId, id) }
    }),
    route('POST', `${BASE}/user/external-accounts`, (call) =>
      link(call, (userId, strategy) => users.addExternal(userId, readProvider(strategy))),
    ),
    route('POST', `${BASE}/user/external-accounts/:id/reauthorize`, (call) =>
      link(call, () => call.params.id!),
    ),
    route('DELETE', `${BASE}/user/external-accounts/:id`, (call) => {
      users.removeExternal(freshSession(call).userId, call.params.id!)
      return noContent
    }),
  ]
}

/** For pages that believe everybody. Others in a phone's network could sign in as anyone there. */
const onThisMachine = (method: string, path: string, handler: Handler) =>
  route(method, path, (call) => {
    const { remoteAddress, localAddress } = call.request.socket
    if (!remoteAddress || remoteAddress !== localAddress) {
      throw notFound('This page opens only on the machine that runs the services.')
    }
    return handler(call)
  })
