import { useLayoutEffect, useMemo, useRef, useSyncExternalStore } from 'react'
import type {
  AuthFailure,
  AuthPaths,
  AuthUser,
  EmailAddress,
  ExternalAccount,
  SessionGrant,
  SessionToken,
  SessionVerification,
  SignInAttempt as SignInRecord,
  SignUpAttempt as SignUpRecord,
  SingleSignOn,
  SessionState,
} from '../../../local-services/authProtocol'
import type { InAppBrowser } from '../in-app-browser/contract'
import type {
  KitEmailAddress,
  KitExternalAccount,
  KitSession,
  KitUser,
  SignInAttempt,
  SignInKit,
  SignInKitState,
  SignUpAttempt,
} from './contract'
import { callReverified } from './reverification'

/** Keeps the login between two starts. */
export type LoginStore = {
  getItem(key: string): Promise<string | null>
  setItem(key: string, value: string): Promise<void>
  removeItem(key: string): Promise<void>
}

type Surroundings = {
  /** Where the service runs, such as "https://pelto.localhost:8443". */
  origin: string
  store: LoginStore
  browser: InAppBrowser
}

const BASE: AuthPaths['base'] = '/auth/v1'
const LOGIN_KEY = 'local-sign-in'
/** A token is replaced before requests that carry it could arrive too late. */
const TOKEN_RESERVE_MS = 15_000

class SignInServiceError extends Error {
  override name = 'SignInServiceError'
  constructor(
    readonly status: number,
    readonly errors: AuthFailure['errors'],
  ) {
    super(errors[0]?.message ?? `The sign-in service answered ${status}.`)
  }
}

