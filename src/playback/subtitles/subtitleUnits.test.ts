/*
 * Checks how a line is cut into learnable words and the text between them, and how those pieces
 * are grouped for line breaks. The cuts are compared by their keys, which also tell a bound line
 * from one left whole.
 */
import { expect, it } from 'vitest'
import type { TranscriptToken } from '@/learning/content/ClipTranscript'
import { subtitleUnitGroups, subtitleUnits } from './subtitleUnits'
import { unanalysedTranscript } from './sampleTranscripts.fixture'

const TEXT = '猫が魚を食べた'
const bound = (surface: string, startUtf16: number, more = {}): TranscriptToken => ({
  tokenId: surface,
  surface,
  startUtf16,
  endUtf16: startUtf16 + surface.length,
  isTarget: false,
  ...more,
})
const keysOf = (tokens: TranscriptToken[]) =>
  subtitleUnits({ targetText: TEXT, tokens }).map(({ key }) => key)

it('cuts a line at the words that can be learned', () => {
  // A piece of text is named by the offset at which it starts: が stands at 1, and を食べた begins at
  // 3.
  expect(keysOf([bound('猫', 0), bound('魚', 2)])).toEqual(['猫', 'text:1', '魚', 'text:3'])
  expect(keysOf([])).toEqual(['text:0'])
})

it.each([
  ['overlap', [bound('猫が', 0), bound('が', 1)]],
  ['are out of order', [bound('魚', 2), bound('猫', 0)]],
  ['end beyond the text', [bound('た', 6, { endUtf16: 8 })]],
  ['are written otherwise', [bound('犬', 0)]],
  ['come twice', [bound('猫', 0), bound('魚', 2, { tokenId: '猫' })]],
  ['lie between characters', [bound('猫', 0.5)]],
])('leaves a line whole when its words %s', (_what, tokens) => {
  // One word that doesn't fit is enough to give up the cuts already made. In "come twice" 猫 was
  // placed before 魚 failed, and still a single piece is left.
  expect(keysOf(tokens)).toEqual(['unbound'])
})

it('keeps marks with their word, also when more text comes with them', () => {
  const groups = subtitleUnitGroups(unanalysedTranscript).map((group) =>
    group.map((unit) => (unit.kind === 'text' ? unit.text : unit.word.surface)).join(''),
  )
  expect(groups).toEqual(['今日は', '「寿司」', 'を', '食べた。'])
})
