/*
 * Pins the exact spelling of the keys and the shard numbers, because a key that differs in one
 * character finds nothing in an index. It also checks that the packaged table gives a recording
 * only when profile, key and asset all fit together.
 */
import { describe, expect, it } from 'vitest'
import { packagedRecording, type PackagedSpeechTable } from './packagedSpeech'
import { clipPronunciationKey, pronunciationKey, pronunciationShard, speechKey } from './speechKeys'

/**
 * The kana and its voicing mark are two UTF-16 units here. NFC joins them into one, which tells
 * the keys that compose from speechKey, which doesn't.
 */
const decomposed = 'か\u3099'

it.each([
  { request: { text: 'これ' }, key: '["aoede-ja-normal-v1","ja-JP","これ","これ"]' },
  {
    request: { text: 'これ', reading: '', language: '' },
    key: '["aoede-ja-normal-v1","ja-JP","これ","これ"]',
  },
  {
    request: { text: 'お茶', reading: 'おちゃ' },
    key: '["aoede-ja-normal-v1","ja-JP","お茶","おちゃ"]',
  },
  {
    request: { text: decomposed },
    key: `["aoede-ja-normal-v1","ja-JP","${decomposed}","${decomposed}"]`,
  },
])('names a word as the packaged table does: $key', ({ request, key }) => {
  expect(speechKey(request)).toBe(key)
})

it('names a pronunciation by composed characters', () => {
  expect(pronunciationKey({ text: 'これ' })).toBe('["ja-JP","これ","これ"]')
  expect(pronunciationKey({ text: decomposed, language: 'en-US' })).toBe('["en-US","が","が"]')
})

it('names a line of a clip by the version of its subtitles', () => {
  const clip = {
    clipId: 'clp_0A1B',
    mediaDigest: 'AB',
    subtitleId: 's-1',
    resourceVersion: 3,
  }
  const key = '["clip-line","0a1b","AB","s-1",3,"が"]'
  expect(clipPronunciationKey(clip, decomposed)).toBe(key)
  // Prefix, hyphens and capitals of the clip id disappear, so both spellings become "0a1b". The
  // media digest keeps its capitals.
  expect(clipPronunciationKey({ ...clip, clipId: '0a-1b' }, decomposed)).toBe(key)
})

it.each([
  ['["ja-JP","これ","これ"]', '79'],
  ['', '81'],
  ['["ja-JP","雪","雪"]', '06'],
])('finds the index of %s', (key, shard) => {
  // The last row has a hash whose first byte is below 16, so it needs the leading zero to make two
  // digits.
  expect(pronunciationShard(key)).toBe(shard)
})

describe('the packaged table', () => {
  const recording = { digest: 'd1', bytes: 9 }
  // The second binding points to d2, which has no asset: a key that is bound but leads to no
  // recording.
  const table: PackagedSpeechTable = {
    profile: 'aoede-ja-normal-v1',
    bindings: {
      [speechKey({ text: 'お茶', reading: 'おちゃ' })]: 'd1',
      [speechKey({ text: 'これ' })]: 'd2',
    },
    assets: { d1: recording },
  }

  it('has the recording of a word in its reading', () => {
    expect(packagedRecording(table, { text: 'お茶', reading: 'おちゃ' })).toBe(recording)
  })

  it.each([
    ['the reading is missing', table, { text: 'お茶' }],
    ['the recording is missing', table, { text: 'これ' }],
    ['another voice speaks', { ...table, profile: 'other' }, { text: 'お茶', reading: 'おちゃ' }],
  ])('has none when %s', (_why, someTable, request) => {
    expect(packagedRecording(someTable, request)).toBeUndefined()
  })
})
