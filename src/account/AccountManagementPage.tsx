import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { Input } from '@/ui/Input'
import { InlineNotice } from '@/ui/notices/notices'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsRow } from '@/ui/settings-kit/SettingsRow'
import { SettingsSection } from '@/ui/settings-kit/SettingsSection'
import { Text } from '@/ui/Text'
import type { SignInProvider } from './signInOperations'
import { codeDigits, isEmailAddress } from './useSignIn'

export type LinkedProvider = {
  provider: SignInProvider
  linked: boolean
  /** The e-mail address that the provider knows the learner by, or empty. */
  label: string
}

export type AccountManagementProps = {
  email: string
  backupNotice: string | null
  backupNeedsSignIn: boolean
  providers: readonly LinkedProvider[]
  busy: boolean
  error: string | null
  emailInput: string
  code: string
  /** A code was sent to the new address. */
  verifyingEmail: boolean
  /** The service asks the learner to verify again. Shown in place of every other step. */
  reverifying: boolean
  editingEmail: boolean
  onOpenEmail: () => void
  onCloseEmail: () => void
  onEmail: (text: string) => void
  onCode: (text: string) => void
  onBack: () => void
  onSignOut: () => void
  onConnect: (provider: SignInProvider) => void
  onUnlink: (provider: SignInProvider) => void
  onSendEmail: () => void
  onVerifyEmail: () => void
  onVerifySession: () => void
  onCancelVerification: () => void
  onDelete: () => void
}

export function AccountManagement(props: AccountManagementProps) {
  useTranslation()
  return props.reverifying || props.editingEmail ? (
    <VerificationPage {...props} />
  ) : (
    <AccountPage {...props} />
  )
}

function AccountPage(props: AccountManagementProps) {
  const { email, backupNotice, backupNeedsSignIn, providers, busy, error, onSignOut } = props
  return (
    <SettingsPage title={t('账号管理')} backLabel={t('返回我的')} onBack={props.onBack}>
      {error && <InlineNotice>{error}</InlineNotice>}
      {backupNotice && (
        <SettingsSection>
          <SettingsRow
            label={backupNeedsSignIn ? t('重新登录') : t('备份状态')}
            description={backupNotice}
            onPress={backupNeedsSignIn ? () => onSignOut() : undefined}
            disabled={busy}
          />
        </SettingsSection>
      )}
      <SettingsSection title={t('账号信息')}>
        <SettingsRow
          label={t('邮箱')}
          description={email || t('未关联')}
          onPress={props.onOpenEmail}
          disabled={busy}
        />
      </SettingsSection>
      <SettingsSection title={t('关联账号')}>
        {providers.map(({ provider, linked, label }) => (
          <SettingsRow
            key={provider}
            label={providerName(provider)}
            description={tellsMore(label, providerName(provider)) ? label : undefined}
            value={linked ? t('已关联') : t('未关联')}
            onPress={() => (linked ? props.onUnlink : props.onConnect)(provider)}
            disabled={busy}
          />
        ))}
      </SettingsSection>
      <SettingsSection>
        <SettingsRow label={t('退出登录')} onPress={() => onSignOut()} disabled={busy} />
        <SettingsRow label={t('注销账号')} onPress={props.onDelete} disabled={busy} destructive />
      </SettingsSection>
    </SettingsPage>
  )
}

function VerificationPage(props: AccountManagementProps) {
  const { reverifying, verifyingEmail, busy, error, emailInput, code } = props
  return (
    <SettingsPage
      title={reverifying ? t('验证邮箱') : t('关联邮箱')}
      backLabel={t('返回')}
      onBack={reverifying ? props.onCancelVerification : props.onCloseEmail}
    >
      {error && <InlineNotice>{error}</InlineNotice>}
      <SettingsSection>
        <View className="gap-4 p-4">
          {reverifying ? (
            <Text typography="label">{t('请验证邮箱以继续账号操作。')}</Text>
          ) : (
            <Input
              aria-label={t('邮箱')}
              value={emailInput}
              onChangeText={props.onEmail}
              editable={!busy && !verifyingEmail}
              inputMode="email"
              autoComplete="email"
              autoCapitalize="none"
              placeholder="name@example.com"
            />
          )}
          {(reverifying || verifyingEmail) && (
            <Input
              aria-label={t('六位验证码')}
              value={code}
              onChangeText={(text) => props.onCode(codeDigits(text))}
              inputMode="numeric"
              autoComplete="one-time-code"
              textContentType="oneTimeCode"
            />
          )}
          <AppButton {...nextStep(props)} />
        </View>
      </SettingsSection>
    </SettingsPage>
  )
}

function nextStep(props: AccountManagementProps) {
  const { reverifying, verifyingEmail, busy, emailInput, code } = props
  const codeMissing = !/^[0-9]{6}$/.test(code)
  // The operation that asked for the verification is still running, so `busy` doesn't disable this.
  if (reverifying) {
    return { children: t('继续'), onPress: props.onVerifySession, isDisabled: codeMissing }
  }
  if (verifyingEmail) {
    return {
      children: t('验证邮箱'),
      onPress: props.onVerifyEmail,
      isDisabled: busy || codeMissing,
    }
  }
  return {
    children: t('继续'),
    onPress: props.onSendEmail,
    isDisabled: busy || !isEmailAddress(emailInput.trim()),
  }
}

function providerName(provider: SignInProvider): string {
  return provider === 'google' ? 'Google' : 'Apple'
}

function tellsMore(label: string, name: string): boolean {
  return label !== '' && label.trim().toLowerCase() !== name.toLowerCase()
}
