import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { accountRoutes } from './api/account/accountRoutes.ts'
import { createAiConsents } from './api/account/aiConsents.ts'
import { createAppSettings } from './api/appSettings.ts'
import { createClipDelivery } from './api/clips/clipDelivery.ts'
import { clipRoutes } from './api/clips/clipRoutes.ts'
import { createClips } from './api/clips/clips.ts'
import { catalogRoutes } from './api/content/catalogRoutes.ts'
import { courseRoutes } from './api/course/courseRoutes.ts'
import { createCourseTickets } from './api/course/courseTickets.ts'
import { createLessonMedia } from './api/course/lessonMedia.ts'
import { assistantRoutes } from './api/dictionary/assistantRoutes.ts'
import { createDictionary } from './api/dictionary/dictionary.ts'
import { dictionaryRoutes } from './api/dictionary/dictionaryRoutes.ts'
import { createFeedItems } from './api/feed/feedItems.ts'
import { feedRoutes } from './api/feed/feedRoutes.ts'
import { guestRoutes } from './api/feed/guestRoutes.ts'
import { createLearning } from './api/learning/learning.ts'
import { learningRoutes } from './api/learning/learningRoutes.ts'
import { ANSWERS_SETTING } from './api/learning/promises.ts'
import { createMedia } from './api/media/media.ts'
import { publicRoutes } from './api/publicRoutes.ts'
import { speechRoutes } from './api/speech/speechRoutes.ts'
import { clipSaveRoutes } from './api/study/clipSaveRoutes.ts'
import { studyRoutes } from './api/study/studyRoutes.ts'
import { createMailbox, type Mail } from './auth/mailbox.ts'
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
import { passOn, passOnSocket } from './http/passOn.ts'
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
  /** The host in that address, for which the certificate has to be. */
  host?: string
  /** Where they listen. Anything but this machine's own lets the network in. */
  listenOn?: string
  /** The database file. Without it, the data lasts only as long as the services run. */
  file?: string
  certificate?: Certificate
  /** Told of each mail that is sent. */
  onMail?: (mail: Mail) => void
  /** The built application. */
  staticFolder?: string
  /** Where a bundler on this machine has the application instead. */
  bundlerPort?: number
  /** A dictionary in the EDICT format, whose words are added once the services listen. */
  edictFile?: string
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
  const { bundlerPort } = options

  const closing = new AbortController()
  const database = openDatabase(options.file)
  const clock = createClock()
  const tokens = createTokens(signingKey(database), origin)
  const tickets = createTokens(signingKey(database), origin, clock.now)
  const log = createOperationLog(database)
  const rows = createReplicaRows(database, log)
  const receipts = createReceipts(database)
  const users = createUsers(database)
  const sessions = createSessions(database, tokens, rows)
  const mailbox = createMailbox(Date.now, options.onMail)
  const settings = createAppSettings()
  const clips = createClips(database, log)
  const media = createMedia({ folder: join(folder, 'media'), tickets, sessions, clock })
  const delivery = createClipDelivery(database, clips, media)
  const dictionary = createDictionary(closing.signal)
  const learning = createLearning({ database, rows, sessions, clock })
  const feedItems = createFeedItems(learning, delivery)
  const consents = createAiConsents(database, settings)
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
    learning,
    dictionary,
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
      transactions: createStateTransactions(database, rows, receipts, {
        [ANSWERS_SETTING]: learning.promises.keepPace,
      }),
    }),
    ...accountRoutes({ database, sessions, users, rows, log, settings, consents, learning }),
    ...learningRoutes({ database, sessions, learning, feedItems, receipts }),
    ...feedRoutes({ sessions, learning, delivery, dictionary, feedItems }),
    ...guestRoutes(delivery),
    ...studyRoutes({ learning, dictionary, rows }),
    ...clipSaveRoutes(learning.spaces, rows),
    ...catalogRoutes,
    ...courseRoutes({
      sessions,
      // Devices judge a ticket's lifetime by their own clock, which no test switch moves.
      tickets: createCourseTickets(tokens),
      lessonMedia: createLessonMedia(clips, media, origin),
    }),
    ...dictionaryRoutes(dictionary),
    ...assistantRoutes({ sessions, dictionary, consents, settings }),
    ...clipRoutes(database, sessions, clips),
    ...media.routes,
    ...speechRoutes({ sessions, learning, settings }),
    ...webSiteRoutes,
    ...(options.controlOverHttp ? controlRoutes(control) : []),
  ])

  async function answer(call: Call): Promise<Answer | 'answered'> {
    const { pathname } = call.url
    const found = findRoute(call.method, pathname)
    if (found) return found.handler({ ...call, params: found.params })
    if (bundlerPort && !SERVICE_PATH.test(pathname)) return passOn(call, bundlerPort)
    const reads = call.method === 'GET' || call.method === 'HEAD'
    if (!reads || !options.staticFolder || SERVICE_PATH.test(pathname)) throw notFound()
    return { file: findStaticFile(options.staticFolder, pathname) }
  }

  const policyRevision = () => settings.updatePolicy.policyRevision
  const surroundings = { origin, faults, policyRevision, closing: closing.signal, answer }
  const server = await startSecureServer({
    port: options.port ?? 0,
    address: options.listenOn ?? '127.0.0.1',
    certificate,
    handle: (request, response) => answerRequest(request, response, surroundings),
    handleSocket: bundlerPort
      ? (request, socket, head) => {
          // A foreign page could read the sources there.
          if (request.headers.origin === origin()) passOnSocket(request, socket, head, bundlerPort)
          else socket.destroy()
        }
      : undefined,
  })
  url = `https://${options.host ?? LOCAL_HOST}:${options.publicPort ?? server.port}`
  if (options.edictFile) {
    dictionary.addEdict(options.edictFile).catch((error: Error) => {
      if (!closing.signal.aborted) console.error(`EDICT was not added: ${error.message}`)
    })
  }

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
