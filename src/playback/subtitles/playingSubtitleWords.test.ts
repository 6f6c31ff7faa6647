/*
 * Checks which ids play at a position. Both ends of a span count, so at 100 ms the token (0–100)
 * and the learning word (50–200) play together, each under its own id.
 */
import { expect, it } from 'vitest'
import { analysedTranscript, word } from './analysedTranscript.fixture'
import { playingSubtitleWords } from './playingSubtitleWords'

const line = analysedTranscript(
  [[word('猫', { timing: { startMs: 0, endMs: 100 } }), word('が')]],
  [
    { surface: '猫', timing: { startMs: 50, endMs: 200 } },
    { surface: 'が', timing: { startMs: 300, endMs: 200 } },
  ],
)

it.each([
  [0, ['7:8:0:0:0']],
  [100, ['7:8:0:0:0', '猫']],
  [200, ['猫']],
  [250, []],
  [-1, []],
  [NaN, []],
])('plays at %s ms: %o', (position, playing) => {
  expect(playingSubtitleWords(line, position)).toEqual(playing)
})
