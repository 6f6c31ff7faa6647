import { once } from 'node:events'
import {
  type IncomingMessage,
  request as send,
  type RequestOptions,
  type ServerResponse,
} from 'node:http'
import { connect } from 'node:net'
import type { Duplex } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { setTimeout as delay } from 'node:timers/promises'
import type { Call } from './call.ts'
import { problem } from './errors.ts'
import { isCut } from './secureServer.ts'

/** What HTTP/2 doesn't have: it names the host elsewhere, and a connection is nobody's header. */
const OF_ONE_CONNECTION = /^(:.*|connection|keep-alive|transfer-encoding|upgrade|host)$/

/** Lets another server on this machine answer, which takes the request for its own page's. */
export async function passOn(call: Call, port: number): Promise<'answered'> {
  const { request, response } = call
  const { origin } = request.headers
  if (origin !== undefined && origin !== call.url.origin) {
    // The bundler would refuse it, too, but never sees this header.
    throw problem(403, 'FOREIGN_PAGE', `Only pages of ${call.url.origin} may ask for this.`)
  }
  await untilListening(port, response)
  const answer = await new Promise<IncomingMessage>((resolve, reject) => {
    const passed = send(asOwn(request, port), resolve)
    passed.on('error', reject)
    // In a GET, Node.js marks no end of the body: the bundler would take it for a request of its own.
    if (request.method === 'POST') pipeline(request, passed).catch(reject)
    else passed.end()
  }).catch((cause: Error) => {
    throw problem(502, 'NO_APPLICATION', `The bundler does not answer: ${cause.message}`)
  })
  if (isCut(response)) {
    // The page has left. Its response would never say so again, and would be waited for.
    answer.destroy()
    return 'answered'
  }
  response.writeHead(answer.statusCode!, withoutConnection(answer.headers))
  await pipeline(answer, response).catch(() => {}) // a page that is reloaded leaves its requests
  return 'answered'
}

/**
 * A bundler takes seconds to start. Pages that are open from the last time load themselves again
 * before, and would be left with a refusal.
 */
async function untilListening(port: number, response: ServerResponse): Promise<void> {
  while (!isCut(response)) {
    const socket = connect(port, 'localhost')
    const isListening = await once(socket, 'connect').then(
      () => true,
      () => false,
    )
    socket.destroy()
    if (isListening) return
    await delay(100)
  }
}

/** The same for a socket. `head` is what has arrived behind its request. */
export function passOnSocket(
  request: IncomingMessage,
  socket: Duplex,
  head: Buffer,
  port: number,
): void {
  const { connection, upgrade } = request.headers
  const passed = send(asOwn(request, port, { connection, upgrade }))
  const end = () => void socket.destroy()
  passed.on('error', end).on('response', end)
  passed.on('upgrade', (answer: IncomingMessage, other: Duplex, otherHead: Buffer) => {
    const { statusCode, statusMessage, rawHeaders } = answer
    const lines = [`HTTP/1.1 ${statusCode} ${statusMessage}`]
    for (let at = 0; at < rawHeaders.length; at += 2)
      lines.push(`${rawHeaders[at]}: ${rawHeaders[at + 1]}`)
    socket.write(`${lines.join('\r\n')}\r\n\r\n`)
    socket.write(otherHead)
    other.write(head)
    pipeline(socket, other, socket).catch(() => {})
  })
  passed.end()
}

/** The bundler refuses foreign names, as `Host` and as `Origin`. The body goes over in chunks. */
function asOwn(
  { method, url, headers }: IncomingMessage,
  port: number,
  more: RequestOptions['headers'] = {},
): RequestOptions {
  const { origin: _, 'content-length': __, ...own } = withoutConnection(headers)
  return { port, method, path: url, headers: { ...own, ...more, host: `localhost:${port}` } }
}

const withoutConnection = (headers: IncomingMessage['headers']) =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => !OF_ONE_CONNECTION.test(name)))
