// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state/index.node'
import { useSignIn } from './useSignIn'

const actions = {
  onBack: vi.fn(),
  onRequestEmailCode: vi.fn(async () => ({ passwordAvailable: true })),
  onVerifyEmailCode: vi.fn(async (): Promise<'createPassword' | 'complete'> => 'complete'),
  onPasswordSignIn: vi.fn(async (): Promise<'complete' | 'code'> => 'complete'),
  onCompleteSignUp: vi.fn(async () => {}),
  onRequestPasswordReset: vi.fn(async () => {}),
  onResetPassword: vi.fn(async () => {}),
  onSignInWithProvider: vi.fn(async () => {}),
  onOpenDocument: vi.fn(async () => {}),
}

let sheet: { current: ReturnType<typeof useSignIn> }
type Sheet = ReturnType<typeof useSignIn>
/** One thing that the learner does, and everything that follows at once. */
const go = (step: (sheet: Sheet) => unknown) => act(async () => void step(sheet.current))

async function enter(identifier: string) {
  await go((now) => now.chooseEmail())
  await go((now) => now.enterIdentifier(identifier))
  await go((now) => now.continue())
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  vi.clearAllMocks()
  sheet = renderHook(() => useSignIn(actions)).result
})
afterEach(() => void vi.useRealTimers())

describe('the way in', () => {
  it('by code: an address is tidied, a code is asked for, the sixth digit sends it once', async () => {
    await enter('  Learner@Example.com ')
    expect(actions.onRequestEmailCode).toHaveBeenCalledExactlyOnceWith(
      'learner@example.com',
      'signIn',
    )
    expect(sheet.current).toMatchObject({ step: 'code', canUsePassword: true, resendSeconds: 60 })
    await go((now) => now.enterCode('12345'))
    await go((now) => now.enterCode('१ 2３3-4567'))
    await go((now) => now.enterCode('123456'))
    expect(actions.onVerifyEmailCode).toHaveBeenCalledExactlyOnceWith(
      'learner@example.com',
      '123456',
    )
  })

  it('by user name: straight to the password, then a second factor without another choice', async () => {
    actions.onPasswordSignIn.mockResolvedValueOnce('code')
    await enter('Fox.Learner')
    expect(sheet.current.step).toBe('password')
    await go((now) => now.enterPassword('secret'))
    await go((now) => now.continue())
    expect(actions.onPasswordSignIn).toHaveBeenCalledWith('Fox.Learner', 'secret')
    expect(actions.onRequestEmailCode).not.toHaveBeenCalled()
    expect(sheet.current).toMatchObject({ step: 'code', canUsePassword: false })
    await go((now) => now.goBack())
    expect(sheet.current.step).toBe('email')
  })

  it('for a new learner: code, then a password of their own', async () => {
    actions.onVerifyEmailCode.mockResolvedValueOnce('createPassword')
    await go((now) => now.switchMode())
    await enter('new@example.com')
    await go((now) => now.enterCode('123456'))
    expect(sheet.current).toMatchObject({ step: 'createPassword', password: '' })
    await go((now) => now.enterPassword('long enough'))
    await go((now) => now.continue())
    expect(actions.onCompleteSignUp).toHaveBeenCalledExactlyOnceWith('long enough')
  })

  it('with a forgotten password: resending asks for a reset, and back leads to the password', async () => {
    await enter('learner')
    await go((now) => now.resetPassword())
    await go((now) => now.requestCode())
    expect(actions.onRequestPasswordReset).toHaveBeenCalledTimes(2)
    expect(sheet.current).toMatchObject({ step: 'code', resetting: true, canUsePassword: false })
    actions.onVerifyEmailCode.mockResolvedValueOnce('createPassword')
    await go((now) => now.enterCode('123456'))
    await go((now) => now.enterPassword('long enough'))
    await go((now) => now.continue())
    expect(actions.onResetPassword).toHaveBeenCalledExactlyOnceWith('long enough')
    await go((now) => now.goBack())
    await go((now) => now.goBack())
    expect(sheet.current).toMatchObject({ step: 'password', resetting: false })
  })
})

it.each([
  { mode: 'signIn', text: 'abcd', valid: true },
  { mode: 'signIn', text: 'abc', valid: false },
  { mode: 'signIn', text: 'a'.repeat(65), valid: false },
  { mode: 'signIn', text: 'two words', valid: false },
  { mode: 'signIn', text: 'a@b', valid: false },
  { mode: 'signUp', text: 'abcd', valid: false },
  { mode: 'signUp', text: 'a@b.jp', valid: true },
])('in mode $mode "$text" can go on: $valid', async ({ mode, text, valid }) => {
  if (mode === 'signUp') await go((now) => now.switchMode())
  await enter(text)
  expect(sheet.current.step !== 'email').toBe(valid)
})

it('shows a failure, empties the field, and sends the same code again after it', async () => {
  actions.onVerifyEmailCode.mockRejectedValueOnce({ errors: [{ code: 'form_code_incorrect' }] })
  await enter('learner@example.com')
  await go((now) => now.enterCode('123456'))
  expect(sheet.current).toMatchObject({
    error: '验证码不正确，请重新输入。',
    code: '',
    busy: false,
  })
  await go((now) => now.enterCode('123456'))
  expect(actions.onVerifyEmailCode).toHaveBeenCalledTimes(2)
  expect(sheet.current.error).toBeNull()
})

it('does one thing at a time, even for two taps in the same moment', async () => {
  const pending = Promise.withResolvers<void>()
  actions.onSignInWithProvider.mockReturnValueOnce(pending.promise)
  await go((now) => {
    void now.chooseProvider('google')
    void now.chooseProvider('apple')
    void now.openDocument('terms')
    now.switchMode()
  })
  expect(actions.onSignInWithProvider).toHaveBeenCalledExactlyOnceWith('google')
  expect(actions.onOpenDocument).not.toHaveBeenCalled()
  expect(sheet.current).toMatchObject({ busy: true, mode: 'signIn' })
  await act(async () => pending.resolve())
  expect(sheet.current.busy).toBe(false)
})

it('counts down by the clock, not by the ticks that the phone lets through', async () => {
  await enter('learner@example.com')
  await act(async () => void vi.advanceTimersByTime(5_000))
  expect(sheet.current.resendSeconds).toBe(55)
  vi.setSystemTime(Date.now() + 40_000)
  await act(async () => simulateAppState('active'))
  expect(sheet.current.resendSeconds).toBe(15)
  await act(async () => void vi.advanceTimersByTime(15_000))
  expect(sheet.current.resendSeconds).toBe(0)
})
