import { createParser } from 'eventsource-parser'
import { quietly } from '@/lib/quietly'
import { decodeDeepSearchEvent, type DeepSearchEvent } from './searchResults'

/** Takes the bytes of a deep search as they arrive, cut anywhere, and reports each whole event. */
export function deepSearchReader(onEvent: (event: DeepSearchEvent) => void) {
  const decoder = new TextDecoder()
  const parser = createParser({
    onEvent({ event, data }) {
      const value = quietly((): unknown => JSON.parse(data))
      const known = value !== undefined && decodeDeepSearchEvent(event, value)
      if (known) onEvent(known)
    },
  })
  return (chunk: Uint8Array): void => parser.feed(decoder.decode(chunk, { stream: true }))
}
