import { useEffect, useRef, useState } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { Button } from '@/ui/Button'
import { Input } from '@/ui/Input'
import { cn } from '@/ui/classNames'
import type { SignIn } from '@/account/useSignIn'
import { authenticationStyles, underline } from './authenticationStyles'
import { ClearEmailIcon } from './ClearEmailIcon'

const PLAIN_ENTRY = {
  variant: 'plain',
  autoFocus: true,
  autoCapitalize: 'none',
  autoCorrect: false,
  spellCheck: false,
  enterKeyHint: 'go',
  submitBehavior: 'submit', // the keyboard stays for whatever comes next
} as const

export function IdentifierField({ signIn }: { signIn: SignIn }) {
  const { mode, busy, error, identifierText } = signIn
  const { focused, ...focusHandlers } = useLingeringFocus()
  const label = mode === 'signIn' ? t('邮箱或用户名') : t('邮箱')
  return (
    <View
      className={cn(
        authenticationStyles.field,
        mode === 'signIn' ? 'min-h-[22px]' : 'min-h-[30px]',
        underline(error !== null),
      )}
    >
      <Input
        {...PLAIN_ENTRY}
        aria-label={label}
        placeholder={label}
        value={identifierText}
        onChangeText={signIn.enterIdentifier}
        onSubmitEditing={signIn.continue}
        {...focusHandlers}
        editable={!busy}
        inputMode="email"
        autoComplete="email"
        className={authenticationStyles.fieldText}
      />
      {focused && identifierText !== '' && (
        <Button
          variant="plain"
          size="content"
          aria-label={t('清除')}
          disabled={busy}
          onPress={() => signIn.enterIdentifier('')}
          hitSlop={14}
        >
          <ClearEmailIcon />
        </Button>
      )}
    </View>
  )
}

/**
 * In browsers a press takes the focus from the field before it is a press. What shows only beside a
 * focused field has to outlive that moment.
 */
function useLingeringFocus() {
  const [focused, setFocused] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  return {
    focused,
    onFocus() {
      clearTimeout(timer.current)
      setFocused(true)
    },
    onBlur: () => void (timer.current = setTimeout(() => setFocused(false), 250)),
  }
}

export function PasswordField({ signIn }: { signIn: SignIn }) {
  const { step, busy, error, password, passwordShown } = signIn
  const isNew = step === 'createPassword'
  return (
    <View
      className={cn(
        authenticationStyles.field,
        isNew ? 'min-h-12' : 'min-h-[22px]',
        underline(error !== null),
      )}
    >
      <Input
        {...PLAIN_ENTRY}
        aria-label={t('密码')}
        placeholder={t('密码')}
        value={password}
        onChangeText={signIn.enterPassword}
        onSubmitEditing={signIn.continue}
        editable={!busy}
        secureTextEntry={!passwordShown}
        autoComplete={isNew ? 'new-password' : 'current-password'}
        className={authenticationStyles.fieldText}
      />
      <Button
        variant="plain"
        size="content"
        aria-label={passwordShown ? t('隐藏密码') : t('显示密码')}
        onPress={signIn.togglePassword}
        hitSlop={14}
      >
        <BrandIcon name={passwordShown ? 'vocab.visible' : 'vocab.hidden'} size={16} />
      </Button>
    </View>
  )
}
