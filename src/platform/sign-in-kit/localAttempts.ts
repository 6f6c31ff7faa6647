import type {
  SignInAttempt as SignInRecord,
  SignUpAttempt as SignUpRecord,
} from '../../../local-services/authProtocol'
import type { SignInAttempt, SignUpAttempt } from './contract'
import type { LocalLogin } from './localLogin'

export function localSignIn({ request, keep }: LocalLogin): SignInAttempt {
  const attempt = createAttempt(request, '/sign-ins')
  const step = async (action: string, body: object) => {
    const record = await attempt.step<SignInRecord>(action, body)
    return {
      status: record.status,
      firstFactors: record.supportedFirstFactors.map((factor) => factor.strategy),
      secondFactors: record.supportedSecondFactors.map((factor) => factor.strategy),
    }
  }
  const create = (identifier: string) => step('', { identifier })
  return {
    reset: attempt.reset,
    create,
    async password(identifier, password) {
      await create(identifier)
      return step('/password', { password })
    },
    async sendEmailCode(emailAddress) {
      if (!attempt.isStarted()) await create(emailAddress)
      return step('/send-code', { factor: 'first' })
    },
    verifyEmailCode: (code) => step('/verify-code', { factor: 'first', code }),
    sendSecondFactorCode: () => step('/send-code', { factor: 'second' }),
    verifySecondFactorCode: (code) => step('/verify-code', { factor: 'second', code }),
    sendResetCode: () => step('/send-code', { factor: 'reset-password' }),
    verifyResetCode: (code) => step('/verify-code', { factor: 'reset-password', code }),
    submitNewPassword: (password) => step('/new-password', { password }),
    finalize: async () => keep(await attempt.request('/finalize')),
  }
}

export function localSignUp({ request, keep }: LocalLogin): SignUpAttempt {
  const attempt = createAttempt(request, '/sign-ups')
  const step = async (action: string, body?: object) => {
    const { status, unverifiedFields } = await attempt.step<SignUpRecord>(action, body)
    return { status, unverifiedFields }
  }
  return {
    reset: attempt.reset,
    create: (emailAddress) => step('', { emailAddress }),
    sendEmailCode: () => step('/send-code'),
    verifyEmailCode: (code) => step('/verify-code', { code }),
    password: (password, username) => step('/password', { password, username }),
    finalize: async () => keep(await attempt.request('/finalize')),
  }
}

/** The attempt that is under way. A reset puts another in its place, which no late answer changes. */
function createAttempt(request: LocalLogin['request'], path: string) {
  let current: { id?: string } = {}
  const ask = <Answer>(action: string, body?: object) =>
    request<Answer>('POST', action ? `${path}/${current.id}${action}` : path, body)
  return {
    request: ask,
    isStarted: () => current.id !== undefined,
    reset: async () => void (current = {}),
    async step<Answer extends { id: string }>(action: string, body?: object): Promise<Answer> {
      const own = current
      const record = await ask<Answer>(action, body)
      if (own !== current) throw new Error('Another attempt has begun.')
      own.id = record.id
      return record
    },
  }
}
