import type { IncomingMessage, ServerResponse } from 'node:http'
import { createHash } from 'node:crypto'
import { problem } from './errors.ts'

const LARGEST_BODY_BYTES = 16 * 1024 * 1024

/** One request, as the handlers see it. */
export type Call = {
  method: string
  url: URL
  /** The parts of the path that the route names with a colon. */
  params: Readonly<Record<string, string>>
  request: IncomingMessage
  response: ServerResponse
  /** A test asked for this request to be treated as if its credentials had expired. */
  credentialsExpired: boolean
}

export type FileAnswer = {
  path: string
  type: string
  etag?: string
  /** The address names the content, so a browser may keep it for good. */
  immutable?: boolean
}

export type Answer = {
  status?: number
  headers?: Record<string, string>
  json?: unknown
  text?: string
  /** Sent with byte ranges. */
  file?: FileAnswer
}

/** `'answered'`: the handler wrote the response itself. */
export type Handler = (call: Call) => Answer | 'answered' | Promise<Answer | 'answered'>

export const noContent: Answer = { status: 204 }

export function header(call: Call, name: string): string | undefined {
  const value = call.request.headers[name]
  return Array.isArray(value) ? value[0] : value
}

export async function readText(call: Call): Promise<string> {
  const chunks: Buffer[] = []
  let size = 0
  // Read to its end also when it is too large: a sender who is cut off hears no refusal.
  for await (const chunk of call.request as AsyncIterable<Buffer>) {
    size += chunk.length
    if (size <= LARGEST_BODY_BYTES) chunks.push(chunk)
  }
  if (size > LARGEST_BODY_BYTES) {
    throw problem(413, 'BODY_TOO_LARGE', 'The request body is too large.')
  }
  return Buffer.concat(chunks).toString('utf8')
}

export type JsonRecord = { [name: string]: unknown }

export const isRecord = (value: unknown): value is JsonRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** The body, which has to be a JSON object. An empty body reads as an empty object. */
export async function readRecord(call: Call): Promise<JsonRecord> {
  const text = await readText(call)
  if (text === '') return {}
  let body: unknown
  try {
    body = JSON.parse(text)
  } catch {
    throw problem(400, 'INVALID_JSON', 'The request body is not JSON.')
  }
  if (!isRecord(body)) throw problem(400, 'INVALID_JSON', 'The request body is not an object.')
  return body
}

/** The same text for equal values, whatever the order of their members. */
export function canonicalJson(value: unknown): string {
  return JSON.stringify(value, (_, member: unknown) =>
    isRecord(member)
      ? Object.fromEntries(Object.entries(member).sort(([a], [b]) => (a < b ? -1 : 1)))
      : member,
  )
}

export const sha256 = (text: string | Uint8Array) => createHash('sha256').update(text).digest('hex')

/** Answers 304 when the caller already has this body. `tagged` is what the tag speaks for. */
export function conditionalJson(call: Call, json: unknown, tagged = json): Answer {
  const etag = `"${sha256(JSON.stringify(tagged)).slice(0, 32)}"`
  const known = header(call, 'if-none-match')
    ?.split(',')
    .map((tag) => tag.trim().replace(/^W\//, ''))
  return known?.includes(etag) ? { status: 304, headers: { etag } } : { json, headers: { etag } }
}
