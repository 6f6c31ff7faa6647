import { useEffect, useState, type ReactNode } from 'react'
import { ActivityIndicator, Keyboard, KeyboardAvoidingView, ScrollView, View } from 'react-native'
import { t, useInterfaceLanguage } from '@/i18n/translator'
import { Button } from '@/ui/Button'
import { FieldError, NoticeLink } from '@/ui/notices/notices'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import type { SignIn } from '@/account/useSignIn'
import { authenticationStyles } from './authenticationStyles'
import { IdentifierField, PasswordField } from './CredentialFields'
import { RoundButton } from './RoundButton'
import { VerificationCodeInput } from './VerificationCodeInput'

/** Every step after the first: one thing to fill in, on a page of its own. */
export function FormStep({ signIn }: { signIn: SignIn }) {
  const language = useInterfaceLanguage()
  const keyboardShown = useKeyboardShown()
  const { step } = signIn
  return (
    <SafeAreaView edges={keyboardShown ? ['top'] : ['top', 'bottom']} className="flex-1 bg-sheet">
      <KeyboardAvoidingView behavior="height" className="flex-1">
        <View className="px-4 pt-3">
          <RoundButton
            icon="nav.chevron-left"
            size={24}
            label={t('返回')}
            disabled={signIn.busy}
            onPress={signIn.goBack}
          />
        </View>
        <ScrollView
          className="flex-1"
          contentContainerClassName="px-6 pb-6 pt-4"
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode="interactive"
        >
          <Text typography="subheading" weight="bold" role="heading" language={language}>
            {title(signIn)}
          </Text>
          {step === 'code' ? <CodeForm signIn={signIn} /> : <CredentialForm signIn={signIn} />}
        </ScrollView>
      </KeyboardAvoidingView>
    </SafeAreaView>
  )
}

function title({ step, mode, resetting }: SignIn): string {
  switch (step) {
    case 'email':
      return mode === 'signIn' ? t('输入邮箱或用户名') : t('输入邮箱')
    case 'createPassword':
      return resetting ? t('重置密码') : t('创建密码')
    case 'code':
      return t('输入验证码')
    default:
      return t('输入密码')
  }
}

function CredentialForm({ signIn }: { signIn: SignIn }) {
  const { step, busy, error, canContinue } = signIn
  return (
    <View className="mt-8">
      {step === 'email' ? (
        <IdentifierField key="identifier" signIn={signIn} />
      ) : (
        <PasswordField key="password" signIn={signIn} />
      )}
      {error && <FieldError className="mt-2">{error}</FieldError>}
      {step === 'password' && (
        <TextLink
          label={t('忘记密码？')}
          disabled={busy}
          onPress={() => void signIn.resetPassword()}
        />
      )}
      {step === 'createPassword' && (
        <Text typography="caption" className="mt-2 text-ink-tertiary">
          {t('密码至少包含 8 个字符。')}
        </Text>
      )}
      <Button
        variant="plain"
        size="content"
        aria-label={t('继续')}
        aria-busy={busy}
        aria-disabled={busy || !canContinue}
        disabled={busy || !canContinue}
        onPress={signIn.continue}
        className={cn(
          authenticationStyles.continueButton,
          'mt-8',
          canContinue ? 'opacity-100' : 'opacity-40',
        )}
      >
        {busy ? (
          <ActivityIndicator
            colorClassName="accent-action-foreground"
            aria-label={t('正在发送…')}
          />
        ) : (
          <Text typography="label" weight="medium" className="text-action-foreground">
            {t('继续')}
          </Text>
        )}
      </Button>
    </View>
  )
}

function CodeForm({ signIn }: { signIn: SignIn }) {
  const { busy, error, resendSeconds } = signIn
  const resend = t('没有收到验证码？重新发送')
  return (
    <View>
      <Text typography="detail" className="mt-2 text-ink-secondary">
        {signIn.isEmail
          ? t('输入发送至 {{email}} 的六位验证码', { email: signIn.identifier })
          : t('验证码已发送至此账号绑定的邮箱。')}
      </Text>
      <View className="mt-6">
        <VerificationCodeInput
          label={t('六位验证码')}
          value={signIn.code}
          disabled={busy}
          error={error !== null}
          onChange={signIn.enterCode}
          inputRef={signIn.codeField}
        />
      </View>
      {error && <FieldError className="mt-2">{error}</FieldError>}
      <View className="mt-3 flex-row items-center justify-between gap-3">
        <NoticeLink
          label={resendSeconds > 0 ? `${resend} (${resendSeconds})` : resend}
          disabled={busy || resendSeconds > 0}
          onPress={() => void signIn.requestCode()}
        />
        {busy && <ActivityIndicator size="small" aria-label={t('正在验证…')} />}
      </View>
      {signIn.canUsePassword && (
        <TextLink label={t('使用密码登录')} disabled={busy} onPress={signIn.usePassword} />
      )}
    </View>
  )
}

type TextLinkProps = { label: string; disabled: boolean; onPress: () => void }

function TextLink({ label, disabled, onPress }: TextLinkProps): ReactNode {
  return (
    <Button
      variant="plain"
      size="content"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      className="min-h-11 self-start active:opacity-50"
    >
      <Text typography="body" weight="bold">
        {label}
      </Text>
    </Button>
  )
}

function useKeyboardShown(): boolean {
  const [shown, setShown] = useState(false)
  useEffect(() => {
    const subscriptions = [
      Keyboard.addListener('keyboardDidShow', () => setShown(true)),
      Keyboard.addListener('keyboardDidHide', () => setShown(false)),
    ]
    return () => subscriptions.forEach((subscription) => subscription.remove())
  }, [])
  return shown
}
