import { View } from 'react-native'
import { t, type SourceText } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { SignInSheet } from './AccountScreen'
import type { SignIn } from './useSignIn'

const nothing = () => {}
const later = async () => {}

const START: SignIn = {
  step: 'providers',
  mode: 'signIn',
  resetting: false,
  passwordAvailable: false,
  identifierText: '',
  identifier: '',
  isEmail: false,
  password: '',
  passwordShown: false,
  code: '',
  error: null,
  busy: false,
  resendSeconds: 0,
  codeField: { current: null },
  canContinue: false,
  canUsePassword: false,
  chooseEmail: nothing,
  chooseProvider: later,
  openDocument: later,
  enterIdentifier: nothing,
  enterPassword: nothing,
  togglePassword: nothing,
  enterCode: nothing,
  requestCode: later,
  usePassword: nothing,
  resetPassword: later,
  continue: nothing,
  goBack: nothing,
  switchMode: nothing,
}
const EMAIL = {
  identifierText: 'learner@example.com',
  identifier: 'learner@example.com',
  isEmail: true,
}

const sheet =
  (state: Partial<Omit<SignIn, 'error'>> & { error?: SourceText }, canClose = true) =>
  () => (
    <View className="h-[600px] bg-ink-secondary">
      <SignInSheet
        signIn={{ ...START, ...state, error: state.error ? t(state.error) : null }}
        canClose={canClose}
      />
    </View>
  )

export const signInStates: ComponentStates = {
  name: 'SignInSheet',
  states: {
    providers: sheet({}),
    'new learner, refused': sheet({ mode: 'signUp', error: '认证请求失败，请稍后重试。' }, false),
    'e-mail, empty': sheet({ step: 'email' }),
    'e-mail, sending': sheet({ ...EMAIL, step: 'email', canContinue: true, busy: true }),
    'password, wrong': sheet({
      ...EMAIL,
      step: 'password',
      password: 'secret',
      canContinue: true,
      error: '邮箱或密码不正确。',
    }),
    'code, wrong': sheet({
      ...EMAIL,
      step: 'code',
      code: '123456',
      error: '验证码不正确，请重新输入。',
      resendSeconds: 42,
      canUsePassword: true,
    }),
    'code, half typed': sheet({ ...EMAIL, step: 'code', code: '123' }),
    'new password': sheet({
      step: 'createPassword',
      password: 'long enough',
      passwordShown: true,
      canContinue: true,
    }),
  },
}
