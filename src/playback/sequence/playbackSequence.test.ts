/*
 * Tests the order of the stages around a clip, the time after which silent speech is given up, and
 * the decoding of a stored sequence. The stage functions are pure, so each row gives a mode, its
 * circumstances and the one stage expected.
 */
import { expect, it } from 'vitest'
import {
  decodeSequencePreference,
  initialSequenceStage,
  nextStageAfterClipLoop,
  playbackWatchdogMs,
  type SequenceMode,
  type SequenceStage,
} from './playbackSequence'

const all = { canSpeakSentence: true, canSpeakWord: true }
const onlyWord = { canSpeakSentence: false, canSpeakWord: true }
/**
 * Leaves out canSpeakWord, so that its default of false is tested as well.
 */
const onlySentence = { canSpeakSentence: true }

// A row holds the mode, repeatLoop, the stage that has just ended, the speech at hand and the
// stage expected next. With only a word to speak, word_first goes from clip_first back to the word
// when it repeats, and to clip_loop when it doesn't.
it.each<
  [
    SequenceMode,
    boolean,
    SequenceStage,
    Parameters<typeof nextStageAfterClipLoop>[2],
    SequenceStage,
  ]
>([
  ['clip', true, 'clip_verify', all, 'clip_loop'],
  ['contrast', false, 'clip_first', all, 'sentence_tts'],
  ['contrast', true, 'clip_first', onlyWord, 'clip_loop'],
  ['contrast', true, 'clip_verify', all, 'sentence_tts'],
  ['contrast', true, 'clip_loop', all, 'sentence_tts'],
  ['contrast', true, 'clip_verify', onlyWord, 'clip_loop'],
  ['contrast', false, 'clip_verify', all, 'clip_loop'],
  ['contrast', true, 'sentence_tts', all, 'clip_loop'],
  ['word_first', true, 'clip_first', all, 'sentence_tts'],
  ['word_first', true, 'clip_first', onlyWord, 'word_tts'],
  ['word_first', false, 'clip_first', onlyWord, 'clip_loop'],
  ['word_first', true, 'clip_verify', all, 'word_tts'],
  ['word_first', true, 'clip_verify', onlySentence, 'sentence_tts'],
  ['word_first', false, 'clip_verify', all, 'clip_loop'],
])('%s (repeating: %s) after %s with %o: %s', (mode, repeatLoop, stage, speech, next) => {
  expect(nextStageAfterClipLoop({ mode, repeatLoop }, stage, speech)).toBe(next)
})

it.each<[SequenceMode, boolean, SequenceStage]>([
  ['clip', true, 'clip_loop'],
  ['contrast', true, 'clip_first'],
  ['word_first', true, 'word_tts'],
  ['word_first', false, 'clip_first'],
])('%s (word: %s) begins with %s', (mode, canSpeakWord, stage) => {
  expect(initialSequenceStage(mode, { canSpeakWord })).toBe(stage)
})

// 1100 ms gives 4000 + 2750 = 6750, which is raised to the minimum of 8000; 3300 ms gives 4000 +
// 8250 = 12250.
it.each([
  [1100, 8000],
  [3300, 12_250],
])('waits for speech of %s ms no longer than %s ms', (estimated, watchdog) => {
  expect(playbackWatchdogMs(estimated)).toBe(watchdog)
})

it('reads a stored preference, and refuses any other value', () => {
  const preference = { mode: 'contrast', repeatLoop: false }
  // The decoder builds a new object from the two known fields, so the extra one is dropped.
  expect(decodeSequencePreference({ ...preference, old: 1 })).toEqual(preference)
  for (const value of [undefined, { mode: 'loop', repeatLoop: true }, { mode: 'clip' }]) {
    expect(() => decodeSequencePreference(value)).toThrow('Invalid playback sequence preference.')
  }
})
