import type {
  AuthFailure,
  AuthPaths,
  SessionGrant,
  SessionState,
  SessionToken,
} from '../../../local-services/authProtocol'

/** Keeps the login between two starts. */
export type LoginStore = {
  getItem(key: string): Promise<string | null>
  setItem(key: string, value: string): Promise<void>
  removeItem(key: string): Promise<void>
}

export type LocalLogin = ReturnType<typeof createLocalLogin>

const BASE: AuthPaths['base'] = '/auth/v1'
const LOGIN_KEY = 'local-sign-in'
/** A token is replaced before requests that carry it could arrive too late. */
const TOKEN_RESERVE_MS = 15_000

export class SignInServiceError extends Error {
  override name = 'SignInServiceError'
  constructor(
    readonly status: number,
    readonly errors: AuthFailure['errors'],
  ) {
    super(errors[0]?.message ?? `The sign-in service answered ${status}.`)
  }
}

/** Who is signed in at the local service, and how to ask it something. */
export function createLocalLogin(
  origin: string,
  store: LoginStore,
  onChange: (login: SessionGrant | null) => void,
) {
  let login: SessionGrant | null = null
  let token: SessionToken | undefined

  const publish = (next: SessionGrant | null): void => {
    if (next?.session.id !== login?.session.id) token = undefined
    login = next
    onChange(next)
  }

  const service = {
    current: () => login,

    async request<Answer>(method: string, path: string, body?: object): Promise<Answer> {
      const response = await fetch(origin + BASE + path, {
        method,
        headers: {
          ...(body && { 'content-type': 'application/json' }),
          ...(login && { authorization: `Bearer ${login.secret}` }),
        },
        body: body && JSON.stringify(body),
      })
      if (response.ok)
        return (response.status === 204 ? undefined : await response.json()) as Answer
      // A service that is down answers in another form, or something that stands before it does.
      const failure = (await response.json().catch(() => null)) as Partial<AuthFailure> | null
      throw new SignInServiceError(response.status, failure?.errors ?? [])
    },

    /** Takes over what an earlier run kept, and then asks whether it still holds. */
    async start(): Promise<void> {
      publish(await restore(store))
      await service.refresh().catch(() => {}) // offline the last known state serves
    },

    async keep(next: SessionGrant | null): Promise<void> {
      if (next) await store.setItem(LOGIN_KEY, JSON.stringify(next))
      // Another window may have signed in since, and keeps its login at the same place.
      else if ((await restore(store))?.session.id === login?.session.id) {
        await store.removeItem(LOGIN_KEY)
      }
      publish(next)
    },

    async refresh(): Promise<void> {
      const asked = login
      if (!asked) return
      const isCurrent = () => login?.secret === asked.secret
      try {
        const current = await service.request<SessionState>('GET', '/session')
        if (isCurrent()) await service.keep({ ...asked, ...current })
      } catch (error) {
        if (isCurrent() && hasEnded(error)) await service.keep(null)
        throw error
      }
    },

    /** Changes to the user are answered in parts: the whole record follows. */
    async change<Answer>(method: string, path: string, body?: object): Promise<Answer> {
      const answer = await service.request<Answer>(method, path, body)
      await service.refresh()
      return answer
    },

    async getToken(sessionId: string, options?: { skipCache: boolean }): Promise<string | null> {
      if (login?.session.id !== sessionId) return null
      if (options?.skipCache || !token || token.expiresAt - TOKEN_RESERVE_MS < Date.now()) {
        token = await service.request<SessionToken>('POST', '/session/token')
      }
      return token.token
    },
  }
  return service
}

export function hasEnded(error: unknown): boolean {
  return error instanceof SignInServiceError && error.status === 401
}

async function restore(store: LoginStore): Promise<SessionGrant | null> {
  try {
    return JSON.parse((await store.getItem(LOGIN_KEY)) ?? 'null') as SessionGrant | null
  } catch {
    return null // signing in again is all that it takes
  }
}
