import type {
  SignInAttempt as SignInRecord,
  SignUpAttempt as SignUpRecord,
} from '../../../local-services/authProtocol'
import type { SignInAttempt, SignUpAttempt } from './contract'
import type { LocalLogin } from './localLogin'

export function localSignIn({ request, keep }: LocalLogin): SignInAttempt {
  let id: string | undefined
  const step = async (method: string, path: string, body?: object) => {
    const record = await request<SignInRecord>(method, path, body)
    id = record.id
    return {
      status: record.status,
      firstFactors: record.supportedFirstFactors.map((factor) => factor.strategy),
      secondFactors: record.supportedSecondFactors.map((factor) => factor.strategy),
    }
  }
  const create = (identifier: string) => step('POST', '/sign-ins', { identifier })
  const next = (action: string, body: object) => step('POST', `/sign-ins/${id}/${action}`, body)
  return {
    reset: async () => void (id = undefined),
    create,
    async password(identifier, password) {
      await create(identifier)
      return next('password', { password })
    },
    async sendEmailCode(emailAddress) {
      if (!id) await create(emailAddress)
      return next('send-code', { factor: 'first' })
    },
    verifyEmailCode: (code) => next('verify-code', { factor: 'first', code }),
    sendSecondFactorCode: () => next('send-code', { factor: 'second' }),
    verifySecondFactorCode: (code) => next('verify-code', { factor: 'second', code }),
    sendResetCode: () => next('send-code', { factor: 'reset-password' }),
    verifyResetCode: (code) => next('verify-code', { factor: 'reset-password', code }),
    submitNewPassword: (password) => next('new-password', { password }),
    finalize: async () => keep(await request('POST', `/sign-ins/${id}/finalize`)),
  }
}

export function localSignUp({ request, keep }: LocalLogin): SignUpAttempt {
  let id: string | undefined
  const step = async (path: string, body?: object) => {
    const record = await request<SignUpRecord>('POST', `/sign-ups${path}`, body)
    id = record.id
    return { status: record.status, unverifiedFields: record.unverifiedFields }
  }
  return {
    reset: async () => void (id = undefined),
    create: (emailAddress) => step('', { emailAddress }),
    sendEmailCode: () => step(`/${id}/send-code`),
    verifyEmailCode: (code) => step(`/${id}/verify-code`, { code }),
    password: (password, username) => step(`/${id}/password`, { password, username }),
    finalize: async () => keep(await request('POST', `/sign-ups/${id}/finalize`)),
  }
}
