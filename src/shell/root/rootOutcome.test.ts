import { expect, it } from 'vitest'
import type { AccountLearning } from '@/learning/study/accountBootstrap'
import { rootOutcome, type RootSituation } from './rootOutcome'

const session = { id: 'sess_1', user: { id: 'user_1' } }
const failure = new Error('x')
const answered: RootSituation['onboarding'] = {
  loading: false,
  loadError: null,
  error: null,
  wantsAccount: false,
}
const guest: RootSituation = {
  asksForGuestApp: false,
  authLoading: false,
  requiresSignIn: false,
  session: null,
  onboarding: answered,
  onboardingPage: 'account',
  account: { status: 'signed_out' },
}
const learner = { session, account: { status: 'ready', learning: {} as AccountLearning } } as const

type Case = { given: Partial<RootSituation>; outcome: object; why: string }
const onboarding = (change: object) => ({ onboarding: { ...answered, ...change } })

it.each<Case>([
  {
    given: {},
    outcome: { screen: 'guest', initialAuthentication: false },
    why: 'nobody is signed in',
  },
  {
    given: { requiresSignIn: true },
    outcome: { screen: 'guest', initialAuthentication: true },
    why: 'the last session ended by itself',
  },
  {
    given: onboarding({ wantsAccount: true }),
    outcome: { screen: 'guest', initialAuthentication: true },
    why: 'the learner has asked for it',
  },
  {
    given: { asksForGuestApp: true, ...onboarding({ loading: true }) },
    outcome: { screen: 'browser-guest' },
    why: 'the address asks for it',
  },
  {
    given: { asksForGuestApp: true, authLoading: true },
    outcome: { screen: 'awaiting' },
    why: 'nobody knows yet whether it may',
  },
  {
    given: onboarding({ loading: true }),
    outcome: { screen: 'awaiting' },
    why: 'the answers are read',
  },
  {
    given: { authLoading: true, ...onboarding({ loadError: failure }) },
    outcome: { screen: 'onboarding-error', error: failure },
    why: 'a failure is told before the sign-in is known',
  },
  {
    given: onboarding({ error: failure }),
    outcome: { screen: 'onboarding-error', error: failure },
    why: 'an answer could not be saved',
  },
  {
    given: { onboardingPage: 'onboarding', ...onboarding({ error: failure }) },
    outcome: { screen: 'onboarding' },
    why: 'the questions show that by themselves',
  },
  {
    given: { onboardingPage: 'onboarding', ...learner },
    outcome: { screen: 'onboarding' },
    why: 'somebody signed in still has answers to give',
  },
  { given: { ...learner }, outcome: { screen: 'shell' }, why: 'there is a place to learn' },
  {
    given: { ...learner, ...onboarding({ loading: true }) },
    outcome: { screen: 'shell' },
    why: 'the last start knew that place',
  },
  {
    given: { session, account: { status: 'loading' } },
    outcome: { screen: 'awaiting' },
    why: 'the place to learn is looked up',
  },
  {
    given: { session, account: { status: 'error', error: failure } },
    outcome: { screen: 'account-error', error: failure },
    why: 'it could not be found',
  },
  { given: { session }, outcome: { screen: 'awaiting' }, why: 'the account has only just come' },
])('shows $outcome.screen when $why', ({ given, outcome }) => {
  expect(rootOutcome({ ...guest, ...given })).toEqual(outcome)
})
