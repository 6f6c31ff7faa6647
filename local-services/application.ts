// For tests only: the modules of the application, in this process, talk to local services.
import { appEnvironment } from '@/config/appEnvironment'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import type { TestAccount } from './control.ts'
import { createNodeClient } from './nodeClient.ts'
import { type LocalServices, type LocalServicesOptions, startLocalServices } from './server.ts'

export type Login = Pick<TestAccount, 'userId' | 'sessionId'>

/** Starts services of its own. Whatever this process sends to the app API arrives there. */
export async function startForApplication(options?: LocalServicesOptions) {
  const services = await startLocalServices(options)
  const { accessToken } = services.control
  const disconnect = connectApplication(services)
  return {
    services,
    control: services.control,
    /** Signs a learner in, without the screens for it. Returns what signs them out. */
    signIn: (login: Login) =>
      bindAccessTokenProvider(() => accessToken(login), login.userId, login.sessionId, null),
    async close() {
      await disconnect()
      await services.close()
    },
  }
}

/** The application was built for another host, which doesn't exist. */
export function connectApplication(services: Pick<LocalServices, 'url' | 'certificate'>) {
  const client = createNodeClient(services)
  const restoreDispatcher = client.useForEveryFetch()
  const original = globalThis.fetch
  const { apiBaseUrl } = appEnvironment
  globalThis.fetch = (input, init) => {
    const url = input instanceof Request ? input.url : String(input)
    if (!url.startsWith(apiBaseUrl)) return original(input, init)
    const target = services.url + url.slice(apiBaseUrl.length)
    return original(input instanceof Request ? new Request(target, input) : target, init)
  }
  return async () => {
    globalThis.fetch = original
    restoreDispatcher()
    await client.close()
  }
}
