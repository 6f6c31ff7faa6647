/**
 * What the sign-in service of the local services speaks. Types only: the application's adapter
 * imports them, and nothing of the server comes along.
 *
 * All paths begin with `AuthPaths.base`. Bodies and answers are JSON. A failure is a status of 400
 * or more with an `AuthFailure` body; hand it on unchanged, `errors[].code` is what gets worded.
 *
 * Who may do what:
 * - An attempt (sign-in, sign-up, single sign-on) is driven by its unguessable `id`; no header.
 * - Everything below `/session` and `/user` wants `Authorization: Bearer <secret>`, with the
 *   `secret` of the `SessionGrant`. Keep the secret in the secure store: it is the login itself.
 *   The short-lived `token` is for the app API only.
 * - An ended session answers 401 with the code `session_ended` to every call.
 *
 * | method, path | body | answer |
 * |---|---|---|
 * | POST   /sign-ins                          | CreateSignIn          | SignInAttempt |
 * | POST   /sign-ins/ID/send-code             | SendSignInCode        | SignInAttempt |
 * | POST   /sign-ins/ID/verify-code           | VerifySignInCode      | SignInAttempt |
 * | POST   /sign-ins/ID/password              | { password }          | SignInAttempt |
 * | POST   /sign-ins/ID/new-password          | { password }          | SignInAttempt, after a reset code |
 * | POST   /sign-ins/ID/finalize              | none                  | SessionGrant, once, when complete |
 * | POST   /sign-ups                          | { emailAddress }      | SignUpAttempt |
 * | POST   /sign-ups/ID/send-code             | none                  | SignUpAttempt |
 * | POST   /sign-ups/ID/verify-code           | { code }              | SignUpAttempt |
 * | POST   /sign-ups/ID/password              | { password, username? } | SignUpAttempt |
 * | POST   /sign-ups/ID/finalize              | none                  | SessionGrant, once, when complete |
 * | POST   /single-sign-ons                   | StartSingleSignOn     | SingleSignOn; open its `authorizationUrl` |
 * | POST   /single-sign-ons/ID/finalize       | none                  | SessionGrant, once, after consent |
 * | GET    /session                           | none                  | SessionState |
 * | POST   /session/token                     | none                  | SessionToken |
 * | DELETE /session                           | none                  | 204, also when it had ended before |
 * | POST   /session/verification              | { level? }            | SessionVerification |
 * | POST   /session/verification/send-code    | { emailAddressId }    | SessionVerification |
 * | POST   /session/verification/verify-code  | { code }              | SessionVerification |
 * | GET    /user                              | none                  | AuthUser |
 * | POST   /user/email-addresses              | { emailAddress }      | EmailAddress            (R) |
 * | POST   /user/email-addresses/ID/send-code | none                  | EmailAddress |
 * | POST   /user/email-addresses/ID/verify-code | { code }            | EmailAddress |
 * | PATCH  /user                              | UpdateUser            | AuthUser                (R) |
 * | POST   /user/external-accounts            | StartSingleSignOn     | ExternalAccount         (R) |
 * | POST   /user/external-accounts/ID/reauthorize | { redirectUrl }   | ExternalAccount         (R) |
 * | DELETE /user/external-accounts/ID         | none                  | 204                     (R) |
 *
 * (R): answers 403 with the code `session_reverification_required` when the learner last proved who
 * they are more than ten minutes ago. Verify the session, then send the call again.
 *
 * Codes are mailed to the page `/mailbox` of the same origin, six digits, valid for ten minutes.
 */
export type AuthPaths = { base: '/auth/v1'; mailbox: '/mailbox' }

export type AuthFailure = {
  errors: {
    code: AuthErrorCode
    message: string
    /** Only with `session_reverification_required`. */
    level?: VerificationLevel
  }[]
}

export type AuthErrorCode =
  | 'form_code_incorrect'
  | 'verification_expired'
  | 'verification_not_sent'
  | 'form_password_or_identifier_incorrect'
  | 'form_password_length_too_short'
  | 'form_identifier_exists'
  | 'form_identifier_not_found'
  | 'form_param_invalid'
  | 'session_ended'
  | 'session_reverification_required'
  | 'resource_not_found'
  | 'attempt_not_ready'
  | 'too_many_requests'

