import { toError } from '@/lib/errors/toError'
import { debugFail, debugLog } from '@/lib/telemetry/debugLog'
import { asNumber, asText } from '@/lib/valueChecks'
import { bytesToHex, uuidBytesToHyphenated, uuidStringToBytes } from './uuidBytes'

// The server names an entity by a type prefix and 32 digits ("clp_…"), the replica by a hyphenated
// UUID. The strict functions throw; `asUuid`, `asPublicId` and `rowUuid` take either form of a value
// that may be broken, and answer null.

const CANONICAL_UUID = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/

export function encodePublicId(prefix: string, bytes: Uint8Array): string {
  return prefix + bytesToHex(bytes)
}

export function encodePublicUuid(prefix: string, uuid: string): string {
  // The server's own spelling needs no decoding, and a vocabulary brings it by the ten thousand.
  if (CANONICAL_UUID.test(uuid)) return prefix + uuid.replaceAll('-', '')
  return encodePublicId(prefix, uuidStringToBytes(uuid))
}

export function publicIdBytes(prefix: string, id: string): Uint8Array {
  if (!id.startsWith(prefix)) throw new Error(`public id missing ${prefix}`)
  const digits = id.slice(prefix.length)
  if (!/^[0-9a-f]{32}$/i.test(digits)) throw new Error('public id is not a UUID')
  return uuidStringToBytes(digits)
}

export function decodePublicUuid(prefix: string, id: string): string {
  return uuidBytesToHyphenated(publicIdBytes(prefix, id))
}

export const publicSpace = (uuid: string): string => encodePublicUuid('spc_', uuid)
export const publicWordbook = (uuid: string): string => encodePublicUuid('wbk_', uuid)
export const publicClip = (uuid: string): string => encodePublicUuid('clp_', uuid)
export const publicIdentity = (uuid: string): string => encodePublicUuid('idn_', uuid)

/** The UUID of a public id with this prefix, or of a bare UUID. */
export function asUuid(prefix: string, text: string): string | null {
  return lenient('as_uuid_parse_failed', text, (id) => {
    if (id.startsWith(prefix)) return decodePublicUuid(prefix, id)
    return id.includes('_') ? null : uuidBytesToHyphenated(uuidStringToBytes(id))
  })
}

export function asPublicId(prefix: string, value: unknown): string | null {
  return lenient('as_public_id_parse_failed', value, (id) => {
    if (id.startsWith(prefix)) return encodePublicId(prefix, publicIdBytes(prefix, id))
    return id.includes('_') ? null : encodePublicUuid(prefix, id)
  })
}

/** The public id of the word that a target stands for: the two share their UUID. */
export const identityOfTarget = (targetId: string): string | null =>
  asPublicId('idn_', asUuid('tgt_', targetId))

/** The UUID behind a public id of any type, or of a bare UUID. */
export function rowUuid(text: string): string | null {
  return lenient('row_uuid_parse_failed', text, (id) => {
    const prefix = id.slice(0, id.indexOf('_') + 1)
    return prefix ? decodePublicUuid(prefix, id) : uuidBytesToHyphenated(uuidStringToBytes(id))
  })
}

export function normalizeUuid(value: unknown): string | null {
  return rowUuid(asText(value))
}

function lenient(
  event: string,
  value: unknown,
  convert: (id: string) => string | null,
): string | null {
  const id = asText(value).trim()
  if (!id) return null
  try {
    return convert(id)
  } catch (error) {
    debugLog('sync', event, { outcome: 'swallowed', reason: errorName(error, 'invalid-id') })
    return null
  }
}

/** A record as it is, the value of a JSON text, or null. */
export function parseJson(value: unknown): unknown {
  if (typeof value === 'object') return value
  if (typeof value !== 'string' || value === '') return null
  try {
    return JSON.parse(value)
  } catch (error) {
    const reason = errorName(error, 'invalid-json')
    debugLog('sync', 'parse_json_failed', { outcome: 'swallowed', reason })
    return null
  }
}

export function hexDigest(value: unknown): string | undefined {
  const digest = asText(value).trim().toLowerCase()
  return /^[0-9a-f]{64}$/.test(digest) ? digest : undefined
}

/** Whole milliseconds, not below 0. */
export function offsetMs(value: unknown): number | undefined {
  if (value === undefined || value === null || value === '') return undefined
  const offset = asNumber(value)
  return Number.isFinite(offset) && offset >= 0 ? Math.trunc(offset) : undefined
}

export type Result<T> = { ok: true; value: T } | { ok: false; error: Error }

export const ok = <T>(value: T): Result<T> => ({ ok: true, value })
export const err = (error: Error): Result<never> => ({ ok: false, error })

export async function tryReplica<T>(read: () => Promise<T>): Promise<Result<T>> {
  try {
    return ok(await read())
  } catch (error) {
    debugFail('sync', 'try_replica_failed', { reason: errorName(error, 'unknown') })
    return err(toError(error))
  }
}

function errorName(error: unknown, otherwise: string): string {
  return error instanceof Error ? error.name : otherwise
}