/** The same kit over the sign-in service that a developer runs on the own machine. */
export function createLocalKit({ origin, store, browser }: Surroundings): SignInKit {
  let login: SessionGrant | null = null
  let state: Pick<SignInKitState, 'sessionLoaded' | 'session' | 'userLoaded' | 'user'> = {
    sessionLoaded: false,
    session: null,
    userLoaded: false,
    user: null,
  }
  let token: SessionToken | undefined
  let started = false
  const listeners = new Set<() => void>()

  const publish = (next: SessionGrant | null): void => {
    const sameSession = next && next.session.id === login?.session.id
    login = next
    if (!sameSession) token = undefined
    state = {
      sessionLoaded: true,
      userLoaded: true,
      session: next && (sameSession ? state.session : kitSession(next.session)),
      user: next && kitUser(next.user),
    }
    for (const listener of [...listeners]) listener()
  }
  const keep = async (next: SessionGrant | null): Promise<void> => {
    if (next) await store.setItem(LOGIN_KEY, JSON.stringify(next))
    else await store.removeItem(LOGIN_KEY)
    publish(next)
  }

  async function request<Answer>(method: string, path: string, body?: object): Promise<Answer> {
    const response = await fetch(origin + BASE + path, {
      method,
      headers: {
        ...(body && { 'content-type': 'application/json' }),
        ...(login && { authorization: `Bearer ${login.secret}` }),
      },
      body: body && JSON.stringify(body),
    })
    const answer: unknown = response.status === 204 ? undefined : await response.json()
    if (response.ok) return answer as Answer
    throw new SignInServiceError(response.status, (answer as AuthFailure).errors)
  }

  /** Takes over what an earlier run kept, and then asks whether it still holds. */
  async function start(): Promise<void> {
    publish(await restore())
    if (login) await refresh().catch(() => {}) // offline the last known state serves
  }
  async function restore(): Promise<SessionGrant | null> {
    try {
      return JSON.parse((await store.getItem(LOGIN_KEY)) ?? 'null') as SessionGrant | null
    } catch {
      return null // signing in again is all that it takes
    }
  }
  async function refresh(): Promise<void> {
    const asked = login
    if (!asked) return
    try {
      const current = await request<SessionState>('GET', '/session')
      if (login?.secret === asked.secret) await keep({ ...asked, ...current })
    } catch (error) {
      if (login?.secret === asked.secret && statusOf(error) === 401) await keep(null)
      throw error
    }
  }
  /** Changes to the user are answered in parts: the whole record follows. */
  async function andRefresh<Answer>(answer: Promise<Answer>): Promise<Answer> {
    const result = await answer
    await refresh()
    return result
  }

  function kitSession({ id, userId }: SessionGrant['session']): KitSession {
    return {
      id,
      userId,
      externalUserId: login?.user.externalId ?? null,
      async getToken() {
        if (login?.session.id !== id) return null
        if (!token || token.expiresAt - TOKEN_RESERVE_MS < Date.now()) {
          token = await request<SessionToken>('POST', '/session/token')
        }
        return token.token
      },
      async startVerification(level) {
        const verification = await request<SessionVerification>('POST', '/session/verification', {
          level,
        })
        return verification.supportedFirstFactors
      },
      sendVerificationCode: (emailAddressId) =>
        request('POST', '/session/verification/send-code', { emailAddressId }),
      async verifyCode(code) {
        const path = '/session/verification/verify-code'
        return (await request<SessionVerification>('POST', path, { code })).status
      },
    }
  }

  function kitUser(record: AuthUser): KitUser {
    const latest = () => (login?.user.id === record.id ? login.user : record)
    return {
      id: record.id,
      get primaryEmailAddress() {
        const { emailAddresses, primaryEmailAddressId } = latest()
        return emailAddresses.find(({ id }) => id === primaryEmailAddressId)?.emailAddress ?? null
      },
      get updatedAt() {
        return latest().updatedAt
      },
      firstName: null, // this service knows neither names nor pictures
      imageUrl: null,
      get emailAddresses() {
        return latest().emailAddresses.map(kitEmailAddress)
      },
      get externalAccounts() {
        return latest().externalAccounts.map(kitExternalAccount)
      },
      async reload() {
        await refresh()
        return login?.user.id ?? null
      },
      addEmailAddress: async (emailAddress) =>
        kitEmailAddress(
          await andRefresh(
            request<EmailAddress>('POST', '/user/email-addresses', { emailAddress }),
          ),
        ),
      async setPrimaryEmailAddress(primaryEmailAddressId) {
        await andRefresh(request('PATCH', '/user', { primaryEmailAddressId }))
      },
      linkAccount: async (strategy, redirectUrl) =>
        consentPage(
          await andRefresh(
            request<ExternalAccount>('POST', '/user/external-accounts', { strategy, redirectUrl }),
          ),
        ),
    }
  }

  function kitEmailAddress({ id, verification }: EmailAddress): KitEmailAddress {
    const path = `/user/email-addresses/${id}`
    return {
      id,
      verified: verification.status === 'verified',
      sendCode: () => request('POST', `${path}/send-code`),
      async verifyCode(code) {
        const address = request<EmailAddress>('POST', `${path}/verify-code`, { code })
        return (await andRefresh(address)).verification.status === 'verified'
      },
    }
  }

  function kitExternalAccount(account: ExternalAccount): KitExternalAccount {
    const path = `/user/external-accounts/${account.id}`
    return {
      id: account.id,
      provider: account.provider,
      verified: account.verification.status === 'verified',
      emailAddress: account.emailAddress,
      reauthorize: async (redirectUrl) =>
        consentPage(
          await andRefresh(
            request<ExternalAccount>('POST', `${path}/reauthorize`, { redirectUrl }),
          ),
        ),
      remove: () => andRefresh(request('DELETE', path)),
    }
  }

  function signInAttempt(): SignInAttempt {
    let id: string | undefined
    const step = async (method: string, path: string, body?: object) => {
      const record = await request<SignInRecord>(method, path, body)
      id = record.id
      return {
        status: record.status,
        firstFactors: record.supportedFirstFactors.map((factor) => factor.strategy),
        secondFactors: record.supportedSecondFactors.map((factor) => factor.strategy),
      }
    }
    const create = (identifier: string) => step('POST', '/sign-ins', { identifier })
    const next = (action: string, body: object) => step('POST', `/sign-ins/${id}/${action}`, body)
    return {
      reset: async () => void (id = undefined),
      create,
      async password(identifier, password) {
        await create(identifier)
        return next('password', { password })
      },
      async sendEmailCode(emailAddress) {
        if (!id) await create(emailAddress)
        return next('send-code', { factor: 'first' })
      },
      verifyEmailCode: (code) => next('verify-code', { factor: 'first', code }),
      sendSecondFactorCode: () => next('send-code', { factor: 'second' }),
      verifySecondFactorCode: (code) => next('verify-code', { factor: 'second', code }),
      sendResetCode: () => next('send-code', { factor: 'reset-password' }),
      verifyResetCode: (code) => next('verify-code', { factor: 'reset-password', code }),
      submitNewPassword: (password) => next('new-password', { password }),
      finalize: async () => keep(await request('POST', `/sign-ins/${id}/finalize`)),
    }
  }

  function signUpAttempt(): SignUpAttempt {
    let id: string | undefined
    const step = async (path: string, body?: object) => {
      const record = await request<SignUpRecord>('POST', `/sign-ups${path}`, body)
      id = record.id
      return { status: record.status, unverifiedFields: record.unverifiedFields }
    }
    return {
      reset: async () => void (id = undefined),
      create: (emailAddress) => step('', { emailAddress }),
      sendEmailCode: () => step(`/${id}/send-code`),
      verifyEmailCode: (code) => step(`/${id}/verify-code`, { code }),
      password: (password, username) => step(`/${id}/password`, { password, username }),
      finalize: async () => keep(await request('POST', `/sign-ups/${id}/finalize`)),
    }
  }

  const operations = {
    signIn: signInAttempt(),
    signUp: signUpAttempt(),
    async signInOnPage(strategy, redirectUrl) {
      const page = await request<SingleSignOn>('POST', '/single-sign-ons', {
        strategy,
        redirectUrl,
      })
      const result = await browser.openAuthSession(page.authorizationUrl, redirectUrl)
      if (result.type !== 'success') return { cancelled: true, activate: null }
      const status = new URL(result.url).searchParams.get('status')
      return {
        cancelled: status === 'cancelled',
        activate:
          status === 'complete'
            ? async () => keep(await request('POST', `/single-sign-ons/${page.id}/finalize`))
            : null,
      }
    },
    async signOut(sessionId) {
      if (login?.session.id !== sessionId) return
      await request('DELETE', '/session').catch((error) => {
        if (statusOf(error) !== 401) throw error
      })
      await keep(null)
    },
    leaveSession: () => keep(null),
  } satisfies Partial<SignInKitState>

  const subscribe = (listener: () => void) => {
    listeners.add(listener)
    if (!started) {
      started = true
      void start()
    }
    return () => void listeners.delete(listener)
  }

  return {
    SignInKitProvider: ({ children }) => children,
    useSignInKit() {
      const current = useSyncExternalStore(
        subscribe,
        () => state,
        () => state,
      )
      return useMemo(() => ({ ...current, ...operations }), [current])
    },
    useFailedToStart: () => false, // without the service the last known state serves
    useReverification(onDemand) {
      const latest = useRef(onDemand)
      useLayoutEffect(() => void (latest.current = onDemand))
      return useMemo(
        () => (call) =>
          callReverified(call, reverificationDemand, (demand) => latest.current(demand)),
        [],
      )
    },
  }
}

function reverificationDemand(error: unknown) {
  if (!(error instanceof SignInServiceError)) return undefined
  return error.errors.find(({ code }) => code === 'session_reverification_required')
}

function consentPage({ verification }: ExternalAccount): string | null {
  return verification.authorizationUrl ?? null
}

function statusOf(error: unknown): number | undefined {
  return error instanceof SignInServiceError ? error.status : undefined
}
