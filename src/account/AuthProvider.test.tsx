// @vitest-environment jsdom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import * as connectivity from '@/lib/connectivity/serviceConnectivity'
import { accessTokenOwner, getAccessToken } from '@/lib/http/accessTokens'
import type { PageSignIn } from '@/platform/sign-in-kit/contract'
import { scriptedSession, scriptedUser, signInScript } from '@/platform/sign-in-kit/index.node'
import { AuthProvider, useAuth, type Auth } from './AuthProvider'

const EMAIL = 'learner@example.com'
const NOT_READY = '认证尚未就绪，请稍后重试。'
const REQUEST_CODE = '请先重新获取邮箱验证码。'

const server = vi.fn<(request: Request) => Promise<Response>>()

function start() {
  const { result } = renderHook(useAuth, { wrapper: AuthProvider })
  return { auth: () => result.current }
}
const steps = () => signInScript.steps.map(([name]) => name)
const signedIn = (session = scriptedSession()) => ({
  session,
  user: scriptedUser({ id: session.userId! }),
})

beforeEach(() => {
  signInScript.reset()
  server.mockReset().mockImplementation(async () => new Response(null, { status: 204 }))
  vi.stubGlobal('fetch', (input: RequestInfo, init?: RequestInit) =>
    server(new Request(input, init)),
  )
})
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

it('needs its provider', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(() => renderHook(useAuth)).toThrow('useAuth must be used inside AuthProvider.')
})

