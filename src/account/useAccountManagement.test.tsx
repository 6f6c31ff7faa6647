// @vitest-environment jsdom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { appEnvironment } from '@/config/appEnvironment'
import { setInterfaceLanguage } from '@/i18n/translator'
import { openedPages, simulateVisitor } from '@/platform/in-app-browser/index.node'
import { keyValue } from '@/platform/key-value'
import type { KitEmailAddress, KitExternalAccount, KitUser } from '@/platform/sign-in-kit/contract'
import {
  ReverificationRequiredError,
  scriptedSession,
  scriptedUser,
  signInScript,
} from '@/platform/sign-in-kit/index.node'
import { pressAlertButton, shownAlerts } from '@/platform/system-alert/index.node'
import { AuthProvider, useAuth } from './AuthProvider'
import { forgetDeletion } from './deletionNote'
import { useAccountManagement } from './useAccountManagement'

/**
 * Answers the requests that reach the stubbed global fetch. The tests swap its implementation to
 * play out accepted, refused and lost requests.
 */
const server = vi.fn<(request: Request) => Promise<Response>>()
let page: { current: ReturnType<typeof useAccountManagement> }
type Page = ReturnType<typeof useAccountManagement>

/**
 * Reports the user and session before the first render, so the page starts signed in. The hook
 * gets its sign-out from AuthProvider, the same way round as a real caller would pass it in.
 */
function open(user: Partial<KitUser> = {}, session = scriptedSession()) {
  signInScript.report({ user: scriptedUser(user), session })
  const usePage = () => useAccountManagement({ onBack() {}, onSignOut: useAuth().signOut })
  page = renderHook(usePage, { wrapper: AuthProvider }).result
}
/** One press, and everything that follows from it until the page is idle or waits for the learner. */
const go = (press: (page: Page) => unknown) =>
  act(async () => {
    // What the press returns isn't awaited: an operation may be waiting for a code or an alert
    // button, and this helper would then hang with it.
    press(page.current)
    // A timer fires after the promise callbacks queued so far, so chains of already settled fakes
    // have run to their end before act returns.
    await new Promise((resolve) => setTimeout(resolve))
  })

/**
 * An address whose code is accepted. Accepting it doesn't switch `verified` to true, so a test
 * that needs this has to change the object itself.
 */
const emailAddress = (address: Partial<KitEmailAddress> = {}): KitEmailAddress => ({
  id: 'idn_new',
  verified: false,
  sendCode: vi.fn(async () => {}),
  verifyCode: vi.fn(async () => true),
  ...address,
})
const account = (one: Partial<KitExternalAccount> = {}): KitExternalAccount => ({
  id: 'eac_1',
  provider: 'google',
  verified: true,
  emailAddress: 'fox@gmail.com',
  reauthorize: vi.fn(async () => 'https://accounts.test/again'),
  remove: vi.fn(async () => {}),
  ...one,
})

beforeEach(() => {
  signInScript.reset()
  // Emptied in place, since the platform fakes and this file share the same arrays.
  shownAlerts.length = openedPages.length = 0
  // The reset also drops answers queued with the Once variants, which would otherwise leak into
  // the next test. Without its own implementation a test gets 204, which doesn't count as an
  // accepted deletion.
  server.mockReset().mockImplementation(async () => new Response(null, { status: 204 }))
  // Wraps the arguments in a Request, so tests can read the URL and headers from one object
  // however fetch was called.
  vi.stubGlobal('fetch', (input: RequestInfo, init?: RequestInit) =>
    server(new Request(input, init)),
  )
})
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

