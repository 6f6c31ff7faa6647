/*
 * Checks the conversions between prefixed public ids and hyphenated UUIDs, along with the small
 * readers for row values. Strict functions must throw, lenient ones answer null, and the debug log
 * tells whether a null came from a swallowed error. The log writer is shared, so it is set before
 * each test and removed afterwards.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setDebugLogWriter } from '@/lib/telemetry/debugLog'
import {
  asPublicId,
  asUuid,
  decodePublicUuid,
  hexDigest,
  offsetMs,
  parseJson,
  publicClip,
  rowUuid,
  tryReplica,
} from './publicIds'

const UUID = '0123abcd-0000-4000-8000-0123456789ab'
const DIGITS = UUID.replaceAll('-', '')
const events: string[] = []

beforeEach(() => {
  events.length = 0
  setDebugLogWriter(({ event }) => events.push(event))
})
afterEach(() => setDebugLogWriter(undefined))

it('refuses what is no id, and says why', () => {
  // Upper case misses the shortcut for canonical UUIDs and goes through the bytes, which brings
  // back lower case.
  expect(publicClip(UUID.toUpperCase())).toBe(`clp_${DIGITS}`)
  expect(() => publicClip('x')).toThrow('UUID payload is invalid')
  expect(() => decodePublicUuid('clp_', `spc_${DIGITS}`)).toThrow('public id missing clp_')
  // After a prefix only 32 bare digits are accepted, so a hyphenated UUID is refused there.
  expect(() => decodePublicUuid('clp_', `clp_${UUID}`)).toThrow('public id is not a UUID')
})

// These conversions run while the tests are being collected, so one that throws fails the whole
// file. The third row has 32 digits with a hyphen in the wrong place, which a bare UUID may have.
it.each([
  ['asUuid', asUuid('clp_', ` clp_${DIGITS.toUpperCase()} `), UUID],
  ['asUuid', asUuid('clp_', DIGITS), UUID],
  ['asUuid', asUuid('clp_', `0-${DIGITS.slice(1)}`), UUID],
  ['asPublicId', asPublicId('idn_', UUID), `idn_${DIGITS}`],
  ['asPublicId', asPublicId('idn_', `idn_${DIGITS.toUpperCase()}`), `idn_${DIGITS}`],
  ['rowUuid', rowUuid(`tgt_${DIGITS}`), UUID],
  ['rowUuid', rowUuid(UUID), UUID],
])('%s takes an id in any form', (_name, converted, expected) => {
  expect(converted).toBe(expected)
})

// Wrapped in functions so that they run after the log writer is set. An id of another type, an
// absent value and a JSON null are expected answers and leave no log entry; input that fails to
// parse does.
it.each([
  ['an id of another type', () => asUuid('clp_', `spc_${DIGITS}`), []],
  ['a short id', () => asUuid('clp_', `clp_${DIGITS.slice(1)}`), ['as_uuid_parse_failed']],
  ['a number', () => asPublicId('idn_', 7), ['as_public_id_parse_failed']],
  ['nothing', () => asPublicId('idn_', undefined), []],
  ['a row without an id', () => rowUuid('_x'), ['row_uuid_parse_failed']],
  ['broken JSON', () => parseJson('{'), ['parse_json_failed']],
  ['a JSON null', () => parseJson('null'), []],
])('answers null to %s', (_what, convert, logged) => {
  expect([convert(), events]).toEqual([null, logged])
})

it('reads plain values of a row', async () => {
  const record = { a: 1 }
  expect(parseJson(record)).toBe(record)
  expect(hexDigest(` ${'AB'.repeat(32)} `)).toBe('ab'.repeat(32))
  expect(hexDigest('ab')).toBeUndefined()
  // Fractions are cut off, not rounded: `12.9` gives 12. Zero is a valid offset, while the last
  // four values give undefined.
  expect(['12.9', 0, -1, '', null, 'x'].map(offsetMs)).toEqual([12, 0, ...Array(4).fill(undefined)])
  expect(await tryReplica(async () => 1)).toEqual({ ok: true, value: 1 })
  expect(await tryReplica(() => Promise.reject('closed'))).toMatchObject({
    ok: false,
    error: { message: 'closed' },
  })
})

// `String()` would throw on such a record. `hexDigest` and `offsetMs` catch nothing, and
// `asPublicId` reads the text before its try block, so an error would reach the caller.
it('reads nothing from a record that has fields named like conversions', () => {
  const hostile = JSON.parse('{"toString":1,"valueOf":1}') as unknown
  expect([asPublicId('clp_', hostile), hexDigest(hostile), offsetMs(hostile)]).toEqual([
    null,
    undefined,
    undefined,
  ])
})
