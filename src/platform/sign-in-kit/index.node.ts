import { useMemo, useSyncExternalStore } from 'react'
import type {
  KitSession,
  KitUser,
  SignInKit,
  SignInKitState,
  SignInProgress,
  SignUpProgress,
} from './contract'
import { useReverifiedCall } from './reverification'

type KitState = Pick<SignInKitState, 'sessionLoaded' | 'session' | 'userLoaded' | 'user'>
type Step = keyof typeof DEFAULT_ANSWERS

const SIGNED_OUT: KitState = { sessionLoaded: true, session: null, userLoaded: true, user: null }
const COMPLETE: SignInProgress = {
  status: 'complete',
  firstFactors: ['email_code'],
  secondFactors: [],
}
const SIGN_UP: SignUpProgress = { status: 'missing_requirements', unverifiedFields: [] }

/** What each step resolves to when a test says nothing else. */
const DEFAULT_ANSWERS = {
  'signIn.reset': undefined,
  'signIn.create': COMPLETE,
  'signIn.password': COMPLETE,
  'signIn.sendEmailCode': COMPLETE,
  'signIn.verifyEmailCode': COMPLETE,
  'signIn.sendSecondFactorCode': COMPLETE,
  'signIn.verifySecondFactorCode': COMPLETE,
  'signIn.sendResetCode': COMPLETE,
  'signIn.verifyResetCode': { ...COMPLETE, status: 'needs_new_password' },
  'signIn.submitNewPassword': COMPLETE,
  'signIn.finalize': undefined,
  'signUp.reset': undefined,
  'signUp.create': { ...SIGN_UP, unverifiedFields: ['email_address'] },
  'signUp.sendEmailCode': { ...SIGN_UP, unverifiedFields: ['email_address'] },
  'signUp.verifyEmailCode': SIGN_UP,
  'signUp.password': { ...SIGN_UP, status: 'complete' },
  'signUp.finalize': undefined,
  signInOnPage: { cancelled: false, activate: async () => {} },
  signOut: undefined,
  leaveSession: undefined,
}

let state = SIGNED_OUT
let failedToStart = false
const listeners = new Set<() => void>()
const answers = new Map<Step, unknown[]>()

/** The sign-in service as a test wants it: it notes what it was asked, and answers as told. */
export const signInScript = {
  /** Every step that was taken: its name, then its arguments. */
  steps: [] as unknown[][],

  /** The next answer of a step: a value, a promise, or an error to fail with. */
  answer(step: Step, answer: unknown): void {
    answers.set(step, [...(answers.get(step) ?? []), answer])
  },

  /** What the kit reports from now on. */
  report(next: Partial<KitState>): void {
    state = { ...state, ...next }
    for (const listener of [...listeners]) listener()
  },

  /** Whether the kit could start at all. */
  reportStart(succeeded: boolean): void {
    failedToStart = !succeeded
    signInScript.report({})
  },

  reset(): void {
    signInScript.steps.length = 0
    failedToStart = false
    answers.clear()
    signInScript.report(SIGNED_OUT)
  },
}

export function scriptedSession(session: Partial<KitSession> = {}): KitSession {
  return {
    id: 'sess_1',
    userId: 'user_1',
    externalUserId: null,
    getToken: async () => 'token',
    startVerification: async () => [],
    sendVerificationCode: async () => {},
    verifyCode: async () => 'complete',
    ...session,
  }
}

export function scriptedUser(user: Partial<KitUser> = {}): KitUser {
  return {
    id: 'user_1',
    primaryEmailAddress: 'learner@example.com',
    updatedAt: 1,
    firstName: null,
    imageUrl: null,
    emailAddresses: [],
    externalAccounts: [],
    reload: async () => 'user_1',
    addEmailAddress: async () => null,
    setPrimaryEmailAddress: async () => {},
    linkAccount: async () => null,
    ...user,
  }
}

/** Tells a call that the service wants the learner verified first. */
export class ReverificationRequiredError extends Error {}

async function take<Result>(step: Step, ...args: unknown[]): Promise<Result> {
  signInScript.steps.push([step, ...args])
  const told = answers.get(step)
  const answer = await (told?.length ? told.shift() : DEFAULT_ANSWERS[step])
  if (answer instanceof Error || (answer as { errors?: unknown } | undefined)?.errors) throw answer
  return answer as Result
}

const operations: Omit<SignInKitState, keyof KitState> = {
  signIn: {
    reset: () => take('signIn.reset'),
    create: (identifier) => take('signIn.create', identifier),
    password: (identifier, password) => take('signIn.password', identifier, password),
    sendEmailCode: (address) => take('signIn.sendEmailCode', address),
    verifyEmailCode: (code) => take('signIn.verifyEmailCode', code),
    sendSecondFactorCode: () => take('signIn.sendSecondFactorCode'),
    verifySecondFactorCode: (code) => take('signIn.verifySecondFactorCode', code),
    sendResetCode: () => take('signIn.sendResetCode'),
    verifyResetCode: (code) => take('signIn.verifyResetCode', code),
    submitNewPassword: (password) => take('signIn.submitNewPassword', password),
    finalize: () => take('signIn.finalize'),
  },
  signUp: {
    reset: () => take('signUp.reset'),
    create: (address) => take('signUp.create', address),
    sendEmailCode: () => take('signUp.sendEmailCode'),
    verifyEmailCode: (code) => take('signUp.verifyEmailCode', code),
    password: (password, username) => take('signUp.password', password, username),
    finalize: () => take('signUp.finalize'),
  },
  signInOnPage: (strategy, redirectUrl) => take('signInOnPage', strategy, redirectUrl),
  signOut: (sessionId) => take('signOut', sessionId),
  leaveSession: () => take('leaveSession'),
}

export const signInKit: SignInKit = {
  SignInKitProvider: ({ children }) => children,
  useSignInKit() {
    const current = useSyncExternalStore(subscribe, () => state)
    return useMemo(() => ({ ...current, ...operations }), [current])
  },
  useFailedToStart: () => useSyncExternalStore(subscribe, () => failedToStart),
  useReverification: (onDemand) => useReverifiedCall(reverificationDemand, onDemand),
}

function reverificationDemand(error: unknown) {
  return error instanceof ReverificationRequiredError ? {} : undefined
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
