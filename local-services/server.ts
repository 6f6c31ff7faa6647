import { randomUUID } from 'node:crypto'
import { type IncomingMessage, type ServerResponse } from 'node:http'
import { constants, createSecureServer, type ServerHttp2Stream } from 'node:http2'
import type { AddressInfo, Socket } from 'node:net'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { accountRoutes } from './api/accountRoutes.ts'
import { createAppSettings } from './api/appSettings.ts'
import { clipRoutes } from './api/clipRoutes.ts'
import { createClips } from './api/clips.ts'
import { learningRoutes } from './api/learningRoutes.ts'
import { createMedia } from './api/media.ts'
import { publicRoutes } from './api/publicRoutes.ts'
import { createMailbox } from './auth/mailbox.ts'
import { authRoutes } from './auth/routes.ts'
import { createSessions } from './auth/sessions.ts'
import { createSignIns } from './auth/signIns.ts'
import { createSignUps } from './auth/signUps.ts'
import { createSingleSignOns } from './auth/singleSignOns.ts'
import { createUsers } from './auth/users.ts'
import { type Certificate, keyDigest, LOCAL_HOST, localCertificate } from './certificate.ts'
import { type Control, controlRoutes, createControl } from './control.ts'
import { openDatabase, signingKey } from './database.ts'
import { createFaults, type Fault } from './faults.ts'
import type { Answer, Call } from './http/call.ts'
import { HttpError, notFound, problem } from './http/errors.ts'
import { findStaticFile, sendFile } from './http/files.ts'
import { createRouter } from './http/router.ts'
import { createCheckpointRequests } from './sync/checkpointRequests.ts'
import { createOperationLog } from './sync/operationLog.ts'
import { createReplicaRows } from './sync/replicaRows.ts'
import { syncRoutes } from './sync/routes.ts'
import { createStateTransactions } from './sync/stateTransactions.ts'
import { createTokens } from './tokens.ts'

export type LocalServicesOptions = {
  /** Any free port when left out. */
  port?: number
  /** Where everything is kept. Without it, all is forgotten at the end. */
  file?: string
  certificate?: Certificate
  /** The built application. */
  staticFolder?: string
  /** Offers the switches for tests under `/control`. */
  controlOverHttp?: boolean
}

export type LocalServices = {
  url: string
  port: number
  /** `spki` tells a browser which key to trust, `cert` a client in Node.js. */
  certificate: { cert: string; spki: string }
  control: Control
  close(): Promise<void>
}

/** Paths of services. All other addresses belong to the application. */
const SERVICE_PATH = /^\/(v\d+|auth|sync|control|health|course)\//
const APP_API_PATH = /^\/v\d+\//