describe('signing in', () => {
  it('by e-mail code: sends another code for the same address, and starts anew for another', async () => {
    signInScript.answer('signIn.sendEmailCode', {
      status: 'needs_first_factor',
      firstFactors: ['email_code', 'password'],
      secondFactors: [],
    })
    const { auth } = start()
    expect(await auth().requestEmailOtp(EMAIL, 'signIn')).toEqual({ passwordAvailable: true })
    await auth().requestEmailOtp(EMAIL, 'signIn')
    expect(steps()).toEqual(['signIn.reset', 'signIn.sendEmailCode', 'signIn.sendEmailCode'])
    await expect(auth().verifyEmailOtp('other@example.com', '123456')).rejects.toThrow(REQUEST_CODE)
    expect(await auth().verifyEmailOtp(EMAIL, '123456')).toBe('complete')
    expect(steps().slice(3)).toEqual(['signIn.verifyEmailCode', 'signIn.finalize'])
    await expect(auth().verifyEmailOtp(EMAIL, '123456')).rejects.toThrow(REQUEST_CODE)
  })

  it.each(['needs_second_factor', 'needs_client_trust'])(
    'by password, followed by an e-mail code when the status is %s',
    async (status) => {
      signInScript.answer('signIn.password', {
        status,
        firstFactors: [],
        secondFactors: ['email_code'],
      })
      const { auth } = start()
      expect(await auth().signInWithPassword('learner', 'secret')).toBe('code')
      expect(await auth().requestEmailOtp('learner', 'signIn')).toEqual({
        passwordAvailable: false,
      })
      expect(await auth().verifyEmailOtp('learner', '123456')).toBe('complete')
      expect(steps()).toEqual([
        'signIn.reset',
        'signIn.password',
        'signIn.sendSecondFactorCode',
        'signIn.sendSecondFactorCode',
        'signIn.verifySecondFactorCode',
        'signIn.finalize',
      ])
    },
  )

  it('by password, also when the answer to the second code was lost', async () => {
    const { auth } = start()
    const progress = { status: 'needs_second_factor', firstFactors: [] }
    signInScript.answer('signIn.password', { ...progress, secondFactors: ['email_code'] })
    await auth().signInWithPassword(EMAIL, 'secret')
    signInScript.answer('signIn.verifySecondFactorCode', new TypeError('Failed to fetch'))
    await expect(auth().verifyEmailOtp(EMAIL, '123456')).rejects.toThrow('Failed to fetch')
    signInScript.steps.length = 0
    await auth().requestEmailOtp(EMAIL, 'signIn')
    expect(steps()).toEqual(['signIn.sendSecondFactorCode'])

    // This time the service has taken the code, and takes no more.
    signInScript.answer('signIn.verifySecondFactorCode', new TypeError('Failed to fetch'))
    await expect(auth().verifyEmailOtp(EMAIL, '123456')).rejects.toThrow('Failed to fetch')
    signInScript.answer('signIn.sendSecondFactorCode', { errors: [{ code: 'signed_in' }] })
    await auth().requestEmailOtp(EMAIL, 'signIn')
    expect(steps().slice(-2)).toEqual(['signIn.reset', 'signIn.sendEmailCode'])
  })

  it('on a page of Google or Apple, which the learner may leave', async () => {
    const activate = vi.fn(async () => {})
    const { auth } = start()
    signInScript.answer('signInOnPage', { cancelled: true, activate: null })
    await auth().signInWithProvider('google')
    signInScript.answer('signInOnPage', { cancelled: false, activate: null })
    await expect(auth().signInWithProvider('apple')).rejects.toThrow('认证请求失败，请稍后重试。')
    signInScript.answer('signInOnPage', { cancelled: false, activate })
    await auth().signInWithProvider('apple')
    expect(activate).toHaveBeenCalledOnce()
    expect(signInScript.steps).toEqual(
      ['oauth_google', 'oauth_apple', 'oauth_apple'].map((strategy) => [
        'signInOnPage',
        strategy,
        'pelto-test://sso-callback',
      ]),
    )
  })

  it('goes one step at a time', async () => {
    const pending = Promise.withResolvers<void>()
    signInScript.answer('signIn.reset', pending.promise)
    const { auth } = start()
    const first = auth().requestEmailOtp(EMAIL, 'signIn')
    await expect(auth().requestEmailOtp(EMAIL, 'signIn')).rejects.toThrow(NOT_READY)
    await expect(auth().signInWithPassword(EMAIL, 'secret')).rejects.toThrow(NOT_READY)
    await expect(auth().requestPasswordReset(EMAIL)).rejects.toThrow(NOT_READY)
    await auth().signInWithProvider('google')
    await auth().signOut()
    pending.resolve()
    await first
    expect(steps()).toEqual(['signIn.reset', 'signIn.sendEmailCode'])
  })

  it('is not held up by a step that a lost connection left hanging, nor disturbed by its end', async () => {
    const [old, next] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
    signInScript.answer('signIn.reset', old.promise)
    signInScript.answer('signIn.reset', next.promise)
    const left = start().auth().requestEmailOtp('old@example.com', 'signIn')
    const lost = vi.spyOn(connectivity, 'getServiceConnectivitySnapshot').mockReturnValue({
      ...connectivity.getServiceConnectivitySnapshot(),
      status: 'unavailable',
    })
    cleanup()
    lost.mockRestore()

    const { auth } = start()
    const request = auth().requestEmailOtp(EMAIL, 'signIn')
    old.resolve()
    await expect(left).rejects.toMatchObject({ name: 'AbortError' })
    await expect(auth().requestEmailOtp(EMAIL, 'signIn')).rejects.toThrow(NOT_READY)
    next.resolve()
    await request
    expect(steps()).toEqual(['signIn.reset', 'signIn.reset', 'signIn.sendEmailCode'])
    expect(await auth().verifyEmailOtp(EMAIL, '123456')).toBe('complete')
  })

  describe('after two minutes without an answer', () => {
    beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))
    afterEach(() => void vi.useRealTimers())
    const wait = () => vi.advanceTimersByTimeAsync(120_000)

    it('can be tried again', async () => {
      const { auth } = start()
      signInScript.answer('signIn.sendEmailCode', new Promise(() => {}))
      const request = auth().requestEmailOtp(EMAIL, 'signIn')
      request.catch(() => {})
      await wait()
      await expect(Promise.race([request, 'waits'])).rejects.toMatchObject({ name: 'TimeoutError' })
      await auth().requestEmailOtp(EMAIL, 'signIn')
      expect(await auth().verifyEmailOtp(EMAIL, '123456')).toBe('complete')
    })

    it('goes by other ways, too, or still on the page of Google', async () => {
      const { auth } = start()
      for (const next of ['comes back', 'signs in by e-mail']) {
        const page = Promise.withResolvers<PageSignIn>()
        signInScript.answer('signInOnPage', page.promise)
        const request = auth().signInWithProvider('google')
        await wait()
        expect(await Promise.race([request, 'waits'])).toBeUndefined()
        const isNewer = next !== 'comes back'
        if (isNewer) await auth().requestEmailOtp(EMAIL, 'signIn')
        const activate = vi.fn(async () => {})
        page.resolve({ cancelled: false, activate })
        await vi.advanceTimersByTimeAsync(0)
        expect(activate).toHaveBeenCalledTimes(isNewer ? 0 : 1)
      }
    })
  })

  const stopped = { status: 'needs_identifier', firstFactors: [], secondFactors: [] }
  it.each<{
    why: string
    flow?: (auth: Auth) => Promise<unknown>
    step: (auth: Auth) => Promise<unknown>
    answer: Parameters<typeof signInScript.answer>
    text: string
  }>([
    {
      why: 'the code was right, but something else is missing',
      flow: (auth) => auth.requestEmailOtp(EMAIL, 'signIn'),
      step: (auth) => auth.verifyEmailOtp(EMAIL, '123456'),
      answer: ['signIn.verifyEmailCode', stopped],
      text: '邮箱验证未完成登录，请重新获取验证码。',
    },
    {
      why: 'the password leads nowhere',
      step: (auth) => auth.signInWithPassword(EMAIL, 'secret'),
      answer: ['signIn.password', stopped],
      text: '密码登录未完成，请重试。',
    },
    {
      why: 'the second factor is one that the application does not speak',
      step: (auth) => auth.signInWithPassword(EMAIL, 'secret'),
      answer: [
        'signIn.password',
        { ...stopped, status: 'needs_second_factor', secondFactors: ['totp'] },
      ],
      text: '此账号需要其他验证方式，请使用帮助入口。',
    },
    {
      why: 'the code for a new password is wrong',
      flow: (auth) => auth.requestPasswordReset(EMAIL),
      step: (auth) => auth.verifyEmailOtp(EMAIL, '000000'),
      answer: ['signIn.verifyResetCode', stopped],
      text: '验证码不正确，请重新输入。',
    },
    {
      why: 'the new password was not taken',
      flow: (auth) => auth.requestPasswordReset(EMAIL),
      step: (auth) => auth.resetPassword('long enough'),
      answer: ['signIn.submitNewPassword', stopped],
      text: '密码重置未完成，请重试。',
    },
    {
      why: 'the sign-up wants more than a password',
      flow: (auth) => auth.requestEmailOtp(EMAIL, 'signUp'),
      step: (auth) => auth.completeSignUp('long enough'),
      answer: ['signUp.password', { status: 'missing_requirements', unverifiedFields: [] }],
      text: '注册信息尚未完成，请检查后重试。',
    },
  ])('activates no session when $why', async ({ flow, step, answer, text }) => {
    const { auth } = start()
    await flow?.(auth())
    signInScript.answer(...answer)
    await expect(step(auth())).rejects.toThrow(text)
    expect(steps()).not.toContainEqual(expect.stringContaining('finalize'))
  })

  it('hands on the error of the service as it is, and can be tried again', async () => {
    const refusal = { errors: [{ code: 'form_code_incorrect' }] }
    signInScript.answer('signIn.verifyEmailCode', refusal)
    const { auth } = start()
    await auth().requestEmailOtp(EMAIL, 'signIn')
    await expect(auth().verifyEmailOtp(EMAIL, '000000')).rejects.toBe(refusal)
    expect(await auth().verifyEmailOtp(EMAIL, '123456')).toBe('complete')
  })

  it.each([
    { why: 'the check of a code has no answer', mode: 'signIn', step: 'signIn.verifyEmailCode' },
    { why: 'the check has none while signing up', mode: 'signUp', step: 'signUp.verifyEmailCode' },
    { why: 'the session of an accepted code fails', mode: 'signIn', step: 'signIn.finalize' },
  ] as const)('begins a new attempt when $why', async ({ mode, step }) => {
    const { auth } = start()
    await auth().requestEmailOtp(EMAIL, mode)
    signInScript.answer(step, new TypeError('Failed to fetch'))
    await expect(auth().verifyEmailOtp(EMAIL, '123456')).rejects.toThrow('Failed to fetch')
    const again = { errors: [{ code: 'verification_already_verified' }] }
    signInScript.answer(`${mode}.verifyEmailCode`, again)
    await expect(auth().verifyEmailOtp(EMAIL, '123456')).rejects.toBe(again)
    signInScript.steps.length = 0
    await auth().requestEmailOtp(EMAIL, mode)
    expect(steps()[0]).toBe(`${mode}.reset`)
  })
})

