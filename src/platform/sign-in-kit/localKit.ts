import { useMemo, useSyncExternalStore } from 'react'
import type { SingleSignOn } from '../../../local-services/authProtocol'
import type { InAppBrowser } from '@/platform/in-app-browser/contract'
import type { SignInKit, SignInKitState } from './contract'
import { localSignIn, localSignUp } from './localAttempts'
import { createLocalLogin, hasEnded, SignInServiceError, type LoginStore } from './localLogin'
import { localSession, localUser } from './localUser'
import { useReverifiedCall } from './reverification'

type Surroundings = {
  /** Where the service runs, such as "https://pelto.localhost:8443". */
  origin: string
  store: LoginStore
  browser: InAppBrowser
}

/** The same kit over the sign-in service that a developer runs on the own machine. */
export function createLocalKit({ origin, store, browser }: Surroundings): SignInKit {
  let state: Pick<SignInKitState, 'sessionLoaded' | 'session' | 'userLoaded' | 'user'> = {
    sessionLoaded: false,
    session: null,
    userLoaded: false,
    user: null,
  }
  let started = false
  const listeners = new Set<() => void>()

  const service = createLocalLogin(origin, store, (login) => {
    const sameSession = login?.session.id === state.session?.id
    state = {
      sessionLoaded: true,
      userLoaded: true,
      session: sameSession ? state.session : login && localSession(service, login),
      user: login && localUser(service, login.user),
    }
    for (const listener of [...listeners]) listener()
  })

  const operations = {
    signIn: localSignIn(service),
    signUp: localSignUp(service),
    async signInOnPage(strategy, redirectUrl) {
      const page = await service.request<SingleSignOn>('POST', '/single-sign-ons', {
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
            ? async () =>
                service.keep(await service.request('POST', `/single-sign-ons/${page.id}/finalize`))
            : null,
      }
    },
    async signOut(sessionId) {
      if (service.current()?.session.id !== sessionId) return
      await service.request('DELETE', '/session').catch((error) => {
        if (!hasEnded(error)) throw error
      })
      await service.keep(null)
    },
    leaveSession: () => service.keep(null),
  } satisfies Partial<SignInKitState>

  const subscribe = (listener: () => void) => {
    listeners.add(listener)
    if (!started) {
      started = true
      void service.start()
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
    useReverification: (onDemand) => useReverifiedCall(reverificationDemand, onDemand),
  }
}

function reverificationDemand(error: unknown) {
  if (!(error instanceof SignInServiceError)) return undefined
  return error.errors.find(({ code }) => code === 'session_reverification_required')
}
