import type { ComponentType, PropsWithChildren } from 'react'

// Every operation fails with the service's own error, unchanged: a record with the list `errors`,
// each with a `code`, and with the HTTP `status` where there was an answer.

/** The hosted sign-in service, as much of it as the application uses. */
export type SignInKit = {
  /** Stands around everything that uses the kit. */
  SignInKitProvider: ComponentType<PropsWithChildren<{ publishableKey: string }>>
  useSignInKit(): SignInKitState
  /** True while the kit has given up its start. It may still come round. */
  useFailedToStart(): boolean
  /**
   * Returns a runner for calls that the service may refuse until the learner has proved again who
   * they are. It hands the demand to `onDemand` and makes the call once more after `complete`; after
   * `cancel` the call fails.
   */
  useReverification(onDemand: (demand: ReverificationDemand) => void): ReverifiedCall
}

export type SignInKitState = {
  /** False until the kit knows whether somebody is signed in. */
  sessionLoaded: boolean
  session: KitSession | null
  userLoaded: boolean
  user: KitUser | null
  signIn: SignInAttempt
  signUp: SignUpAttempt
  /** Signs in on Google's or Apple's page. The session that comes of it isn't active yet. */
  signInOnPage(strategy: PageStrategy, redirectUrl: string): Promise<PageSignIn>
  /** Ends a session at the service and on this device. */
  signOut(sessionId: string): Promise<void>
  /** Leaves the current session on this device only, as for one that has ended at the service. */
  leaveSession(): Promise<void>
}

export type PageStrategy = 'oauth_google' | 'oauth_apple'
export type PageSignIn = {
  /** The learner turned back. */
  cancelled: boolean
  /** Makes the new session the current one; null when none came of it. */
  activate: (() => Promise<void>) | null
}

export type KitSession = {
  id: string
  userId: string | null
  /** An id that older data of the account may be kept under. */
  externalUserId: string | null
  /**
   * Fails with `status` 401 once the session has ended at the service. A token serves several requests,
   * unless a new one is asked for.
   */
  getToken(options?: { skipCache: boolean }): Promise<string | null>
  /** Begins to prove again who is there, and tells by what means that can be done. */
  startVerification(level: string): Promise<readonly Factor[]>
  sendVerificationCode(emailAddressId: string): Promise<void>
  /** Resolves to the verification's status, "complete" when the code was right. */
  verifyCode(code: string): Promise<string>
}

export type Factor = { strategy: string; emailAddressId?: string }

/** One attempt to sign in. Each step resolves to where the attempt stands afterwards. */
export type SignInAttempt = {
  reset(): Promise<void>
  create(identifier: string): Promise<SignInProgress>
  password(identifier: string, password: string): Promise<SignInProgress>
  sendEmailCode(emailAddress: string): Promise<SignInProgress>
  verifyEmailCode(code: string): Promise<SignInProgress>
  sendSecondFactorCode(): Promise<SignInProgress>
  verifySecondFactorCode(code: string): Promise<SignInProgress>
  sendResetCode(): Promise<SignInProgress>
  verifyResetCode(code: string): Promise<SignInProgress>
  submitNewPassword(password: string): Promise<SignInProgress>
  /** Makes the session of a complete attempt the current one. */
  finalize(): Promise<void>
}

export type SignInProgress = {
  /** Such as "complete", "needs_second_factor", "needs_client_trust" or "needs_new_password". */
  status: string
  /** The strategies that the account offers, such as "password" and "email_code". */
  firstFactors: readonly string[]
  secondFactors: readonly string[]
}

export type SignUpAttempt = {
  reset(): Promise<void>
  create(emailAddress: string): Promise<SignUpProgress>
  sendEmailCode(): Promise<SignUpProgress>
  verifyEmailCode(code: string): Promise<SignUpProgress>
  password(password: string, username?: string): Promise<SignUpProgress>
  finalize(): Promise<void>
}

export type SignUpProgress = { status: string; unverifiedFields: readonly string[] }

/** Tells of the newest state the kit knows, also after a reload of the very same record. */
export type KitUser = {
  readonly id: string
  readonly primaryEmailAddress: string | null
  /** Milliseconds since the epoch. */
  readonly updatedAt: number | null
  readonly firstName: string | null
  /** A picture that the learner has chosen. */
  readonly imageUrl: string | null
  readonly emailAddresses: readonly KitEmailAddress[]
  readonly externalAccounts: readonly KitExternalAccount[]
  /** Asks the service anew, and resolves to the id of whom it answered for. */
  reload(): Promise<string | null>
  addEmailAddress(emailAddress: string): Promise<KitEmailAddress | null>
  setPrimaryEmailAddress(id: string): Promise<void>
  /** Resolves to the address of the page on which the learner agrees. */
  linkAccount(strategy: PageStrategy, redirectUrl: string): Promise<string | null>
}

export type KitEmailAddress = {
  readonly id: string
  readonly verified: boolean
  sendCode(): Promise<void>
  /** Resolves to whether the address is verified now. */
  verifyCode(code: string): Promise<boolean>
}

export type KitExternalAccount = {
  readonly id: string
  /** Such as "google" or "apple". */
  readonly provider: string
  readonly verified: boolean
  readonly emailAddress: string
  /** Resolves to the address of the page on which the learner agrees. */
  reauthorize(redirectUrl: string): Promise<string | null>
  remove(): Promise<void>
}

export type ReverificationDemand = { level?: string; complete(): void; cancel(): void }
export type ReverifiedCall = <Result>(call: () => Promise<Result>) => Promise<Result>
