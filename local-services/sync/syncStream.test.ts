/*
 * Checks over a real HTTP/2 connection that `streamCheckpoints` returns once the client closes its
 * request, since a stream that missed this would hold its subscriptions on.
 */
import type { ServerResponse } from 'node:http'
import { connect, createSecureServer } from 'node:http2'
import type { AddressInfo } from 'node:net'
import { expect, it } from 'vitest'
import { createCertificate } from '../certificate.ts'
import { openDatabase } from '../database.ts'
import { createCheckpointRequests } from './checkpointRequests.ts'
import { createOperationLog } from './operationLog.ts'
import { streamCheckpoints } from './syncStream.ts'

it('ends when a browser leaves', async () => {
  const database = openDatabase()
  const log = createOperationLog(database)
  const checkpoints = createCheckpointRequests(database, log)
  // The login holds and the expiry, read as seconds, lies far ahead, so neither of them ends the
  // stream before the browser does.
  const device = { accountId: 'a', tokenExpiresAt: Date.now(), isSignedIn: () => true }
  const certificate = createCertificate('localhost')
  const server = createSecureServer(certificate)
  const ended = new Promise<string>((resolve) => {
    server.on('request', (_, response) => {
      const stream = response as unknown as ServerResponse
      void streamCheckpoints(stream, {}, device, { log, checkpoints }).then(() => resolve('ended'))
    })
  })
  // Port 0 lets the system pick a free one, which is read back below.
  await new Promise<void>((resolve) => void server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  const browser = connect(`https://127.0.0.1:${port}`, {
    ca: certificate.cert,
    servername: 'localhost',
  })
  const request = browser.request({ ':method': 'POST' })
  // Waiting for the first data makes sure that the stream is running when it is closed.
  request.once('data', () => request.close())

  expect(await ended).toBe('ended')
  browser.close()
  server.close()
})
