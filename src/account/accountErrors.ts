import { t, type SourceText } from '@/i18n/translator'
import { errorMessage } from '@/lib/errors/errorMessage'

/** What the sign-in service's own error codes mean to the learner. */
const TEXTS = new Map<string, SourceText>([
  ['form_code_incorrect', '验证码不正确，请重新输入。'],
  ['verification_expired', '验证码已过期，请重新获取。'],
  ['verification_not_sent', '请先重新获取邮箱验证码。'],
  ['form_password_incorrect', '邮箱或密码不正确。'],
  ['form_password_or_identifier_incorrect', '邮箱或密码不正确。'],
  ['form_password_pwned', '该密码出现在已知泄露列表中，请换一个更安全的密码。'],
  ['form_password_compromised', '请使用邮箱验证码登录，然后重置密码。'],
  ['form_password_length_too_short', '密码太短，请使用更长的密码。'],
  ['form_identifier_exists', '此邮箱或用户名已被使用，请换一个。'],
  ['form_identifier_not_found', '未找到该邮箱账号，请先创建账号。'],
])

export function authenticationErrorMessage(
  error: unknown,
  fallbackKey: SourceText = '认证请求失败，请稍后重试。',
): string {
  const known = serviceErrorCodes(error).find((code) => TEXTS.has(code))
  return known ? t(TEXTS.get(known)!) : errorMessage(error, fallbackKey)
}

/** The service reports a list of errors, each with a code. Everything else has none. */
export function serviceErrorCodes(error: unknown): string[] {
  const errors = (error as { errors?: unknown } | null | undefined)?.errors
  if (!Array.isArray(errors)) return []
  return errors
    .map((entry: { code?: unknown } | null | undefined) => entry?.code)
    .filter((code) => typeof code === 'string')
}
