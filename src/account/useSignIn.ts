import { useEffect, useRef } from 'react'
import type { TextInputInstance } from 'react-native'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { asciiDigits } from '@/lib/asciiDigits'
import type { SupportDocument } from '@/lib/supportDocuments'
import { authenticationErrorMessage } from './accountErrors'
import { CODE_LENGTH } from './sign-in/codeCellGeometry'
import { useResendCountdown } from './sign-in/useResendCountdown'
import type { SignInProvider } from './signInOperations'
import { useOneOperation } from './useOneOperation'

export type SignInStep = 'providers' | 'email' | 'password' | 'code' | 'createPassword'
export type SignInMode = 'signIn' | 'signUp'

/** What the sheet asks for. A failure is shown to the learner; a new session is for others to notice. */
export type AuthenticationActions = {
  onBack?: () => void
  onRequestEmailCode(identifier: string, mode: SignInMode): Promise<{ passwordAvailable: boolean }>
  onVerifyEmailCode(identifier: string, code: string): Promise<'createPassword' | 'complete'>
  onPasswordSignIn(identifier: string, password: string): Promise<'complete' | 'code'>
  onCompleteSignUp(password: string): Promise<void>
  onRequestPasswordReset(identifier: string): Promise<void>
  onResetPassword(password: string): Promise<void>
  onSignInWithProvider(provider: SignInProvider): Promise<void>
  onOpenDocument(document: SupportDocument): Promise<void>
}

const START = {
  step: 'providers' as SignInStep,
  mode: 'signIn' as SignInMode,
  /** The code and the new password are those of a reset. */
  resetting: false,
  passwordAvailable: false,
  identifierText: '',
  password: '',
  passwordShown: false,
  code: '',
  error: null as string | null,
  busy: false,
}

export type SignIn = ReturnType<typeof useSignIn>

/** Leads from the choice of a provider to a session, one operation at a time. */
export function useSignIn(actions: AuthenticationActions) {
  const [state, setState] = useUnfinished(
    'sign-in',
    () => START,
    (left) => ({ ...left, error: null, busy: false }),
  )
  const { step, mode, resetting, password } = state
  const update = (change: Partial<typeof START>) => setState((now) => ({ ...now, ...change }))
  const { run, isRunning } = useOneOperation(update, (error) => authenticationErrorMessage(error))
  const { seconds: resendSeconds, restart: restartCountdown } = useResendCountdown()

  const codeField = useRef<TextInputInstance>(null)
  const refocusCode = useRef(false)
  useEffect(() => {
    // The field is disabled while a code is sent, and with that loses the focus.
    if (state.busy || step !== 'code' || !refocusCode.current) return
    refocusCode.current = false
    codeField.current?.focus()
  }, [state.busy, step])

  const trimmed = state.identifierText.trim()
  const identifier = trimmed.includes('@') ? trimmed.toLowerCase() : trimmed
  const isEmail = isEmailAddress(identifier)
  const identifierValid = isEmail || (mode === 'signIn' && isUserName(identifier))

  const showCodeStep = (change: Partial<typeof START> = {}) => {
    update({ ...change, code: '', step: 'code' })
    restartCountdown()
  }

  const requestCode = () =>
    run(async () => {
      let { passwordAvailable } = state
      if (resetting) await actions.onRequestPasswordReset(identifier)
      else ({ passwordAvailable } = await actions.onRequestEmailCode(identifier, mode))
      refocusCode.current ||= step === 'code'
      showCodeStep({ passwordAvailable })
    })

  const submitPassword = () =>
    run(async () => {
      if (step === 'createPassword') {
        await (resetting ? actions.onResetPassword(password) : actions.onCompleteSignUp(password))
      } else if ((await actions.onPasswordSignIn(identifier, password)) === 'code') {
        showCodeStep({ passwordAvailable: false })
      }
    })

  return {
    ...state,
    identifier,
    isEmail,
    resendSeconds,
    codeField,
    canContinue: step === 'email' ? identifierValid : password !== '',
    canUsePassword: mode === 'signIn' && !resetting && state.passwordAvailable,

    chooseEmail: () => update({ step: 'email' }),
    chooseProvider: (provider: SignInProvider) => run(() => actions.onSignInWithProvider(provider)),
    openDocument: (document: SupportDocument) => run(() => actions.onOpenDocument(document)),
    enterIdentifier: (identifierText: string) => update({ identifierText, error: null }),
    enterPassword: (text: string) => update({ password: text, error: null }),
    togglePassword: () => update({ passwordShown: !state.passwordShown }),

    /** The sixth digit sends the code. The same code goes out again only after a failure. */
    enterCode(text: string) {
      const code = codeDigits(text)
      update({ code, error: null })
      if (code.length < CODE_LENGTH || (code === state.code && !state.error)) return
      void run(async () => {
        try {
          const next = await actions.onVerifyEmailCode(identifier, code)
          if (next === 'createPassword') update({ password: '', step: 'createPassword' })
        } catch (error) {
          // A field that is full takes no further digit.
          refocusCode.current = true
          update({ code: '' })
          throw error
        }
      })
    },

    requestCode,
    usePassword: () => update({ code: '', error: null, step: 'password' }),
    resetPassword: () =>
      run(async () => {
        await actions.onRequestPasswordReset(identifier)
        showCodeStep({ resetting: true })
      }),

    continue() {
      if (step === 'email') {
        if (!identifierValid) return
        // Only the service knows the address behind a user name, so there the password comes first.
        if (isEmail) void requestCode()
        else update({ error: null, step: 'password' })
      } else if (password) {
        void submitPassword()
      }
    },

    goBack() {
      const cleared = { error: null, code: '' }
      switch (step) {
        case 'providers':
          update(cleared)
          return actions.onBack?.()
        case 'email':
          return update({ ...cleared, step: 'providers' })
        case 'password':
          return update({ ...cleared, password: '', step: 'email' })
        case 'code':
          return update({ ...cleared, resetting: false, step: resetting ? 'password' : 'email' })
        case 'createPassword':
          return update({ ...cleared, password: '', step: 'code' })
      }
    },

    switchMode() {
      if (isRunning()) return
      const { code, error, password: empty } = START
      update({
        mode: mode === 'signIn' ? 'signUp' : 'signIn',
        code,
        error,
        password: empty,
        resetting: false,
      })
    },
  }
}

/** A code as it is typed or pasted, without what is no part of it. */
export function codeDigits(text: string): string {
  return asciiDigits(text)
    .replace(/[^0-9]/g, '')
    .slice(0, CODE_LENGTH)
}

export function isEmailAddress(text: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text)
}

function isUserName(text: string): boolean {
  return /^[A-Za-z0-9_.-]{4,64}$/.test(text)
}
