import type { LookupFunction } from 'node:net'
import { Agent, getGlobalDispatcher, setGlobalDispatcher } from 'undici'
import type { LocalServices } from './server.ts'

/** Browsers find every `….localhost` on this machine by themselves. Node.js asks the network. */
export const lookup: LookupFunction = (_host, options, callback) => {
  if (options.all) callback(null, [{ address: '127.0.0.1', family: 4 }])
  else callback(null, '127.0.0.1', 4)
}

/** Reaches the local services from Node.js, and trusts their certificate only. */
export function createNodeClient({ certificate }: Pick<LocalServices, 'certificate'>) {
  const dispatcher = new Agent({ connect: { lookup, ca: certificate.cert } })
  const trustingFetch: typeof fetch = (input, init) =>
    fetch(input, { ...init, dispatcher } as RequestInit)
  return {
    dispatcher,
    fetch: trustingFetch,
    /** Sends every `fetch` of this process through here. Returns what ends that. */
    useForEveryFetch(): () => void {
      const before = getGlobalDispatcher()
      setGlobalDispatcher(dispatcher)
      return () => setGlobalDispatcher(before)
    },
    close: () => dispatcher.destroy(),
  }
}