describe('a new password', () => {
  it('ends the sign-up, once the code was accepted', async () => {
    const { auth } = start()
    await expect(auth().completeSignUp('long enough')).rejects.toThrow(REQUEST_CODE)
    await auth().requestEmailOtp(EMAIL, 'signUp')
    signInScript.answer('signUp.verifyEmailCode', {
      status: '',
      unverifiedFields: ['email_address'],
    })
    await expect(auth().verifyEmailOtp(EMAIL, '1')).rejects.toThrow('验证码不正确，请重新输入。')
    expect(await auth().verifyEmailOtp(EMAIL, '2')).toBe('createPassword')
    await auth().completeSignUp('long enough', '')
    expect(signInScript.steps.slice(-2)).toEqual([
      ['signUp.password', 'long enough', undefined],
      ['signUp.finalize'],
    ])
  })

  it('ends a reset', async () => {
    const { auth } = start()
    await auth().requestPasswordReset('learner')
    await auth().requestPasswordReset('learner')
    expect(await auth().verifyEmailOtp('learner', '123456')).toBe('createPassword')
    await expect(auth().completeSignUp('long enough')).rejects.toThrow(REQUEST_CODE)
    await auth().resetPassword('long enough')
    expect(steps()).toEqual([
      'signIn.reset',
      'signIn.create',
      'signIn.sendResetCode',
      'signIn.sendResetCode',
      'signIn.verifyResetCode',
      'signIn.submitNewPassword',
      'signIn.finalize',
    ])
  })

  it('left alone after the accepted code needs a new attempt: the old one takes no more codes', async () => {
    const { auth } = start()
    await auth().requestEmailOtp(EMAIL, 'signUp')
    await auth().verifyEmailOtp(EMAIL, '123456')
    await auth().requestEmailOtp(EMAIL, 'signUp')
    expect(steps().slice(-3)).toEqual(['signUp.reset', 'signUp.create', 'signUp.sendEmailCode'])
  })
})

