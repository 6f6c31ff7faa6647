import { abortError } from '@/lib/errors/abortError'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { RequestTimeoutError } from '@/lib/errors/requestErrors'
import { endCurrentSession } from '@/lib/app-api/appApi'
import { debugLog } from '@/lib/telemetry/debugLog'
import { inAppBrowser } from '@/platform/in-app-browser'
import type { SignInAttempt, SignInKitState, SignUpAttempt } from '@/platform/sign-in-kit/contract'
import { signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { serviceErrorCodes } from './accountErrors'
import { forgetDeletion } from './deletionNote'

/** Where pages of Google, Apple and the like lead back to. */
export const SIGN_IN_CALLBACK_PATH = 'sso-callback'

/** Within a step, the learner may have to pass a check against robots. */
const LONGEST_ANSWER_MS = 120_000

export type SignInProvider = 'google' | 'apple'

/** A flow of several steps that waits for its code, or for the password after it. */
type AuthFlow = {
  /** The e-mail address, or whatever else the flow was started with. */
  email: string
  mode: 'signIn' | 'signUp' | 'secondFactor' | 'resetPassword'
  /** The service takes no more codes for this attempt: another one needs a new attempt. */
  codeAccepted?: boolean
}

/** The kit's attempts, for one operation. */
type OwnKit = Pick<SignInKitState, 'signIn' | 'signUp'> & { assertNewest: () => void }

export type SignInOperations = ReturnType<typeof createSignInOperations>

/** Everything that signs in or out, one thing at a time. */
export function createSignInOperations() {
  let kit: SignInKitState
  let endingSession: string | null = null
  let revokedSession: string | null = null
  let busy = false
  let newest: object | undefined
  let flow: AuthFlow | null = null

  /** One that was given up ends at its next answer as soon as there is a newer one. */
  const alone = async <Result>(work: (own: OwnKit) => Promise<Result>): Promise<Result> => {
    const own = (newest = {})
    busy = true // before the first wait, so that two taps in one moment don't both get through
    const assertNewest = () => {
      if (newest !== own) throw abortError()
    }
    const { signIn, signUp } = kit
    try {
      return await work({
        signIn: checked(signIn, assertNewest),
        signUp: checked(signUp, assertNewest),
        assertNewest,
      })
    } finally {
      if (newest === own) busy = false
    }
  }
  const goesOn = (email: string, mode: AuthFlow['mode']): boolean =>
    flow?.email === email && flow.mode === mode && !flow.codeAccepted

  return {
    /** Hands over the kit's newest state. */
    connect: (next: SignInKitState): void => void (kit = next),
    clearFlow: (): void => void (flow = null),
    /** Whoever waited for the running operation has gone: it holds up nobody any more. */
    giveUpRunning: (): void => void (busy = false),
    /** Whether this session ends because the learner wants it to. */
    isEnding: (sessionId: string | null): boolean => sessionId === endingSession,
    /** Whether the app API refuses its tokens already, while the kit still hands them out. */
    isRevoked: (sessionId: string | null): boolean => sessionId === revokedSession,

    async requestEmailOtp(email: string, mode: 'signIn' | 'signUp') {
      if (busy) throw new LocalizedError('认证尚未就绪，请稍后重试。')
      return alone(async ({ signIn, signUp }) => {
        if (flow?.email === email && flow.mode === 'secondFactor') {
          try {
            await signIn.sendSecondFactorCode()
            flow.codeAccepted = false
            return { passwordAvailable: false }
          } catch (error) {
            // The last code may have been taken, and only the answer lost. Then this attempt is over.
            if (!flow.codeAccepted || serviceErrorCodes(error).length === 0) throw error
          }
        }
        if (mode === 'signUp') {
          if (!goesOn(email, mode)) {
            flow = null
            await signUp.reset()
            await signUp.create(email)
          }
          await signUp.sendEmailCode()
          flow = { email, mode }
          return { passwordAvailable: false }
        }
        if (!goesOn(email, mode)) {
          flow = null
          await signIn.reset()
        }
        const { firstFactors } = await signIn.sendEmailCode(email)
        flow = { email, mode }
        return { passwordAvailable: firstFactors.includes('password') }
      })
    },

    async verifyEmailOtp(email: string, code: string): Promise<'createPassword' | 'complete'> {
      const current = flow
      if (busy || current?.email !== email) throw new LocalizedError('请先重新获取邮箱验证码。')
      return alone(async ({ signIn, signUp }) => {
        const { codeAccepted } = current
        const refused = () => void (current.codeAccepted = codeAccepted)
        const check = async <Progress>(verify: (code: string) => Promise<Progress>) => {
          current.codeAccepted = true // until the service says otherwise: its answer may be lost
          try {
            return await verify(code)
          } catch (error) {
            if (serviceErrorCodes(error).length > 0) refused()
            throw error
          }
        }
        if (current.mode === 'resetPassword' || current.mode === 'signUp') {
          const accepted =
            current.mode === 'signUp'
              ? !(await check(signUp.verifyEmailCode)).unverifiedFields.includes('email_address')
              : (await check(signIn.verifyResetCode)).status === 'needs_new_password'
          if (accepted) return 'createPassword'
          refused()
          throw new LocalizedError('验证码不正确，请重新输入。')
        }
        const { status } = await check(
          current.mode === 'secondFactor' ? signIn.verifySecondFactorCode : signIn.verifyEmailCode,
        )
        if (status !== 'complete') {
          throw new LocalizedError('邮箱验证未完成登录，请重新获取验证码。')
        }
        await signIn.finalize()
        flow = null
        return 'complete'
      })
    },

    async signInWithPassword(identifier: string, password: string): Promise<'complete' | 'code'> {
      if (busy) throw new LocalizedError('认证尚未就绪，请稍后重试。')
      return alone(async ({ signIn }) => {
        flow = null
        await signIn.reset()
        const { status, secondFactors } = await signIn.password(identifier, password)
        if (status === 'complete') {
          await signIn.finalize()
          return 'complete'
        }
        if (status !== 'needs_client_trust' && status !== 'needs_second_factor') {
          throw new LocalizedError('密码登录未完成，请重试。')
        }
        if (!secondFactors.includes('email_code')) {
          throw new LocalizedError('此账号需要其他验证方式，请使用帮助入口。')
        }
        await signIn.sendSecondFactorCode()
        flow = { email: identifier, mode: 'secondFactor' }
        return 'code'
      })
    },

    async completeSignUp(password: string, username?: string): Promise<void> {
      if (busy || flow?.mode !== 'signUp') throw new LocalizedError('请先重新获取邮箱验证码。')
      await alone(async ({ signUp }) => {
        const { status } = await signUp.password(password, username || undefined)
        if (status !== 'complete') throw new LocalizedError('注册信息尚未完成，请检查后重试。')
        await signUp.finalize()
        flow = null
      })
    },

    async requestPasswordReset(identifier: string): Promise<void> {
      if (busy) throw new LocalizedError('认证尚未就绪，请稍后重试。')
      await alone(async ({ signIn }) => {
        if (!goesOn(identifier, 'resetPassword')) {
          flow = null
          await signIn.reset()
          await signIn.create(identifier)
        }
        await signIn.sendResetCode()
        flow = { email: identifier, mode: 'resetPassword' }
      })
    },

    async resetPassword(password: string): Promise<void> {
      if (busy || flow?.mode !== 'resetPassword') {
        throw new LocalizedError('请先重新获取邮箱验证码。')
      }
      await alone(async ({ signIn }) => {
        const { status } = await signIn.submitNewPassword(password)
        if (status !== 'complete') throw new LocalizedError('密码重置未完成，请重试。')
        await signIn.finalize()
        flow = null
      })
    },

    async signInWithProvider(provider: SignInProvider): Promise<void> {
      if (busy) return
      await alone(async ({ assertNewest }) => {
        const signInOnPage = async () => {
          const { cancelled, activate } = await kit.signInOnPage(
            `oauth_${provider}`,
            inAppBrowser.redirectUrl(SIGN_IN_CALLBACK_PATH),
          )
          assertNewest()
          if (cancelled) return
          if (!activate) throw new LocalizedError('认证请求失败，请稍后重试。')
          await activate()
          assertNewest()
          flow = null
        }
        try {
          await inTime(signInOnPage())
        } catch (error) {
          // Either a request hangs, or the learner is still on the page. So the sheet is free again,
          // and who comes back from the page later is signed in all the same.
          if (!(error instanceof RequestTimeoutError)) throw error
        }
      })
    },

    async signOut(sessionId: string | null): Promise<void> {
      if (busy || !sessionId) {
        const reason = busy ? 'operation_in_flight' : 'no_session'
        debugLog('auth', 'sign_out_skipped', { reason })
        return
      }
      await alone(async ({ assertNewest }) => {
        endingSession = sessionId
        try {
          const wasAlive = await endCurrentSession()
          assertNewest()
          if (wasAlive) await forgetDeletion()
          revokedSession = sessionId
          await signOutPreservingUserData(() => inTime(kit.signOut(sessionId)))
        } catch (error) {
          assertNewest() // or else these are the marks of another one
          endingSession = null
          revokedSession = null
          throw error
        }
        assertNewest()
        flow = null
      })
    },
  }
}

/** A connection that hangs never ends by itself, and would hold the sheet for good. */
function inTime<Answer>(answer: Promise<Answer>): Promise<Answer> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new RequestTimeoutError(LONGEST_ANSWER_MS)), LONGEST_ANSWER_MS)
  })
  return Promise.race([answer, limit]).finally(() => clearTimeout(timer))
}

/** The same steps, of which none leads on once the check fails. */
function checked<Attempt extends SignInAttempt | SignUpAttempt>(
  attempt: Attempt,
  check: () => void,
): Attempt {
  const steps = Object.entries(attempt).map(([name, step]) => [
    name,
    async (...args: never[]) => {
      const answer = await inTime((step as (...args: never[]) => Promise<unknown>)(...args))
      check()
      return answer
    },
  ])
  return Object.fromEntries(steps) as Attempt
}
