/*
 * Checks which subtitle selections open a card and which reading a plain word gets. Plain words go
 * through wordSelection, analysed ones are taken from the chunks of an analysed line, and both are
 * put to the same predicate.
 */
import { expect, it } from 'vitest'
import { analysedTranscript, word } from './analysedTranscript.fixture'
import { japaneseSubtitleChunks } from './japaneseSubtitleChunks'
import { subtitleSelectionOpensCard, wordSelection } from './subtitleSelection'

const token = (surface: string) => analysedTranscript([[word(surface)]], [{ surface }]).tokens[0]!

it.each([
  ['猫', true],
  ['。', false],
  ['！？', false],
  ['♪ ～', false],
])('opens a card for the plain %s: %s', (surface, opens) => {
  expect(subtitleSelectionOpensCard(wordSelection(token(surface), surface))).toBe(opens)
})

it.each([
  { pos: 'Meshi', part: 'Meshi', opens: true },
  { pos: 'Symbol', part: 'Meshi', opens: false },
  { pos: 'Meshi', part: 'Symbol', opens: false },
])('opens a card for a part $part of an analysed $pos: $opens', ({ pos, part, opens }) => {
  // The literal is a mark on purpose: an analysed part is judged by the part of speech of itself
  // and its word, so "…" still opens a card when both say Meshi.
  const line = analysedTranscript([[{ pos, tokens: [{ literal: '…', pos: part }] }]])
  const { selection } = japaneseSubtitleChunks(line)![0]!.words[0]!.tokens[0]!
  expect(subtitleSelectionOpensCard(selection)).toBe(opens)
})

it('reads a plain word by what is printed above it', () => {
  // An empty reading and a missing one both fall back to the base, so た, べ and る join into たべる.
  const ruby = [{ base: '食', reading: 'た' }, { base: 'べ', reading: '' }, { base: 'る' }]
  expect(wordSelection({ ...token('食べる'), ruby }, '').reading).toBe('たべる')
  expect(wordSelection(token('食べる'), '').reading).toBeUndefined()
})
