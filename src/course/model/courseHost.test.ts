/*
 * Pins down which messages parseHostRequest takes and which it refuses, and which cues
 * isCourseFeedbackCue lets through. Every changed request starts from one valid request, so a
 * refusal can only come from the change.
 */
import { expect, it } from 'vitest'
import { isCourseFeedbackCue, parseHostRequest } from './courseHost'

const request = { version: 1, session: 's1', id: '', method: 'exit' }
const parse = (change: object) => parseHostRequest(JSON.stringify({ ...request, ...change }), 's1')

it.each([{}, { id: 'i'.repeat(100) }, { params: { to: 'path' }, more: 1 }])(
  'takes a request with %o as it is',
  (change) => {
    expect(parse(change)).toEqual({ ...request, ...change })
  },
)

// JSON.stringify drops a key whose value is undefined, so the last case is a request without a
// method.
it.each([
  { version: '1' },
  { session: 's0' },
  { id: 'i'.repeat(101) },
  { id: 5 },
  { method: 'open-url' },
  { method: undefined },
])('refuses a request with %o', (change) => {
  expect(() => parse(change)).toThrow('Invalid course message')
})

it.each(['null', '[]', '1'])('refuses %s', (text) => {
  expect(() => parseHostRequest(text, 's1')).toThrow('Invalid course message')
})

// Trailing spaces are valid JSON: exactly 1,000,000 characters still parse, and one more is too
// many. Malformed text keeps the SyntaxError of JSON.parse.
it('looks at the size of a message before it reads it', () => {
  const text = JSON.stringify(request).padEnd(1_000_000)
  expect(parseHostRequest(text, 's1')).toEqual(request)
  expect(() => parseHostRequest(`${text} `, 's1')).toThrow('Course message exceeds size limit')
  expect(() => parseHostRequest('{', 's1')).toThrow(SyntaxError)
})

it.each([
  ['stats_pair', true],
  ['fifth', true],
  ['stop', false],
  ['opening', false],
  [undefined, false],
])('plays %s for the page: %s', (cue, plays) => {
  expect(isCourseFeedbackCue(cue)).toBe(plays)
})
