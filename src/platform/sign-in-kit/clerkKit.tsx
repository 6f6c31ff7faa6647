import {
  ClerkProvider,
  useClerk,
  useReverification,
  useSession,
  useSignIn,
  useSignUp,
  useSSO,
  useUser,
} from '@clerk/expo'
import { resourceCache } from '@clerk/expo/resource-cache'
import { tokenCache } from '@clerk/expo/token-cache'
import { useCallback, useLayoutEffect, useMemo, useRef, useSyncExternalStore } from 'react'
import { IN_THIS_TASK } from '@/platform/in-app-browser/inThisTask'
import type {
  KitSession,
  KitUser,
  ReverifiedCall,
  SignInAttempt,
  SignInKit,
  SignInKitState,
  SignUpAttempt,
} from './contract'

type SignIn = ReturnType<typeof useSignIn>['signIn']
type SignUp = ReturnType<typeof useSignUp>['signUp']
type Session = NonNullable<ReturnType<typeof useSession>['session']>
type User = NonNullable<ReturnType<typeof useUser>['user']>
type EmailAddress = User['emailAddresses'][number]
type ExternalAccount = User['externalAccounts'][number]

/** The hosted service itself. */
export const clerkKit: SignInKit = {
  SignInKitProvider: ({ publishableKey, children }) => (
    <ClerkProvider
      publishableKey={publishableKey}
      tokenCache={tokenCache}
      __experimental_resourceCache={resourceCache}
      __experimental_disableNativeClientSync
      updateRequiredViewEnabled={false} // the application has update screens of its own
    >
      {children}
    </ClerkProvider>
  ),

  useSignInKit(): SignInKitState {
    const { isLoaded: sessionLoaded, session } = useSession()
    const { isLoaded: userLoaded, user } = useUser()
    const clerk = useClerk()
    const { startSSOFlow } = useSSO()
    const latest = useLatest({ ...useSignIn(), ...useSignUp(), startSSOFlow })

    const operations = useMemo(
      () => ({
        signIn: signInAttempt(() => latest.current.signIn),
        signUp: signUpAttempt(() => latest.current.signUp),
        signInOnPage: (async (strategy, redirectUrl) => {
          const { authSessionResult, createdSessionId, setActive } =
            await latest.current.startSSOFlow({
              strategy,
              redirectUrl,
              authSessionOptions: IN_THIS_TASK,
            })
          return {
            cancelled: ['cancel', 'dismiss'].includes(authSessionResult?.type ?? ''),
            activate:
              createdSessionId && setActive ? () => setActive({ session: createdSessionId }) : null,
          }
        }) satisfies SignInKitState['signInOnPage'],
        signOut: (sessionId: string) => clerk.signOut({ sessionId }),
        leaveSession: () => clerk.setActive({ session: null }),
      }),
      [clerk, latest],
    )
    return {
      sessionLoaded,
      session: useMemo(() => (session ? kitSession(session) : null), [session]),
      userLoaded,
      user: useMemo(() => (user ? kitUser(user) : null), [user]),
      ...operations,
    }
  },

  useFailedToStart() {
    const clerk = useClerk()
    const subscribe = useCallback(
      (listener: () => void) => {
        clerk.on('status', listener)
        return () => clerk.off('status', listener)
      },
      [clerk],
    )
    return useSyncExternalStore(subscribe, () => clerk.status === 'error')
  },

  useReverification(onDemand) {
    const run = useReverification((call: () => Promise<unknown>) => call(), {
      onNeedsReverification: onDemand,
    })
    return run as ReverifiedCall
  },
}

function useLatest<T>(value: T) {
  const latest = useRef(value)
  useLayoutEffect(() => void (latest.current = value))
  return latest
}

/** The service's attempts report a failure instead of throwing it. */
async function done(result: Promise<{ error: unknown }>): Promise<void> {
  const { error } = await result
  if (error) throw error
}

