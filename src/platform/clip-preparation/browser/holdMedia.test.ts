import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { holdMedia } from './holdMedia'

const address = (ticket: string) =>
  `https://media.test/v1/media/${'a'.repeat(64)}?playback=${ticket}`
let requests: { signal: AbortSignal; answer: (status: number) => void }[]

beforeEach(() => {
  requests = []
  vi.stubGlobal(
    'fetch',
    (_uri: string, { signal }: { signal: AbortSignal }) =>
      new Promise((resolve) => {
        requests.push({ signal, answer: (status) => resolve(new Response('clip', { status })) })
      }),
  )
})
afterEach(() => void vi.unstubAllGlobals())

const requested = (count: number) => expect.poll(() => requests).toHaveLength(count)

it('fetches a file once whatever the ticket, and stops when the last holder lets go', async () => {
  const [first, second] = [holdMedia(address('1'), {}), holdMedia(address('2'), {})]
  await requested(1)
  first.release()
  first.release()
  await expect(first.content).rejects.toMatchObject({ name: 'AbortError' })
  expect(requests[0]!.signal.aborted).toBe(false)
  second.release()
  expect(requests[0]!.signal.aborted).toBe(true)
})

it("tries its own ticket when somebody else's is refused", async () => {
  const [expired, fresh] = [holdMedia(address('old'), {}), holdMedia(address('new'), {})]
  await requested(1)
  requests[0]!.answer(403)
  await expect(expired.content).rejects.toMatchObject({ status: 403 })
  await requested(2)
  requests[1]!.answer(200)
  expect(await (await fresh.content).text()).toBe('clip')
  for (const media of [expired, fresh]) media.release()
})

it('ends a download in which nothing arrives', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const stalled = holdMedia('https://media.test/stalled', {})
  await expect.poll(() => requests).toHaveLength(1)
  vi.advanceTimersByTime(14_000)
  expect(requests[0]!.signal.aborted).toBe(false)
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()
  expect(requests[0]!.signal.reason).toMatchObject({ name: 'TimeoutError' })
  stalled.release()
})
