// For tests only: the modules of the application, in this process, talk to local services.
import { afterAll, afterEach, beforeAll } from 'vitest'
import { appEnvironment } from '@/config/appEnvironment'
import { accountDictionary } from '@/dictionary/store/accountDatabase'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { extendReplica } from '@/lib/replica/replicaExtensions'
import type { TestAccount } from './control.ts'
import { createNodeClient } from './nodeClient.ts'
import { type LocalServices, startLocalServices } from './server.ts'

type Login = Pick<TestAccount, 'userId' | 'sessionId'>

/** Services for the tests of one file. What the application sends to the app API arrives there. */
export function setUpApplication() {
  let services: LocalServices
  let disconnect: (() => Promise<void>) | undefined
  extendReplica(accountDictionary)

  beforeAll(async () => {
    services = await startLocalServices()
    disconnect = connectApplication(services)
  })
  afterEach(() => {
    services.control.clearPlans()
    services.control.clock.reset()
  })
  afterAll(async () => {
    await disconnect?.()
    await services?.close()
  })

  return {
    get control() {
      return services.control
    },
    /** Signs a learner in, without the screens for it. Returns what signs them out. */
    signIn: (login: Login) =>
      bindAccessTokenProvider(
        () => services.control.accessToken(login),
        login.userId,
        login.sessionId,
        null,
      ),
  }
}

/** The application was built for another host, which doesn't exist. */
function connectApplication(services: Pick<LocalServices, 'url' | 'certificate'>) {
  const client = createNodeClient(services)
  const restoreDispatcher = client.useForEveryFetch()
  const original = globalThis.fetch
  const hosts = [appEnvironment.apiBaseUrl, appEnvironment.mediaWorkerBaseUrl]
  globalThis.fetch = async (input, init) => {
    const url = input instanceof Request ? input.url : String(input)
    const host = hosts.find((base) => url.startsWith(base))
    if (!host) return original(input, init)
    const target = services.url + url.slice(host.length)
    if (!(input instanceof Request)) return original(target, init)
    // Field by field: under jsdom a request that is made from another one loses its method.
    const { method, headers, signal } = input
    const body = input.body && (await input.text())
    return original(target, { method, headers, signal, body, ...init })
  }
  return async () => {
    globalThis.fetch = original
    restoreDispatcher()
    await client.close()
  }
}
