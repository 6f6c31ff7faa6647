/*
 * Checks the limits of what counts as a pronunciation recording, changing one field of a valid one
 * at a time.
 */
import { expect, it } from 'vitest'
import { isPronunciationRecording } from './speechRecording'

/**
 * The path among the digests also has 64 characters, 3 and 61, so its length alone doesn't give it
 * away.
 */
const recording = { digest: 'ab'.repeat(32), bytes: 1, voice: 'v', approved: false }

it.each([
  ['a recording', {}, true],
  ['the largest recording', { bytes: 10_485_760 }, true],
  ['more than the largest', { bytes: 10_485_761 }, false],
  ['an empty file', { bytes: 0 }, false],
  ['a digest in capitals', { digest: 'AB'.repeat(32) }, false],
  ['a digest that is a path', { digest: `../${'a'.repeat(61)}` }, false],
  ['a nameless voice', { voice: '' }, false],
  ['approval in words', { approved: 'true' }, false],
])('%s: %o', (_what, change, accepted) => {
  expect(isPronunciationRecording({ ...recording, ...change })).toBe(accepted)
})