describe('the session', () => {
  it('reaches the screens only once its tokens are served', async () => {
    const seen: string[] = []
    const { result } = renderHook(
      () => {
        const auth = useAuth()
        if (auth.session) seen.push(accessTokenOwner())
        return auth
      },
      { wrapper: AuthProvider },
    )
    expect(result.current).toMatchObject({ loading: false, session: null, requiresSignIn: false })
    act(() => signInScript.report(signedIn()))
    expect(result.current.session).toEqual({ id: 'sess_1', user: { id: 'user_1', email: EMAIL } })
    expect(new Set(seen)).toEqual(new Set(['["user_1","sess_1"]']))
    expect(await getAccessToken()).toBe('token')
    act(() => signInScript.report({ user: scriptedUser({ id: 'user_2' }) }))
    expect(result.current).toMatchObject({ loading: true, session: null })
  })

  it('refused by the service is gone at once, cleaned up after, and asks for a new sign-in', async () => {
    const left = Promise.withResolvers<void>()
    signInScript.answer('leaveSession', left.promise)
    const getToken = vi.fn(async () => Promise.reject({ status: 401 }))
    const { auth } = start()
    act(() => signInScript.report(signedIn(scriptedSession({ getToken }))))
    await act(async () => expect(await getAccessToken()).toBeNull())
    expect(auth()).toMatchObject({ loading: true, session: null, requiresSignIn: true })
    await waitFor(() => expect(steps()).toEqual(['leaveSession']))
    left.resolve()
    await waitFor(() => expect(auth().loading).toBe(false))
    act(() => signInScript.report({ session: null, user: null }))
    expect(auth().requiresSignIn).toBe(true)
    act(() => signInScript.report(signedIn(scriptedSession({ id: 'sess_2' }))))
    expect(auth()).toMatchObject({ requiresSignIn: false, session: { id: 'sess_2' } })
  })

  it('that vanishes asks for a new sign-in, unless the learner signed out', async () => {
    const { auth } = start()
    act(() => signInScript.report(signedIn()))
    act(() => signInScript.report({ session: null, user: null }))
    expect(auth()).toMatchObject({ loading: false, requiresSignIn: true })

    act(() => signInScript.report(signedIn(scriptedSession({ id: 'sess_2' }))))
    await waitFor(() => expect(auth().session).not.toBeNull())
    await act(() => auth().signOut())
    expect(new URL(server.mock.calls[0]![0].url).pathname).toBe('/v1/me/session')
    expect(signInScript.steps.at(-1)).toEqual(['signOut', 'sess_2'])
    act(() => signInScript.report({ session: null, user: null }))
    expect(auth()).toMatchObject({ session: null, requiresSignIn: false })
    await auth().signOut()
    expect(server).toHaveBeenCalledOnce()
  })

  it('that follows an ended one waits until that one is cleaned up', async () => {
    const { auth } = start()
    act(() => signInScript.report(signedIn()))
    act(() => signInScript.report({ session: null, user: null }))
    act(() => signInScript.report(signedIn(scriptedSession({ id: 'sess_2' }))))
    expect(auth()).toMatchObject({ loading: true, session: null })
    await waitFor(() => expect(auth()).toMatchObject({ loading: false, session: { id: 'sess_2' } }))
  })

  it('that is still being cleaned up leaves a new sign-in alone', async () => {
    const left = Promise.withResolvers<void>()
    signInScript.answer('leaveSession', left.promise)
    const getToken = vi.fn(async () => Promise.reject({ status: 401 }))
    const { auth } = start()
    act(() => signInScript.report(signedIn(scriptedSession({ getToken }))))
    await act(async () => expect(await getAccessToken()).toBeNull())
    await waitFor(() => expect(steps()).toEqual(['leaveSession']))
    await auth().requestEmailOtp(EMAIL, 'signIn')
    left.resolve()
    await waitFor(() => expect(auth().loading).toBe(false))
    expect(await auth().verifyEmailOtp(EMAIL, '123456')).toBe('complete')
  })

  it('serves no token once the app API has ended it, unless signing out then fails', async () => {
    const signedOut = Promise.withResolvers<void>()
    signInScript.answer('signOut', signedOut.promise)
    const { auth } = start()
    act(() => signInScript.report(signedIn()))
    const signingOut = auth().signOut()
    await waitFor(() => expect(steps()).toEqual(['signOut']))
    expect(await getAccessToken()).toBeNull()

    signedOut.reject(new TypeError('Failed to fetch'))
    await expect(signingOut).rejects.toThrow()
    expect(await getAccessToken()).not.toBeNull()
  })

  it('stays when signing out fails', async () => {
    server.mockRejectedValue(new TypeError('Failed to fetch'))
    const { auth } = start()
    act(() => signInScript.report(signedIn()))
    await expect(act(() => auth().signOut())).rejects.toThrow()
    expect(steps()).toEqual([])
    expect(auth()).toMatchObject({ session: { id: 'sess_1' }, requiresSignIn: false })
  })

  it('is not given up for a token that failed for another reason', async () => {
    const getToken = vi.fn().mockRejectedValue(new TypeError('Failed to fetch'))
    const { auth } = start()
    act(() => signInScript.report(signedIn(scriptedSession({ getToken }))))
    await expect(getAccessToken()).rejects.toThrow('Failed to fetch')
    expect(auth().session).not.toBeNull()
  })
})