function signInAttempt(current: () => SignIn): SignInAttempt {
  // One object for the whole step: a reset puts another in its place, and the answer is read from
  // the one that asked.
  const step = async (run: (signIn: SignIn) => Promise<{ error: unknown }>) => {
    const signIn = current()
    await done(run(signIn))
    return {
      status: signIn.status,
      firstFactors: signIn.supportedFirstFactors.map((factor) => factor.strategy),
      secondFactors: signIn.supportedSecondFactors.map((factor) => factor.strategy),
    }
  }
  return {
    reset: () => done(current().reset()),
    create: (identifier) => step((signIn) => signIn.create({ identifier })),
    password: (identifier, password) => step((signIn) => signIn.password({ identifier, password })),
    sendEmailCode: (emailAddress) => step((signIn) => signIn.emailCode.sendCode({ emailAddress })),
    verifyEmailCode: (code) => step((signIn) => signIn.emailCode.verifyCode({ code })),
    sendSecondFactorCode: () => step((signIn) => signIn.mfa.sendEmailCode()),
    verifySecondFactorCode: (code) => step((signIn) => signIn.mfa.verifyEmailCode({ code })),
    sendResetCode: () => step((signIn) => signIn.resetPasswordEmailCode.sendCode()),
    verifyResetCode: (code) => step((signIn) => signIn.resetPasswordEmailCode.verifyCode({ code })),
    submitNewPassword: (password) =>
      step((signIn) => signIn.resetPasswordEmailCode.submitPassword({ password })),
    finalize: () => done(current().finalize()),
  }
}

function signUpAttempt(current: () => SignUp): SignUpAttempt {
  const step = async (run: (signUp: SignUp) => Promise<{ error: unknown }>) => {
    const signUp = current()
    await done(run(signUp))
    return { status: signUp.status, unverifiedFields: signUp.unverifiedFields }
  }
  return {
    reset: () => done(current().reset()),
    create: (emailAddress) => step((signUp) => signUp.create({ emailAddress })),
    sendEmailCode: () => step((signUp) => signUp.verifications.sendEmailCode()),
    verifyEmailCode: (code) => step((signUp) => signUp.verifications.verifyEmailCode({ code })),
    password: (password, username) => step((signUp) => signUp.password({ password, username })),
    finalize: () => done(current().finalize()),
  }
}

function kitSession(session: Session): KitSession {
  return {
    id: session.id,
    userId: session.user?.id ?? null,
    externalUserId: session.user?.externalId ?? null,
    getToken: (options) => session.getToken(options),
    async startVerification(level) {
      const { supportedFirstFactors } = await session.startVerification({
        level: level as Parameters<Session['startVerification']>[0]['level'],
      })
      return supportedFirstFactors ?? []
    },
    async sendVerificationCode(emailAddressId) {
      await session.prepareFirstFactorVerification({ strategy: 'email_code', emailAddressId })
    },
    async verifyCode(code) {
      const verification = await session.attemptFirstFactorVerification({
        strategy: 'email_code',
        code,
      })
      return verification.status
    },
  }
}

// The service's records change in place, so everything that can change is read when asked for.
function kitUser(user: User): KitUser {
  return {
    id: user.id,
    get primaryEmailAddress() {
      return user.primaryEmailAddress?.emailAddress ?? null
    },
    get updatedAt() {
      return user.updatedAt?.getTime() ?? null
    },
    get firstName() {
      return user.firstName
    },
    get imageUrl() {
      return user.hasImage ? user.imageUrl : null
    },
    get emailAddresses() {
      return user.emailAddresses.map(kitEmailAddress)
    },
    get externalAccounts() {
      return user.externalAccounts.map(kitExternalAccount)
    },
    reload: async () => (await user.reload())?.id ?? null,
    addEmailAddress: async (email) => kitEmailAddress(await user.createEmailAddress({ email })),
    async setPrimaryEmailAddress(primaryEmailAddressId) {
      await user.update({ primaryEmailAddressId })
    },
    linkAccount: async (strategy, redirectUrl) =>
      consentPage(await user.createExternalAccount({ strategy, redirectUrl })),
  }
}

function kitEmailAddress(address: EmailAddress) {
  return {
    id: address.id,
    verified: address.verification.status === 'verified',
    async sendCode() {
      await address.prepareVerification({ strategy: 'email_code' })
    },
    async verifyCode(code: string) {
      const { verification } = await address.attemptVerification({ code })
      return verification.status === 'verified'
    },
  }
}

function kitExternalAccount(account: ExternalAccount) {
  return {
    id: account.id,
    provider: account.provider,
    verified: account.verification?.status === 'verified',
    emailAddress: account.emailAddress,
    reauthorize: async (redirectUrl: string) =>
      consentPage(await account.reauthorize({ redirectUrl })),
    remove: () => account.destroy(),
  }
}

function consentPage({ verification }: ExternalAccount): string | null {
  return verification?.externalVerificationRedirectURL?.toString() ?? null
}
