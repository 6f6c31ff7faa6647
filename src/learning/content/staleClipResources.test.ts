/*
 * Checks which resources count as stale when held versions are compared with known ones, and what
 * then remains of a transcript. The second table passes one stale name at a time to both
 * readableTranscript and lookupResourcesStale, since the two can disagree.
 */
import { expect, it } from 'vitest'
import { lookupResourcesStale, readableTranscript, staleClipResources } from './staleClipResources'

/**
 * Holds all three basic versions, so the comparison goes on to the single names.
 */
const held = { media: 1, clip: 2, poster: 1, 'tokens:a': 3 }

// In the third case clip 2 is behind 3, the tokens are level at 3, and "gloss:b" is ignored
// because the material doesn't hold it.
it.each([
  {
    why: 'a basic version is missing',
    held: { media: 1, clip: 2 },
    known: {},
    stale: ['media', 'clip', 'poster'],
  },
  { why: 'nothing is known', held, known: 'no JSON', stale: [] },
  {
    why: 'it holds what is newer',
    held,
    known: { clip: 3, 'tokens:a': 3, 'gloss:b': 9 },
    stale: ['clip'],
  },
  { why: 'a part is outdated', held, known: '{"tokens:a":4}', stale: ['tokens:a'] },
])('names $stale when $why', ({ held, known, stale }) => {
  expect(staleClipResources(held, known)).toEqual(stale)
})

const token = { tokenId: 't', surface: '猫', startUtf16: 0, endUtf16: 1, isTarget: false }
const transcript = {
  targetText: '猫',
  supportTranslation: 'Cat',
  transliteration: 'neko',
  tokens: [token],
}

// A stale gloss leaves the transcript whole and still spoils the lookup; a stale translation does
// the reverse.
it.each([
  { stale: 'subtitle-selection:target:a', left: undefined, lookup: true },
  { stale: 'tokens:a', left: { ...transcript, tokens: [] }, lookup: true },
  { stale: 'gloss:a', left: transcript, lookup: true },
  {
    stale: 'subtitle:support:a',
    left: { ...transcript, supportTranslation: undefined },
    lookup: false,
  },
  {
    stale: 'subtitle-selection:transliteration',
    left: { ...transcript, transliteration: undefined },
    lookup: false,
  },
])('takes no more from a transcript than $stale spoils', ({ stale, left, lookup }) => {
  // toEqual treats an undefined field like an absent one, so the cleared japaneseAnalysis needs no
  // mention in the table.
  expect(readableTranscript(transcript, [stale])).toEqual(left)
  expect(lookupResourcesStale([stale])).toBe(lookup)
})
