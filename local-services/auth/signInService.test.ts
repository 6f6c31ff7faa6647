import { describe, expect, it } from 'vitest'
import type { SessionGrant } from '../authProtocol.ts'
import { setUpLocalServices } from '../testServices.ts'

const server = setUpLocalServices()
const auth = (path: string, json: object = {}, token?: string, method?: string) =>
  server.ask(`/auth/v1${path}`, {
    json,
    ...(token ? { token } : {}),
    ...(method ? { method } : {}),
  })
const codeFor = (address: string) => server.services.control.latestCode(address)!
const failure = (status: number, code: string) => ({
  status,
  json: { errors: [expect.objectContaining({ code })] },
})

const PASSWORD = 'correct horse'
let last = 0
const newAddress = () => `person${(last += 1)}@example.com`

async function signUp(emailAddress = newAddress(), username?: string): Promise<SessionGrant> {
  const { id } = (await auth('/sign-ups', { emailAddress })).json
  await auth(`/sign-ups/${id}/send-code`)
  await auth(`/sign-ups/${id}/verify-code`, { code: codeFor(emailAddress) })
  await auth(`/sign-ups/${id}/password`, { password: PASSWORD, username })
  return (await auth(`/sign-ups/${id}/finalize`)).json
}
const startSignIn = async (identifier: string): Promise<string> =>
  (await auth('/sign-ins', { identifier })).json.id

describe('signing up', () => {
  it('wants the code and a password, in that order, and makes one account', async () => {
    const emailAddress = newAddress()
    const { id, unverifiedFields } = (await auth('/sign-ups', { emailAddress })).json
    expect(unverifiedFields).toEqual(['email_address'])
    const password = (text: string) => auth(`/sign-ups/${id}/password`, { password: text })
    expect(await password(PASSWORD)).toEqual(failure(422, 'attempt_not_ready'))
    expect(await auth(`/sign-ups/${id}/verify-code`, { code: '000000' })).toEqual(
      failure(422, 'verification_not_sent'),
    )
    await auth(`/sign-ups/${id}/send-code`)
    await auth(`/sign-ups/${id}/verify-code`, { code: codeFor(emailAddress) })
    expect(await password('short')).toEqual(failure(422, 'form_password_length_too_short'))
    expect((await password(PASSWORD)).json.status).toBe('complete')

    const grant = await auth(`/sign-ups/${id}/finalize`)
    expect(grant.json.user.emailAddresses).toMatchObject([
      { emailAddress, verification: { status: 'verified' } },
    ])
    expect((await auth(`/sign-ups/${id}/finalize`)).status).toBe(404)
    expect(await auth('/sign-ups', { emailAddress })).toEqual(
      failure(422, 'form_identifier_exists'),
    )
  })
})

describe('signing in', () => {
  it('works by password, with an e-mail code on top when the learner wants it', async () => {
    const { user, secret } = await signUp(newAddress(), 'Some.Name')
    const first = await startSignIn('some.name')
    expect(await auth(`/sign-ins/${first}/password`, { password: 'wrong' })).toEqual(
      failure(422, 'form_password_or_identifier_incorrect'),
    )
    const done = await auth(`/sign-ins/${first}/password`, { password: PASSWORD })
    expect(done.json.status).toBe('complete')
    expect((await auth(`/sign-ins/${first}/finalize`)).json.user.id).toBe(user.id)

    await auth('/user', { secondFactorEnabled: true }, secret, 'PATCH')
    const second = await startSignIn('some.name')
    const half = await auth(`/sign-ins/${second}/password`, { password: PASSWORD })
    expect(half.json).toMatchObject({
      status: 'needs_second_factor',
      supportedSecondFactors: [{ strategy: 'email_code' }],
    })
    expect(await auth(`/sign-ins/${second}/finalize`)).toEqual(failure(422, 'attempt_not_ready'))
    await auth(`/sign-ins/${second}/send-code`, { factor: 'second' })
    const code = codeFor(user.emailAddresses[0]!.emailAddress)
    expect(
      (await auth(`/sign-ins/${second}/verify-code`, { factor: 'second', code })).json.status,
    ).toBe('complete')
  })

  it('works by e-mail code, which holds for a few tries only', async () => {
    const { user } = await signUp()
    const { emailAddress } = user.emailAddresses[0]!
    const id = await startSignIn(emailAddress.toUpperCase())
    await auth(`/sign-ins/${id}/send-code`, { factor: 'first' })
    const verify = (code: string) => auth(`/sign-ins/${id}/verify-code`, { factor: 'first', code })
    for (let tries = 0; tries < 5; tries += 1) {
      expect(await verify('no')).toEqual(failure(422, 'form_code_incorrect'))
    }
    expect(await verify(codeFor(emailAddress))).toEqual(failure(422, 'verification_expired'))
    await auth(`/sign-ins/${id}/send-code`, { factor: 'first' })
    expect((await verify(codeFor(emailAddress))).json.status).toBe('complete')
  })

  it('gives a new password after a code, never without one, and ends the old logins', async () => {
    const { user, secret } = await signUp()
    const { emailAddress } = user.emailAddresses[0]!
    const id = await startSignIn(emailAddress)
    const replace = () => auth(`/sign-ins/${id}/new-password`, { password: 'battery staple' })
    expect(await replace()).toEqual(failure(422, 'attempt_not_ready'))
    await auth(`/sign-ins/${id}/send-code`, { factor: 'reset-password' })
    const code = codeFor(emailAddress)
    await auth(`/sign-ins/${id}/verify-code`, { factor: 'reset-password', code })
    expect((await replace()).json.status).toBe('complete')
    expect((await server.call('/auth/v1/session', { token: secret })).status).toBe(401)
    const next = await startSignIn(emailAddress)
    expect(await auth(`/sign-ins/${next}/password`, { password: PASSWORD })).toEqual(
      failure(422, 'form_password_or_identifier_incorrect'),
    )
  })

  it('stops guesses at codes, however many new ones are asked for', async () => {
    const { emailAddress } = (await signUp()).user.emailAddresses[0]!
    const answers: number[] = []
    while (answers.length < 11) {
      const id = await startSignIn(emailAddress)
      await auth(`/sign-ins/${id}/send-code`, { factor: 'first' })
      const guess = await auth(`/sign-ins/${id}/verify-code`, { factor: 'first', code: 'guess' })
      answers.push(guess.status)
    }
    expect(answers.slice(-2)).toEqual([422, 429])
  })

  it('stops guesses at a password, also many at once', async () => {
    const { user } = await signUp()
    const guess = async () => {
      const id = await startSignIn(user.emailAddresses[0]!.emailAddress)
      return (await auth(`/sign-ins/${id}/password`, { password: 'guess' })).status
    }
    const answers = await Promise.all(Array.from({ length: 14 }, guess))
    expect(answers.filter((status) => status === 429)).toHaveLength(4)
  })

  it('works through the consent page, and only leads back to the application', async () => {
    const start = (redirectUrl: string) =>
      auth('/single-sign-ons', { strategy: 'oauth_google', redirectUrl })
    expect(await start('https://elsewhere.example/')).toEqual(failure(422, 'form_param_invalid'))
    const { id, authorizationUrl } = (await start(`${server.services.url}/sso-callback`)).json
    expect(await auth(`/single-sign-ons/${id}/finalize`)).toEqual(failure(422, 'attempt_not_ready'))

    const page = await server.client.fetch(authorizationUrl)
    expect(await page.text()).toContain(id)
    const agreed = await server.client.fetch(`${server.services.url}/auth/consent`, {
      method: 'POST',
      redirect: 'manual',
      body: new URLSearchParams({ sign_on: id, email: 'g@example.com', decision: 'continue' }),
    })
    expect(agreed.headers.get('location')).toBe(
      `${server.services.url}/sso-callback?sign_on=${id}&status=complete`,
    )
    const { user } = (await auth(`/single-sign-ons/${id}/finalize`)).json
    expect(user.externalAccounts).toMatchObject([
      { provider: 'google', emailAddress: 'g@example.com' },
    ])
  })
})

