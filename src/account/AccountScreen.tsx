import { useEffect } from 'react'
import { View } from 'react-native'
import { useTranslation } from '@/i18n/translator'
import { openSupportDocument } from '@/lib/supportDocuments'
import { useAuth } from './AuthProvider'
import { FormStep } from './sign-in/FormStep'
import { ProvidersStep } from './sign-in/ProvidersStep'
import { useSignIn, type AuthenticationActions, type SignIn } from './useSignIn'

type Props = { onAuthenticated: () => void; onBack?: () => void }

/** The sheet in which a learner signs in or up. Whoever shows it closes it when it reports a session. */
export function AccountScreen({ onAuthenticated, onBack }: Props) {
  const auth = useAuth()
  const { session } = auth
  useEffect(() => {
    if (session) onAuthenticated()
  }, [session, onAuthenticated])
  return (
    <AuthenticationTemplate
      onBack={onBack}
      onRequestEmailCode={auth.requestEmailOtp}
      onVerifyEmailCode={auth.verifyEmailOtp}
      onPasswordSignIn={auth.signInWithPassword}
      onCompleteSignUp={auth.completeSignUp}
      onRequestPasswordReset={auth.requestPasswordReset}
      onResetPassword={auth.resetPassword}
      onSignInWithProvider={auth.signInWithProvider}
      onOpenDocument={openSupportDocument}
    />
  )
}

export function AuthenticationTemplate(actions: AuthenticationActions) {
  return <SignInSheet signIn={useSignIn(actions)} canClose={actions.onBack !== undefined} />
}

export function SignInSheet({ signIn, canClose }: { signIn: SignIn; canClose: boolean }) {
  useTranslation()
  return (
    <View className="flex-1">
      {signIn.step === 'providers' ? (
        <ProvidersStep signIn={signIn} canClose={canClose} />
      ) : (
        <FormStep signIn={signIn} />
      )}
      {/* Where the sign-in service asks whether a person is there. */}
      <View id="clerk-captcha" />
    </View>
  )
}
