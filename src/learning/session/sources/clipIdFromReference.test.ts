/*
 * Checks that ids, paths and app links all reduce to one lower-case public id, and that other
 * references throw.
 */
import { expect, it } from 'vitest'
import { clipIdFromReference } from './clipIdFromReference'

const ID = `clp_${'ab'.repeat(16)}`

it.each([
  ` ${ID} `,
  `/clips/${ID}`,
  `pelto-mvp://clips/clp_${'AB'.repeat(16)}/`,
  `pelto-mvp-dev:/clips/${ID}?from=share`,
  `/clips/${ID.replace('_', '%5F')}`,
])('reads %s', (reference) => expect(clipIdFromReference(reference)).toBe(ID))

// The scheme is refused first, then the shape of the path. A text starting with clp_ skips both
// and fails in decoding.
it.each([
  [`https://example.com/clips/${ID}`, 'Unsupported Clip link.'],
  [`pelto-mvp://clip/${ID}`, 'Invalid Clip link.'],
  [`/clips/${ID}/more`, 'Invalid Clip link.'],
  ['/clips/%E0%A4%A', 'Invalid Clip link.'],
  ['clp_123', 'public id is not a UUID'],
])('refuses %s', (reference, message) =>
  expect(() => clipIdFromReference(reference)).toThrow(message),
)