describe('a new e-mail address', () => {
  it('is added once, verified, made the primary one, and read again', async () => {
    const address = emailAddress()
    // The list holds the address from the start, because verifyEmail looks the pending id up there
    // and not in what addEmailAddress returned.
    const user = {
      emailAddresses: [address],
      addEmailAddress: vi.fn(async () => address),
      setPrimaryEmailAddress: vi.fn(async () => {}),
      reload: vi.fn(async () => 'user_1'),
    }
    open(user)
    await go((now) => now.onOpenEmail())
    await go((now) => now.onEmail('New@Example.com '))
    // Both presses come from the same render, before busy could disable a button. The running flag
    // of the operation has to drop the second one.
    await go((now) => {
      now.onSendEmail()
      now.onSendEmail()
    })
    expect(user.addEmailAddress).toHaveBeenCalledExactlyOnceWith('new@example.com')
    expect(address.sendCode).toHaveBeenCalledOnce()
    expect(page.current.verifyingEmail).toBe(true)
    await go((now) => now.onCode('123456'))
    await go((now) => now.onVerifyEmail())
    expect(address.verifyCode).toHaveBeenCalledWith('123456')
    expect(user.setPrimaryEmailAddress).toHaveBeenCalledWith('idn_new')
    // One read comes before the pending address is looked up, the other after the new primary
    // address is saved.
    expect(user.reload).toHaveBeenCalledTimes(2)
    expect(page.current).toMatchObject({
      editingEmail: false,
      verifyingEmail: false,
      emailInput: '',
      code: '',
    })
  })

  it('whose code was used up is not asked for another when only the last step failed', async () => {
    const address = emailAddress()
    // Fails once as a lost connection does, then resolves, so the second press can get through.
    const setPrimaryEmailAddress = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch'))
    open({
      emailAddresses: [address],
      addEmailAddress: async () => address,
      setPrimaryEmailAddress,
    })
    await go((now) => now.onSendEmail())
    await go((now) => now.onVerifyEmail())
    expect(page.current.error).toBe('网络连接失败，请稍后重试。')
    // Stands for the service having accepted the code on the first press, which the fake address
    // doesn't record.
    Object.assign(address, { verified: true })
    await go((now) => now.onVerifyEmail())
    // Still one call after two presses: the verified address skips the code check, and just the
    // change of primary address is repeated.
    expect(address.verifyCode).toHaveBeenCalledOnce()
    expect(page.current).toMatchObject({ error: null, verifyingEmail: false })
  })
})

describe('a change that needs a fresh proof', () => {
  // Demands a proof on the first call and resolves with null on the second. With null, sendEmail
  // stops before it would send a code to a new address.
  const demanding = () =>
    vi
      .fn<() => Promise<null>>()
      .mockRejectedValueOnce(new ReverificationRequiredError())
      .mockResolvedValue(null)
  // The password comes first, so the e-mail factor has to be picked by its strategy and not by its
  // position.
  const byCode = async () => [
    { strategy: 'password' },
    { strategy: 'email_code', emailAddressId: 'idn_1' },
  ]

  it('waits for a code by e-mail, and is then made again', async () => {
    const sendVerificationCode = vi.fn(async () => {})
    // Anything but 'complete' counts as a wrong code, so the first try fails and the second
    // succeeds.
    const verifyCode = vi.fn(async () => 'complete').mockResolvedValueOnce('needs_first_factor')
    const addEmailAddress = demanding()
    open(
      { addEmailAddress },
      scriptedSession({ startVerification: byCode, sendVerificationCode, verifyCode }),
    )
    await go((now) => now.onSendEmail())
    expect(sendVerificationCode).toHaveBeenCalledWith('idn_1')
    // Busy stays true because the operation that met the demand is still pending until the proof
    // ends.
    expect(page.current).toMatchObject({ reverifying: true, busy: true })
    await go((now) => now.onVerifySession())
    // A wrong code leaves the demand open, so the learner can try again without repeating the
    // change.
    expect(page.current).toMatchObject({ reverifying: true, error: '验证码不正确，请重新输入。' })
    await go((now) => now.onVerifySession())
    expect(page.current).toMatchObject({ reverifying: false, busy: false })
    // Once refused with the demand, once more after the proof was completed.
    expect(addEmailAddress).toHaveBeenCalledTimes(2)
  })

  it('fails when the learner turns back, and doesn’t pass for saved', async () => {
    // Already verified, so the code check is skipped and the change of primary address is what
    // meets the demand.
    const address = emailAddress({ verified: true })
    open(
      {
        emailAddresses: [address],
        addEmailAddress: async () => address,
        setPrimaryEmailAddress: () => Promise.reject(new ReverificationRequiredError()),
      },
      scriptedSession({ startVerification: byCode }),
    )
    await go((now) => now.onOpenEmail())
    await go((now) => now.onSendEmail())
    await go((now) => now.onVerifyEmail())
    await go((now) => now.onCancelVerification())
    // Cancelling rejects the waiting change, so verifyEmail stops before it resets the form. Both
    // steps stay open for another try.
    expect(page.current).toMatchObject({
      reverifying: false,
      busy: false,
      editingEmail: true,
      verifyingEmail: true,
    })
    expect(page.current.error).not.toBeNull()
  })

  it('asks for a new sign-in when no code can be sent', async () => {
    open({ addEmailAddress: demanding() })
    await go((now) => now.onSendEmail())
    // The reason the proof couldn't begin is shown, rather than the general wording for a
    // cancelled call.
    expect(page.current).toMatchObject({ busy: false, error: '请重新登录后再试。' })
  })

  it.each([
    { when: 'while it waits', waits: true },
    { when: 'before the service demands it', waits: false },
  ])('ends when its page closes $when', async ({ waits }) => {
    // Settled by hand, so the demand can arrive either before or after the page closes.
    const answer = Promise.withResolvers<null>()
    const addEmailAddress = vi.fn(() => answer.promise)
    const sendVerificationCode = vi.fn(async () => {})
    open({ addEmailAddress }, scriptedSession({ startVerification: byCode, sendVerificationCode }))
    await go((now) => now.onSendEmail())
    const demand = () => answer.reject(new ReverificationRequiredError())
    if (waits) await go(demand)
    cleanup()
    // When the page was waiting, the promise is already rejected and this does nothing. Otherwise
    // the demand reaches a closed page, which must cancel it without sending a code.
    demand()
    await new Promise((resolve) => setTimeout(resolve))
    expect(addEmailAddress).toHaveBeenCalledOnce()
    expect(sendVerificationCode).toHaveBeenCalledTimes(waits ? 1 : 0)
  })
})