export type VerificationStatus = 'unverified' | 'verified'

// Signing in ---------------------------------------------------------------------------------

export type SignInStatus =
  'needs_first_factor' | 'needs_second_factor' | 'needs_new_password' | 'complete'

export type FactorStrategy = 'password' | 'email_code' | 'reset_password_email_code'

export type Factor = {
  strategy: FactorStrategy
  /** The address that the code goes to. */
  emailAddressId?: string
  /** That address with its middle hidden. */
  safeIdentifier?: string
}

/** The identifier is an e-mail address or a user name. */
export type CreateSignIn = { identifier: string }

export type SignInAttempt = {
  id: string
  status: SignInStatus
  identifier: string
  supportedFirstFactors: Factor[]
  /** Filled once the status is `needs_second_factor`. */
  supportedSecondFactors: Factor[]
}

/** `factor` says what the code is for: signing in, the second factor, or a new password. */
export type SendSignInCode = { factor: 'first' | 'second' | 'reset-password' }
export type VerifySignInCode = SendSignInCode & { code: string }

// Signing up ---------------------------------------------------------------------------------

export type SignUpAttempt = {
  id: string
  status: 'missing_requirements' | 'complete'
  emailAddress: string
  /** `['email_address']` until the code was accepted, then empty. */
  unverifiedFields: 'email_address'[]
}

// Google and Apple ---------------------------------------------------------------------------

export type SingleSignOnStrategy = 'oauth_google' | 'oauth_apple'

/**
 * After the consent page the browser goes to `redirectUrl` with the query fields `sign_on` (the id)
 * and `status` (`complete` or `cancelled`). It must be on this origin or use the application's own
 * link scheme.
 */
export type StartSingleSignOn = { strategy: SingleSignOnStrategy; redirectUrl: string }

export type SingleSignOn = { id: string; authorizationUrl: string }

// The session --------------------------------------------------------------------------------

export type SessionGrant = {
  /** Stands for the login. Shown once, never logged. */
  secret: string
  session: AuthSessionRecord
  user: AuthUser
}

export type AuthSessionRecord = {
  /** `sess_` and letters or digits. */
  id: string
  /** `user_` and letters or digits: the application's account id. */
  userId: string
  status: 'active'
  createdAt: number
  lastVerifiedAt: number
}

export type SessionState = { session: AuthSessionRecord; user: AuthUser }

/** A JWT with `sub` (user id), `sid` (session id), `iss`, `iat`, `nbf`, `exp`; valid for a minute. */
export type SessionToken = { token: string; /** Milliseconds since the epoch. */ expiresAt: number }

export type VerificationLevel = 'first_factor'

export type SessionVerification = {
  status: 'needs_first_factor' | 'complete'
  level: VerificationLevel
  supportedFirstFactors: Factor[]
}

// The user -----------------------------------------------------------------------------------

export type AuthUser = {
  id: string
  /** The id that older data of the account may be kept under; null for accounts made here. */
  externalId: string | null
  username: string | null
  passwordEnabled: boolean
  /** Off at first. With it a password alone doesn't sign in: an e-mail code has to follow. */
  secondFactorEnabled: boolean
  primaryEmailAddressId: string | null
  emailAddresses: EmailAddress[]
  externalAccounts: ExternalAccount[]
  createdAt: number
  /** Milliseconds since the epoch; rises with every change. */
  updatedAt: number
}

export type UpdateUser = { primaryEmailAddressId?: string; secondFactorEnabled?: boolean }

export type EmailAddress = {
  id: string
  emailAddress: string
  verification: { status: VerificationStatus }
}

export type ExternalAccount = {
  id: string
  provider: 'google' | 'apple'
  /** What the provider reported; empty until the learner has agreed there. */
  emailAddress: string
  verification: {
    status: VerificationStatus
    /** The consent page to open, while the account waits for it. */
    authorizationUrl?: string
  }
}
