import { describe, expect, it } from 'vitest'
import { accentedMorae, splitMorae } from './pitchAccent'

it.each([
  ['きょう', 'きょ う'],
  ['がっこう', 'が っ こ う'],
  ['コーヒー', 'コ ー ヒ ー'],
  ['ファッション', 'ファ ッ ショ ン'],
  ['ょう', 'ょ う'],
  ['𛀆ゃ', '𛀆ゃ'],
  ['', ''],
])('splits %j into the morae %j', (text, morae) => {
  expect(splitMorae(text).join(' ')).toBe(morae)
})

/** The pitch as text: "˥" before each high mora, "↓" after the fall. */
const drawn = (reading: string, accent?: string) =>
  accentedMorae(reading, accent)
    ?.map(({ text, high, drop }) => `${high ? '˥' : ''}${text}${drop ? '↓' : ''}`)
    .join(' ') ?? 'plain'

describe('marks the pitch', () => {
  it.each([
    ['さくら', '0', 'さ ˥く ˥ら'],
    ['さくら', '⓪', 'さ ˥く ˥ら'],
    ['テレビ', '1', '˥テ↓ レ ビ'],
    ['テレビ', ' ① ', '˥テ↓ レ ビ'],
    ['あなた', '[2]', 'あ ˥な↓ た'],
    ['あなた', '02', 'あ ˥な↓ た'],
    ['おとうと', '4', 'お ˥と ˥う ˥と↓'],
    ['きょねん', '1', '˥きょ↓ ね ん'],
    ['あ'.repeat(20), '⑳', `あ${' ˥あ'.repeat(19)}↓`],
    ['き', '0', 'き'],
  ])('of %s with the accent "%s"', (reading, accent, marks) => {
    expect(drawn(reading, accent)).toBe(marks)
  })
})

it.each(['', '  ', '0,2', '0、2', '1・3', '1/3', '0 2', '５', '㉑', '[]', '-1', '5'])(
  'leaves a reading plain when its accent is "%s"',
  (accent) => {
    expect(drawn('おとうと', accent)).toBe('plain')
  },
)

it('leaves a word without accent or reading plain', () => {
  expect([drawn('おとうと'), drawn('', '0')]).toEqual(['plain', 'plain'])
})
