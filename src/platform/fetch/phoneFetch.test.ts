import { fetch as phoneFetch } from 'expo/build/winter/fetch/fetch'
import { expect, it, vi } from 'vitest'
import { fetch } from './index.ts'

// The native half of the phone's client, for a server that sends a first piece of the body and no more.
vi.mock('expo/build/winter/fetch/ExpoFetchModule.web', async () => ({
  ExpoFetchModule: {
    NativeResponse: class extends (await import('node:events')).EventEmitter {
      status = 200
      _rawHeaders = []
      async startStreaming() {
        this.emit('didReceiveResponseData', new Uint8Array([1]))
        return null
      }
      cancelStreaming() {}
    },
    NativeRequest: class {
      fail = (_: Error) => {}
      start = (url: string) =>
        new Promise<void>((resolve, reject) => {
          this.fail = reject
          if (url.endsWith('/body')) resolve()
        })
      cancel = () => this.fail(new Error('Canceled'))
    },
  },
}))
vi.stubGlobal('fetch', phoneFetch)

it.each(['before', 'headers', 'body'])('fails with the reason of an abort: %s', async (stage) => {
  const reason = new Error('The learner has left')
  const controller = new AbortController()
  if (stage === 'before') controller.abort(reason)
  const request = fetch(`https://api.test/${stage}`, { signal: controller.signal })
  if (stage !== 'body') {
    setTimeout(() => controller.abort(reason))
    return expect(request).rejects.toBe(reason)
  }
  const reader = (await request).body!.getReader()
  expect(await reader.read()).toEqual({ done: false, value: new Uint8Array([1]) })
  const next = reader.read()
  controller.abort(reason)
  await expect(next).rejects.toBe(reason)
})