describe('a signed-in learner', () => {
  it('has to prove again who they are before the address changes', async () => {
    const { secret, session, user } = await signUp()
    server.services.control.requireReverification(session.id)
    const emailAddress = newAddress()
    const add = () => auth('/user/email-addresses', { emailAddress }, secret)
    expect(await add()).toEqual(failure(403, 'session_reverification_required'))

    const { supportedFirstFactors } = (await auth('/session/verification', {}, secret)).json
    const { emailAddressId } = supportedFirstFactors[0]
    await auth('/session/verification/send-code', { emailAddressId }, secret)
    const code = codeFor(user.emailAddresses[0]!.emailAddress)
    await auth('/session/verification/verify-code', { code }, secret)

    const { id } = (await add()).json
    const makePrimary = () => auth('/user', { primaryEmailAddressId: id }, secret, 'PATCH')
    expect(await makePrimary()).toEqual(failure(422, 'form_param_invalid'))
    await auth(`/user/email-addresses/${id}/send-code`, {}, secret)
    await auth(`/user/email-addresses/${id}/verify-code`, { code: codeFor(emailAddress) }, secret)
    expect((await makePrimary()).json.primaryEmailAddressId).toBe(id)
  })

  it('links a provider, but not an identity that belongs to somebody else', async () => {
    const redirectUrl = 'pelto-mvp://sso-callback'
    const link = async ({ secret }: SessionGrant, email: string) => {
      const body = { strategy: 'oauth_apple', redirectUrl }
      const account = (await auth('/user/external-accounts', body, secret)).json
      const signOn = new URL(account.verification.authorizationUrl).searchParams.get('sign_on')!
      const agreed = await server.client.fetch(`${server.services.url}/auth/consent`, {
        method: 'POST',
        redirect: 'manual',
        body: new URLSearchParams({ sign_on: signOn, email, decision: 'continue' }),
      })
      return new URL(agreed.headers.get('location')!).searchParams.get('status')
    }
    expect(await link(await signUp(), 'apple@example.com')).toBe('complete')
    expect(await link(await signUp(), 'apple@example.com')).toBe('cancelled')
  })

  it('is out everywhere once the session has ended, or the account is gone', async () => {
    const { secret, session, user } = await signUp()
    const { token } = (await auth('/session/token', {}, secret)).json
    const settings = (bearer: string) => server.ask('/v1/me/settings', { token: bearer })
    expect((await settings(token)).status).toBe(200)
    server.services.control.endSession(session.id)
    expect((await settings(token)).status).toBe(401)
    expect(await auth('/session/token', {}, secret)).toEqual(failure(401, 'session_ended'))
    expect(
      (await server.call('/auth/v1/session', { method: 'DELETE', token: secret })).status,
    ).toBe(204)

    const other = server.services.control.signIn(user.id)
    const last = server.services.control.accessToken({ userId: user.id, ...other })
    expect((await server.call('/v1/me', { method: 'DELETE', token: last })).status).toBe(202)
    expect((await settings(last)).status).toBe(401)
    const { emailAddress } = user.emailAddresses[0]!
    expect(await auth('/sign-ins', { identifier: emailAddress })).toEqual(
      failure(422, 'form_identifier_not_found'),
    )
  })
})
