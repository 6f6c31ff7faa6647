import { expect, it } from 'vitest'
import { sentenceAt } from './sentenceAt'

const token = (startUtf16: number, startMs: number) => ({
  tokenId: String(startUtf16),
  surface: '',
  isTarget: false,
  startUtf16,
  endUtf16: startUtf16 + 1,
  timing: { startMs, endMs: startMs + 300 },
})
const transcript = {
  targetText: '「雨だ！」傘はある？ないよ',
  tokens: [token(1, 200), token(5, 1000), token(10, 2000)],
}

it.each([
  { positionMs: null, sentence: '「雨だ！」', why: 'nothing has played' },
  { positionMs: 900, sentence: '「雨だ！」', why: 'the speaker pauses after it' },
  { positionMs: 1000, sentence: '傘はある？', previousSentence: '「雨だ！」', why: 'it begins' },
  { positionMs: 9000, sentence: 'ないよ', previousSentence: '傘はある？', why: 'the clip is over' },
])('is $sentence when $why', ({ positionMs, sentence, previousSentence }) => {
  expect(sentenceAt(transcript, positionMs)).toEqual({ sentence, previousSentence })
})
