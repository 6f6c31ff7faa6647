import type { AuthErrorCode, AuthFailure } from '../authProtocol.ts'
import { HttpError } from '../http/errors.ts'

const MESSAGES: Record<AuthErrorCode, string> = {
  form_code_incorrect: 'The code is not right.',
  verification_expired: 'The code is no longer valid. Ask for a new one.',
  verification_not_sent: 'Ask for a code first.',
  form_password_or_identifier_incorrect: 'The account or the password is not right.',
  form_password_length_too_short: 'A password needs at least 8 characters.',
  form_identifier_exists: 'There is an account with this name already.',
  form_identifier_not_found: 'There is no such account.',
  form_param_invalid: 'A field of the request is missing or wrong.',
  session_ended: 'This session has ended.',
  session_reverification_required: 'Verify who you are, then try again.',
  resource_not_found: 'There is nothing here.',
  attempt_not_ready: 'Another step has to come first.',
  too_many_requests: 'Too many tries. Wait a little.',
}

export function authError(status: number, code: AuthErrorCode): HttpError {
  const error: AuthFailure['errors'][number] = { code, message: MESSAGES[code] }
  if (code === 'session_reverification_required') error.level = 'first_factor'
  return new HttpError(status, code, () => ({ errors: [error] }) satisfies AuthFailure)
}
