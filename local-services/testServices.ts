import { afterAll, afterEach, beforeAll } from 'vitest'
import { createNodeClient } from './nodeClient.ts'
import { type LocalServices, type LocalServicesOptions, startLocalServices } from './server.ts'

type Init = { method?: string; headers?: Record<string, string>; json?: unknown; token?: string }

/** The local services for the tests of one file, and a short way to call them. */
export function setUpLocalServices(options: LocalServicesOptions = {}) {
  let services: LocalServices | undefined
  let client: ReturnType<typeof createNodeClient> | undefined

  beforeAll(async () => {
    services = await startLocalServices(options)
    client = createNodeClient(services)
  })
  afterEach(() => {
    services?.control.clearPlans()
    services?.control.clock.reset()
  })
  afterAll(async () => {
    await client?.close()
    await services?.close()
  })

  const call = (path: string, { json, token, headers, ...init }: Init = {}) =>
    client!.fetch(services!.url + path, {
      ...init,
      method: init.method ?? (json === undefined ? 'GET' : 'POST'),
      headers: { ...headers, ...(token ? { authorization: `Bearer ${token}` } : {}) },
      ...(json === undefined ? {} : { body: JSON.stringify(json) }),
    })

  return {
    get services() {
      return services!
    },
    get client() {
      return client!
    },
    call,
    /** The status and the JSON of an answer, to compare in one go. */
    async ask(path: string, init?: Init) {
      const response = await call(path, init)
      const text = await response.text()
      return { status: response.status, json: text ? (JSON.parse(text) as Answer) : undefined }
    },
  }
}

// oxlint-disable-next-line typescript/no-explicit-any -- tests name the fields they expect
type Answer = any