/** Everything that the application talks to, and the application itself, under one address. */
export async function startLocalServices(
  options: LocalServicesOptions = {},
): Promise<LocalServices> {
  const certificate =
    options.certificate ?? localCertificate(fileURLToPath(new URL('../.local', import.meta.url)))
  const folder = options.file
    ? dirname(options.file)
    : mkdtempSync(join(tmpdir(), 'pelto-services-'))
  let url = ''
  const origin = () => url

  const database = openDatabase(options.file)
  const tokens = createTokens(signingKey(database), origin)
  const log = createOperationLog(database)
  const rows = createReplicaRows(database, log)
  const users = createUsers(database)
  const sessions = createSessions(database, tokens, rows)
  const mailbox = createMailbox()
  const settings = createAppSettings()
  const clips = createClips(database, log)
  const media = createMedia(join(folder, 'media'), tokens, sessions)
  const faults = createFaults()
  const control = createControl({
    database,
    users,
    sessions,
    mailbox,
    rows,
    faults,
    settings,
    clips,
    media,
  })

  const findRoute = createRouter([
    ...publicRoutes(settings),
    ...authRoutes({
      users,
      sessions,
      mailbox,
      signIns: createSignIns(users, mailbox),
      signUps: createSignUps(users, mailbox),
      singleSignOns: createSingleSignOns(users, origin),
    }),
    ...syncRoutes({
      tokens,
      sessions,
      rows,
      log,
      origin,
      checkpoints: createCheckpointRequests(database, log),
      transactions: createStateTransactions(database, rows),
    }),
    ...accountRoutes({ database, sessions, users, rows, log, settings }),
    ...learningRoutes({ database, sessions, rows }),
    ...clipRoutes(database, sessions, clips),
    ...media.routes,
    ...(options.controlOverHttp ? controlRoutes(control) : []),
  ])

  async function answer(call: Call): Promise<Answer | 'answered'> {
    const { pathname } = call.url
    const found = findRoute(call.method, pathname)
    if (found) return found.handler({ ...call, params: found.params })
    const reads = call.method === 'GET' || call.method === 'HEAD'
    if (!reads || !options.staticFolder || SERVICE_PATH.test(pathname)) throw notFound()
    return { file: findStaticFile(options.staticFolder, pathname) }
  }

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const requestId = randomUUID()
    const method = request.method ?? 'GET'
    const call: Call = {
      method,
      url: new URL(request.url ?? '/', url),
      params: {},
      request,
      response,
      credentialsExpired: false,
    }
    const path = call.url.pathname
    const fault = path.startsWith('/control/') ? {} : faults.of({ method, path })
    response.setHeader('x-request-id', requestId)
    if (APP_API_PATH.test(path)) {
      response.setHeader('x-mivelo-policy-rev', settings.updatePolicy.policyRevision)
    }
    if (fault.delayMs) await delay(fault.delayMs)
    if (fault.drop === 'request') return cut(response)

    let result: Answer | 'answered'
    try {
      // Another name for this machine would let a foreign web page read the mailbox.
      if (hostOf(request) !== new URL(url).host) throw problem(421, 'WRONG_HOST', `Use ${url}.`)
      call.credentialsExpired = fault.credentials === 'expired'
      result = fault.status && !fault.applied ? {} : await answer(call)
    } catch (error) {
      if (response.headersSent) return cut(response)
      const known =
        error instanceof HttpError ? error : problem(500, 'INTERNAL', 'The service has failed.')
      if (known !== error) console.error(error)
      result = { status: known.status, json: known.body(requestId) }
    }
    if (result === 'answered') return
    if (fault.drop === 'answer') return cut(response)
    await send(call, fault.status ? planned(fault, requestId) : result, fault)
  }

  const server = createSecureServer({ ...certificate, allowHTTP1: true })
  server.on('request', (request, response) => {
    // Both versions of HTTP offer the same interface here, though not the same types.
    const answered = handle(
      request as unknown as IncomingMessage,
      response as unknown as ServerResponse,
    )
    answered.catch((error: unknown) => {
      console.error(error)
      cut(response as unknown as ServerResponse)
    })
  })
  const sockets = new Set<Socket>()
  server.on('connection', (socket: Socket) => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    // On this machine only: the mailbox and the consent page believe everybody.
    server.listen(options.port ?? 0, '127.0.0.1', resolve)
  })
  const { port } = server.address() as AddressInfo
  url = `https://${LOCAL_HOST}:${port}`

  return {
    url,
    port,
    certificate: { cert: certificate.cert, spki: keyDigest(certificate) },
    control,
    async close() {
      const closed = new Promise((resolve) => server.close(resolve))
      for (const socket of sockets) socket.destroy()
      await closed
      database.close()
      if (!options.file) rmSync(folder, { recursive: true, force: true })
    },
  }
}

const hostOf = ({ headers }: IncomingMessage) => headers[':authority'] ?? headers.host

async function send(call: Call, answer: Answer, fault: Fault): Promise<void> {
  const { response } = call
  if (answer.file) {
    const cutShort = fault.body === 'broken'
    await sendFile(call, answer.file, { cutShort })
    if (cutShort) cut(response)
    return
  }
  const text = answer.json === undefined ? (answer.text ?? '') : JSON.stringify(answer.json)
  const status = answer.status ?? 200
  const headers = {
    'cache-control': 'no-store',
    ...(answer.json === undefined ? {} : { 'content-type': 'application/json' }),
    ...answer.headers,
  }
  const body =
    fault.body === 'broken'
      ? text.slice(0, text.length / 2)
      : fault.body === 'repeated'
        ? text + text
        : text
  response.writeHead(status, headers)
  response.end(call.method === 'HEAD' ? '' : body)
}

/** An answer that a test has asked for. */
function planned({ status, json }: Fault, requestId: string): Answer {
  if (status === 204 || status === 304) return { status }
  const code = 'PLANNED_FAULT'
  return { status, json: json ?? { code, title: code, detail: 'As planned.', requestId } }
}

function cut(response: ServerResponse): void {
  const { stream } = response as ServerResponse & { stream?: ServerHttp2Stream }
  if (stream) stream.close(constants.NGHTTP2_INTERNAL_ERROR)
  else response.destroy()
}
