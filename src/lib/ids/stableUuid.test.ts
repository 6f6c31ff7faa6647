/*
 * Checks the name-based ids against one fixed result and against node's own SHA-1, since the
 * module under test brings its own hash.
 */
import { createHash } from 'node:crypto'
import { expect, it } from 'vitest'
import { stableUuid, uuidV5 } from './stableUuid'

const NAMESPACE = '6F0E5D4C3B2A41908E7D6C5B4A392817'

it('gives the id that every writer of the row computes', () => {
  expect(stableUuid('abc')).toBe('6f91bdde-97cd-5212-89f5-f7532c9b724e')
})

// The hash input is 16 namespace bytes, the name and at least 9 bytes of padding: 16 + 39 + 9 = 64
// just fills a block.
it.each([
  { name: '', why: 'empty' },
  { name: 'a'.repeat(39), why: 'the longest that fits one block' },
  { name: 'a'.repeat(40), why: 'the first that needs a second one' },
  { name: 'a'.repeat(500), why: 'several blocks' },
  { name: 'account-setting\0学习\0👋', why: 'more than one byte a character' },
])('hashes a name of any length: $why', ({ name }) => {
  const digest = createHash('sha1').update(Buffer.from(NAMESPACE, 'hex')).update(name).digest()
  const id = uuidV5(NAMESPACE, name).replaceAll('-', '')
  expect(id.slice(0, 12)).toBe(digest.toString('hex', 0, 6))
  // Digit 16 mixes the variant bits with digest bits, so the comparison goes on at digit 17.
  expect(id.slice(17)).toBe(digest.toString('hex', 8, 16).slice(1))
  expect(id[12]).toBe('5')
  expect('89ab').toContain(id[16])
})

it('refuses a namespace that is no UUID', () => {
  expect(() => uuidV5('6f0e5d4c', 'abc')).toThrow('Invalid UUID namespace.')
})
