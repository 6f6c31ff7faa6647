/*
 * Asks a guest to sign in, with a whole panel that can be pressed. Without onSignIn it looks the
 * same, but a press does nothing.
 */
import { Pressable } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { pressedStyle } from './pressedStyle'

export function GuestPanel({ onSignIn }: { onSignIn?: () => void }) {
  useTranslation()
  return (
    <Pressable
      role="button"
      aria-label={t('登录或注册')}
      onPress={onSignIn}
      className="items-center px-page py-12"
      style={pressedStyle}
    >
      <Text weight="medium" className="text-action-text">
        {t('登录后查看')}
      </Text>
    </Pressable>
  )
}