describe('Google and Apple', () => {
  it('are linked on their own page, an unfinished link by agreeing again', async () => {
    const google = account({ verified: false })
    const linkAccount = vi.fn(async () => 'https://accounts.test/new')
    open({ externalAccounts: [google], linkAccount })
    // An account that exists but isn't verified is shown as not linked.
    expect(page.current.providers.map(({ linked }) => linked)).toEqual([false, false])
    simulateVisitor(() => ({ type: 'cancel' }))
    await go((now) => now.onConnect('google'))
    await go((now) => now.onConnect('apple'))
    // Google already has an unfinished account and is reauthorized; Apple has none and is linked
    // afresh.
    expect(openedPages).toEqual(['https://accounts.test/again', 'https://accounts.test/new'])
    expect(linkAccount).toHaveBeenCalledWith('oauth_apple', 'pelto-test://sso-callback')
    // Closing the browser page is the learner's choice and isn't reported as a failure.
    expect(page.current.error).toBeNull()
    // Now the browser reports success while the account is still unverified, which has to be shown
    // as an unfinished link.
    simulateVisitor((_, url) => ({ type: 'success', url }))
    await go((now) => now.onConnect('google'))
    expect(page.current.error).toBe('账号关联未完成，请重试。')
  })

  it('stay linked while they are the only way to sign in', async () => {
    const google = account()
    // The Apple account is unverified, so it doesn't count as another way to sign in.
    open({
      externalAccounts: [google, account({ id: 'eac_2', provider: 'apple', verified: false })],
    })
    await go((now) => now.onUnlink('google'))
    await go(() => pressAlertButton('解除关联'))
    expect(google.remove).not.toHaveBeenCalled()
    expect(page.current.error).toBe('请先关联另一种登录方式。')

    // A verified e-mail address is a second way in, so the same press may now remove Google.
    await go(() =>
      signInScript.report({
        user: scriptedUser({
          externalAccounts: [google],
          emailAddresses: [emailAddress({ verified: true })],
        }),
      }),
    )
    await go((now) => now.onUnlink('google'))
    await go(() => pressAlertButton('解除关联'))
    expect(google.remove).toHaveBeenCalledOnce()
  })
})

