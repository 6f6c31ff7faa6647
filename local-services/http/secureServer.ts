import type { IncomingMessage, ServerResponse } from 'node:http'
import { constants, createSecureServer, type ServerHttp2Stream } from 'node:http2'
import type { AddressInfo, Socket } from 'node:net'
import type { Duplex } from 'node:stream'
import type { Certificate } from '../certificate.ts'

type Options = {
  port: number
  address: string
  certificate: Certificate
  handle: (request: IncomingMessage, response: ServerResponse) => Promise<void>
  /** Without it, a request for a WebSocket is answered like any other. */
  handleSocket?: (request: IncomingMessage, socket: Duplex, head: Buffer) => void
}

// Idle connections are for the clients to end: on a busy machine they would send into a closed one.
const HTTP1 = { allowHTTP1: true, keepAliveTimeout: 0 }

/**
 * HTTPS in both versions: Node.js clients speak HTTP/1, browsers HTTP/2, which lets them play many
 * videos beside the open sync streams.
 */
export async function startSecureServer({
  port,
  address,
  certificate,
  handle,
  handleSocket,
}: Options) {
  const server = createSecureServer({ ...certificate, ...HTTP1 })
  const running = new Set<Promise<void>>()
  const sockets = new Set<Socket>()

  server.on('request', (http2Request, http2Response) => {
    // Both versions offer the same interface here, though not the same types.
    const request = http2Request as unknown as IncomingMessage
    const response = http2Response as unknown as ServerResponse
    let left = false
    response.once('close', () => (left = true))
    const answered = handle(request, response)
      .catch((error: unknown) => {
        if (!left) console.error(error) // nothing can be written to those who have
        cut(response)
      })
      .finally(() => running.delete(answered))
    running.add(answered)
  })
  if (handleSocket) server.on('upgrade', handleSocket)
  server.on('connection', (socket: Socket) => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) =>
      reject(error.code === 'EADDRINUSE' ? new Error(portInUse(port), { cause: error }) : error),
    )
    server.listen(port, address, resolve)
  })

  return {
    port: (server.address() as AddressInfo).port,
    /** Ends once the last request that has begun is done with the database. */
    async close(): Promise<void> {
      const closed = new Promise((resolve) => server.close(resolve))
      for (const socket of sockets) socket.destroy()
      await closed
      await Promise.all(running)
    },
  }
}

const portInUse = (port: number) =>
  `Port ${port} is in use, perhaps by services that still run. Stop them, or take another port.`

/** Breaks the connection in the middle of an answer, or before it. */
export function cut(response: ServerResponse): void {
  const { stream } = response as ServerResponse & { stream?: ServerHttp2Stream }
  if (stream) stream.close(constants.NGHTTP2_INTERNAL_ERROR)
  else response.destroy()
}

/** Whether the connection was broken, by either side. */
export function isCut(response: ServerResponse): boolean {
  const { stream } = response as ServerResponse & { stream?: ServerHttp2Stream }
  return stream ? stream.closed || stream.destroyed : response.destroyed
}
