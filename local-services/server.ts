import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { accountRoutes } from './api/account/accountRoutes.ts'
import { createAppSettings } from './api/appSettings.ts'
import { clipRoutes } from './api/clips/clipRoutes.ts'
import { createClips } from './api/clips/clips.ts'
import { learningRoutes } from './api/learning/learningRoutes.ts'
import { createMedia } from './api/media/media.ts'
import { publicRoutes } from './api/publicRoutes.ts'
import { createMailbox } from './auth/mailbox.ts'
import { authRoutes } from './auth/routes.ts'
import { createSessions } from './auth/sessions.ts'
import { createSignIns } from './auth/signIns.ts'
import { createSignUps } from './auth/signUps.ts'
import { createSingleSignOns } from './auth/singleSignOns.ts'
import { createUsers } from './auth/users.ts'
import { type Certificate, keyDigest, LOCAL_HOST, localCertificate } from './certificate.ts'
import { createClock } from './clock.ts'
import { type Control, controlRoutes, createControl } from './control.ts'
import { openDatabase, signingKey } from './database.ts'
import { createFaults } from './faults.ts'
import { answerRequest } from './http/answerRequest.ts'
import type { Answer, Call } from './http/call.ts'
import { notFound } from './http/errors.ts'
import { findStaticFile } from './http/files.ts'
import { createRouter } from './http/router.ts'
import { startSecureServer } from './http/secureServer.ts'
import { createReceipts } from './receipts.ts'
import { createCheckpointRequests } from './sync/checkpointRequests.ts'
import { createOperationLog } from './sync/operationLog.ts'
import { createReplicaRows } from './sync/replicaRows.ts'
import { syncRoutes } from './sync/routes.ts'
import { createStateTransactions } from './sync/stateTransactions.ts'
import { createTokens } from './tokens.ts'
import { webSiteRoutes } from './webSite.ts'

export type LocalServicesOptions = {
  /** Any free port when left out. */
  port?: number
  /** The port in the address by which clients know the services, when that leads to another one. */
  publicPort?: number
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

/** Everything that the application talks to, and the application itself, under one address. */
export async function startLocalServices(
  options: LocalServicesOptions = {},
): Promise<LocalServices> {
  const certificate =
    options.certificate ?? localCertificate(join(import.meta.dirname, '..', '.local'))
  const folder = options.file
    ? dirname(options.file)
    : mkdtempSync(join(tmpdir(), 'pelto-services-'))
  let url = ''
  const origin = () => url

  const database = openDatabase(options.file)
  const clock = createClock()
  const tokens = createTokens(signingKey(database), origin)
  const tickets = createTokens(signingKey(database), origin, clock.now)
  const log = createOperationLog(database)
  const rows = createReplicaRows(database, log)
  const receipts = createReceipts(database)
  const users = createUsers(database)
  const sessions = createSessions(database, tokens, rows)
  const mailbox = createMailbox()
  const settings = createAppSettings()
  const clips = createClips(database, log)
  const media = createMedia({ folder: join(folder, 'media'), tickets, sessions, clock })
  const faults = createFaults()
  const control = createControl({
    clock,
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
      signIns: createSignIns(users, mailbox, sessions),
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
      transactions: createStateTransactions(database, rows, receipts),
    }),
    ...accountRoutes({ database, sessions, users, rows, log, settings }),
    ...learningRoutes({ database, sessions, rows, receipts }),
    ...clipRoutes(database, sessions, clips),
    ...media.routes,
    ...webSiteRoutes,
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

  const closing = new AbortController()
  const policyRevision = () => settings.updatePolicy.policyRevision
  const surroundings = { origin, faults, policyRevision, closing: closing.signal, answer }
  const server = await startSecureServer({
    port: options.port ?? 0,
    certificate,
    handle: (request, response) => answerRequest(request, response, surroundings),
  })
  url = `https://${LOCAL_HOST}:${options.publicPort ?? server.port}`

  return {
    url,
    port: server.port,
    certificate: { cert: certificate.cert, spki: keyDigest(certificate) },
    control,
    async close() {
      closing.abort()
      await server.close()
      database.close()
      if (!options.file) rmSync(folder, { recursive: true, force: true })
    },
  }
}