describe('deleting the account', () => {
  // Even 200 and 204 count as failures here: a successful status alone doesn't mean that the
  // deletion was accepted.
  it.each([200, 204, 500])('does nothing here when the server answers %i', async (status) => {
    server.mockImplementation(async () => new Response(null, { status }))
    open()
    await go((now) => now.onDelete())
    await go(() => pressAlertButton('注销账号'))
    await waitFor(() => expect(page.current.error).toBe('请求失败，请稍后重试。'))
    expect(signInScript.steps).toEqual([])
    // Just the question was shown, not the confirmation that follows an accepted deletion.
    expect(shownAlerts).toHaveLength(1)
  })

  // A marker for a request that throws. It can't be passed to Response, which rejects a status of
  // 0.
  const LOST = 0
  // A lost answer may hide an accepted deletion, so once the session ends the progress is cleared.
  // After a plain 403 or 401 the account may live on, and 'x' has to stay.
  it.each([
    { why: 'the answer was lost', answers: [LOST], left: null },
    { why: 'so was signing out', answers: [LOST], signsOut: true, left: null },
    { why: 'it was refused', answers: [403], left: 'x' },
    { why: 'it had ended before the only press', answers: [401], left: 'x' },
  ])('leaves $left here when the session has ended and $why', async (given) => {
    const item = `${appEnvironment.storageNamespace}:course-progress:user_1:x`
    await keyValue.setItem(item, 'x')
    open()
    for (const status of given.answers) {
      server.mockImplementation(async () => {
        if (status === LOST) throw new TypeError('Failed to fetch')
        return new Response(null, { status })
      })
      await go((now) => now.onDelete())
      await go(() => pressAlertButton('注销账号'))
      await waitFor(() =>
        expect(page.current).toMatchObject({ busy: false, error: expect.any(String) }),
      )
    }
    if (given.signsOut) {
      server.mockImplementation(async () => new Response(null, { status: 401 }))
      await go((now) => now.onSignOut())
      await waitFor(() => expect(signInScript.steps).toEqual([['signOut', 'sess_1']]))
    }
    // The service reports that the session is gone, which is when the noted deletion has to be
    // settled.
    await go(() => signInScript.report({ session: null, user: null }))
    const isNoted = async () =>
      (await keyValue.getAllKeys()).some((key) => key.endsWith(':account-deletion'))
    // Settling runs in the background. Waiting until the note is gone keeps the next line from
    // reading the progress too early.
    await expect.poll(isNoted).toBe(false)
    expect(await keyValue.getItem(item)).toBe(given.left)
  })

  it('ends the session when only the answer to an earlier press was lost', async () => {
    // Tells the cached token from a fresh one, so the headers below show which was used.
    const getToken = vi.fn(async (options?: { skipCache: boolean }) =>
      options?.skipCache ? 'new token' : 'token',
    )
    open({}, scriptedSession({ getToken }))
    const remove = async () => {
      await go((now) => now.onDelete())
      await go(() => pressAlertButton('注销账号'))
      await waitFor(() => expect(page.current.busy).toBe(false))
    }
    server.mockRejectedValueOnce(new TypeError('Failed to fetch'))
    await remove()
    const refused = new Response(null, { status: 401 })
    // The token had run out, and the service is in trouble: the account may be alive.
    server.mockResolvedValueOnce(refused).mockResolvedValueOnce(new Response(null, { status: 503 }))
    await remove()
    expect(signInScript.steps).toEqual([])
    // Forgets the earlier calls, so the first two recorded below belong to the third press. From
    // here every request is refused.
    server.mockClear().mockResolvedValue(refused)
    await remove()
    expect(server.mock.calls.slice(0, 2).map(([one]) => one.headers.get('authorization'))).toEqual([
      'Bearer token',
      'Bearer new token',
    ])
    // After a lost answer, a refusal of even the fresh token is taken as the sign that the account
    // is gone.
    expect(signInScript.steps).toEqual([['signOut', 'sess_1']])
    expect(shownAlerts.at(-1)!.title).toBe('注销申请已提交')
  })

  it('clears this device also when an answer that was asked for before makes the account look alive', async () => {
    const item = `${appEnvironment.storageNamespace}:course-progress:user_1:x`
    await keyValue.setItem(item, 'x')
    server.mockImplementation(async ({ url }) => {
      if (!url.endsWith('/v1/me')) return new Response(null, { status: 204 })
      // Removes the note while the deletion request is still under way. The 202 that follows must
      // clear the device without relying on it.
      await forgetDeletion()
      return new Response(null, { status: 202 })
    })
    open()
    await go((now) => now.onDelete())
    await go(() => pressAlertButton('注销账号'))
    // The second alert is the confirmation. It comes after clearing and signing out, so the
    // progress can be checked once it is there.
    await waitFor(() => expect(shownAlerts).toHaveLength(2))
    expect(await keyValue.getItem(item)).toBeNull()
  })

  it('clears this device and signs out once it was accepted, and explains what Apple users can do', async () => {
    server.mockImplementation(
      async ({ url }) => new Response(null, { status: url.endsWith('/v1/me') ? 202 : 204 }),
    )
    // Unverified on purpose: an unfinished Apple link is enough for the Apple explanation to
    // appear.
    open({ externalAccounts: [account({ provider: 'apple', verified: false })] })
    await go((now) => now.onDelete())
    expect(shownAlerts[0]!.message).toContain('\n\n注销后将自动处理 Apple 登录授权撤销')
    await go(() => pressAlertButton('注销账号'))
    await waitFor(() => expect(shownAlerts).toHaveLength(2))
    expect(server.mock.calls[0]![0].headers.get('authorization')).toBe('Bearer token')
    expect(signInScript.steps).toEqual([['signOut', 'sess_1']])
    // The help page follows the interface language at the time of the press, so it is switched
    // after the alert was built.
    setInterfaceLanguage('zh-Hant')
    shownAlerts[1]!.buttons![0]!.onPress!()
    expect(openedPages).toEqual(['https://support.apple.com/zh-tw/102571'])
    // The language outlives a test, and the texts expected in this file are in simplified Chinese.
    setInterfaceLanguage('zh-CN')
  })
})
