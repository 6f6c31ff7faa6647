import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as delay } from 'node:timers/promises'
import type { Fault, Faults } from '../faults.ts'
import type { Answer, Call, Handler } from './call.ts'
import { acceptsCompressed, compressedText } from './compression.ts'
import { HttpError, problem } from './errors.ts'
import { sendFile } from './files.ts'
import { cut, isCut } from './secureServer.ts'

type Surroundings = {
  origin: () => string
  faults: Faults
  /** Sent with the answers of the app API. */
  policyRevision: () => string
  /** Ends planned delays when the services close. */
  closing: AbortSignal
  answer: Handler
}

/** In characters. What is shorter fits into one packet anyway. */
const WORTH_PACKING = 1000
const APP_API_PATH = /^\/v\d+\//

/** Takes one request from its first byte to the end of its answer, with the faults planned for it. */
export async function answerRequest(
  request: IncomingMessage,
  response: ServerResponse,
  { origin, faults, policyRevision, closing, answer }: Surroundings,
): Promise<void> {
  const requestId = randomUUID()
  const method = request.method ?? 'GET'
  // Joined as texts: "//name" as a relative address would lead to another host.
  const url = URL.parse(`${origin()}${request.url}`) ?? new URL(origin())
  const path = url.pathname
  const fault = path.startsWith('/control/') ? {} : faults.of({ method, path, incoming: request })
  const credentialsExpired = fault.credentials === 'expired'
  const call: Call = { method, url, params: {}, request, response, credentialsExpired }

  response.setHeader('x-request-id', requestId)
  if (APP_API_PATH.test(path)) response.setHeader('x-mivelo-policy-rev', policyRevision())
  await fault.after
  if (fault.delayMs) await delay(fault.delayMs, undefined, { signal: closing }).catch(() => {})
  if (fault.drop === 'request') return cut(response)

  let result: Answer | 'answered'
  try {
    // Another name for this machine would let a foreign web page read the mailbox.
    if (hostOf(request) !== new URL(origin()).host) {
      throw problem(421, 'WRONG_HOST', `Use ${origin()}.`)
    }
    result = fault.status && !fault.applied ? {} : await answer(call)
  } catch (error) {
    if (isGone(request)) return // half a request from somebody who has left is no failure of ours
    if (!(error instanceof HttpError) && response.headersSent) throw error
    const known =
      error instanceof HttpError ? error : problem(500, 'INTERNAL', 'The service has failed.')
    if (known !== error) console.error(error)
    result = { status: known.status, json: known.body(requestId) }
  }
  if (result === 'answered') return
  if (fault.drop === 'answer') return cut(response)
  await send(call, fault.status ? planned(fault, requestId) : result, fault)
}

const hostOf = ({ headers }: IncomingMessage) => headers[':authority'] ?? headers.host
const isGone = ({ destroyed, complete, errored }: IncomingMessage) =>
  errored !== null || (destroyed && !complete)

async function send(call: Call, answer: Answer, fault: Fault): Promise<void> {
  const { response } = call
  if (answer.file) {
    // A response that was closed during a planned wait never says so again, and would be waited for.
    if (isCut(response)) return
    const cutShort = fault.body === 'broken'
    await sendFile(call, answer.file, { cutShort })
    if (cutShort) cut(response)
    return
  }
  const text = answer.json === undefined ? (answer.text ?? '') : JSON.stringify(answer.json)
  const headers = {
    'cache-control': 'no-store',
    ...(answer.json === undefined ? {} : { 'content-type': 'application/json' }),
    ...answer.headers,
  }
  const body = spoilt(text, fault.body)
  const isPacked = body.length > WORTH_PACKING && acceptsCompressed(call)
  const packed = isPacked ? await compressedText(body) : body
  if (isCut(response)) return
  response.writeHead(answer.status ?? 200, {
    ...headers,
    vary: 'accept-encoding',
    ...(isPacked && { 'content-encoding': 'br' }),
  })
  response.end(call.method === 'HEAD' ? '' : packed)
}

function spoilt(text: string, how: Fault['body']): string {
  if (typeof how === 'function') return how(text)
  if (how === 'broken') return text.slice(0, text.length / 2)
  return how === 'repeated' ? text + text : text
}

/** An answer that a test has asked for. */
function planned({ status, json }: Fault, requestId: string): Answer {
  if (status === 204 || status === 304) return { status }
  const code = 'PLANNED_FAULT'
  return { status, json: json ?? { code, title: code, detail: 'As planned.', requestId } }
}
