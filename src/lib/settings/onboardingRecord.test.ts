/*
 * Checks how stored onboarding records are read, refused, uploaded and saved. The cases change one
 * base record, turn it into JSON and pass it to readOnboarding, so they cover the same path as
 * stored text.
 */
import { expect, it } from 'vitest'
import {
  hasOnboardingAnswers,
  initialAnswers,
  onboardingRecord,
  onboardingUploadPayload,
  readOnboarding,
  type OnboardingRecord,
} from './onboardingRecord'

const record = { version: 1, completed: false, supportLanguage: 'en', step: 'motivation' }
const answers = { ...initialAnswers, course: 'ja' }
/**
 * Properties set to undefined vanish in JSON.stringify, so a case with "step: undefined" tests a
 * record without a step. The change comes last and can replace the empty answers.
 */
const read = (change: object): OnboardingRecord =>
  readOnboarding(JSON.stringify({ ...record, answers: {}, ...change }))

it.each([
  { given: {}, expected: { step: 'motivation', answers } },
  { given: { step: 'launch' }, expected: { answers: initialAnswers } },
  { given: { step: 'plan-loading' }, expected: { step: 'plan-loaded' } },
  { given: { step: 'generate-plan' }, expected: { step: 'signup-wall' } },
  {
    given: { completed: true, answers: undefined, step: 'gone', replayRequested: true },
    expected: { step: 'lesson-splash', answers: initialAnswers, replayRequested: true },
  },
  {
    given: { answers: { motivation: 'travel', dailyMinutes: 25 } },
    expected: { answers: { ...answers, motivations: ['travel'], dailyMinutes: 25 } },
  },
  { given: { answers: { motivation: '', dailyMinutes: null } }, expected: { answers } },
])('reads what an earlier version stored: $given', ({ given, expected }) => {
  // Matches only the properties named in the case, so a case can leave out those it isn't about.
  expect(read(given)).toMatchObject(expected)
})

// The second entry names the check that must fail. The record's own properties are checked before
// its step and answers, and a bad step is reported as bad answers. The value 26 lies just above
// the limit of 25 minutes, and 2.5 isn't whole.
it.each([
  [{ version: 2 }, 'record'],
  [{ supportLanguage: '' }, 'record'],
  [{ completed: 'yes' }, 'record'],
  [{ replayRequested: 1 }, 'record'],
  [{ step: 'unknown' }, 'answers'],
  [{ step: undefined }, 'answers'],
  [{ answers: undefined }, 'answers'],
  [{ answers: { dailyMinutes: 26 } }, 'answers'],
  [{ answers: { dailyMinutes: 2.5 } }, 'answers'],
  [{ answers: { level: 3 } }, 'answers'],
  [{ answers: { motivations: ['travel', 1] } }, 'answers'],
])('refuses %o for its %s', (given, part) => {
  expect(() => read(given)).toThrow(`Invalid onboarding ${part}`)
})

it('uploads only what can be read again, without what concerns this device', () => {
  const payload = onboardingUploadPayload(read({ replayRequested: true }))
  // The base record has no course, so reading it fills in "ja", and the upload carries that filled
  // form without replayRequested.
  expect(payload).toEqual({ ...record, answers })
  expect(readOnboarding(JSON.stringify(payload))).toEqual(payload)
  expect(() => readOnboarding('{')).toThrow('Invalid onboarding record')
})

it('knows whether anything was answered', () => {
  expect(hasOnboardingAnswers(initialAnswers)).toBe(false)
  for (const answer of [{ level: 'n5' }, { motivations: ['anime'] }, { dailyMinutes: 5 }]) {
    expect(hasOnboardingAnswers({ ...initialAnswers, ...answer })).toBe(true)
  }
})

it('stores no record that it could not read again', async () => {
  const broken = read({ answers: { dailyMinutes: 5 } })
  // Thirty minutes is over the limit. The function is passed uncalled and not awaited, so set has
  // to throw at once rather than return a rejected promise.
  const write = () =>
    onboardingRecord.set({ ...broken, answers: { ...broken.answers, dailyMinutes: 30 } })
  expect(write).toThrow('本机选择记录无法读取，请重试。')
  expect(await onboardingRecord.get()).toBeNull()
})
