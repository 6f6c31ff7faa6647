import type { MediaHeaders } from './contract'

/** `content` fails when the hold is released first. */
export type Held<Content> = { content: Promise<Content>; release(): void }

export type MediaRequest = { uri: string; headers: MediaHeaders; priority: RequestPriority }

export class MediaRequestError extends Error {
  override name = 'MediaRequestError'
  readonly status: number

  constructor(status: number) {
    super(`The media request was answered with ${status}.`)
    this.status = status
  }
}

type Load<Content> = {
  content: Promise<Content>
  abort: AbortController
  holders: number
  request: string
}

/** Media that is named by its digest is the same with every ticket, and never changes. */
export const contentName = (uri: string): string | undefined =>
  /^https:\/\/[^?#]+\/[0-9a-f]{64}(?=[?#]|$)/.exec(uri)?.[0]

/** Loads each file once for all who want it at the same time, and for as long as somebody does. */
export function shareLoads<Content>(
  loadContent: (request: MediaRequest, signal: AbortSignal) => Promise<Content>,
) {
  const loads = new Map<string, Load<Content>>()

  function startLoad(name: string, request: string, media: MediaRequest): Load<Content> {
    const abort = new AbortController()
    const load = { content: loadContent(media, abort.signal), abort, holders: 0, request }
    loads.set(name, load)
    load.content.catch(() => loads.get(name) === load && loads.delete(name))
    return load
  }

  return function hold(
    uri: string,
    headers: MediaHeaders,
    priority: RequestPriority = 'auto',
  ): Held<Content> {
    const name = contentName(uri) ?? uri
    const request = JSON.stringify([uri, headers])
    const released = new AbortController()
    let load: Load<Content>

    const join = (): Promise<Content> => {
      load = loads.get(name) ?? startLoad(name, request, { uri, headers, priority })
      load.holders += 1
      return load.content.catch((error: unknown) => {
        // The shared request was sent with another caller's ticket: try again with ours.
        if (load.request === request || released.signal.aborted) throw error
        return join()
      })
    }
    const content = new Promise<Content>((resolve, reject) => {
      join().then(resolve, reject)
      released.signal.addEventListener('abort', () => reject(released.signal.reason))
    })
    content.catch(() => {}) // a preload doesn't wait for it

    return {
      content,
      release() {
        if (released.signal.aborted) return
        released.abort()
        load.holders -= 1
        if (load.holders > 0) return
        load.abort.abort()
        if (loads.get(name) === load) loads.delete(name)
      },
    }
  }
}

const STALLED_MS = 15_000
/** No timer of a running application comes so much too late. */
const OVERSLEPT_MS = 2000

/** Begins the wait of each running download anew. */
const restartWaits = new Set<() => void>()

/**
 * Aborts once nothing has arrived for a while: a dead connection may never end by itself. Bytes of any
 * file count, since on a slow line one waits behind the others.
 */
export function watchForStall(signal: AbortSignal) {
  const stalled = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  let dueAt = 0
  const endWait = () => {
    // A device that slept, or had put the application away, has heard nothing because of that.
    if (Date.now() - dueAt > OVERSLEPT_MS) return restartWait()
    const reason = new Error('Nothing has arrived for a while.')
    reason.name = 'TimeoutError'
    stalled.abort(reason)
  }
  const restartWait = () => {
    clearTimeout(timer)
    dueAt = Date.now() + STALLED_MS
    timer = setTimeout(endWait, STALLED_MS)
  }
  restartWaits.add(restartWait)
  restartWait()
  return {
    signal: AbortSignal.any([signal, stalled.signal]),
    expectMore() {
      for (const restart of restartWaits) restart()
    },
    end() {
      restartWaits.delete(restartWait)
      clearTimeout(timer)
    },
  }
}
