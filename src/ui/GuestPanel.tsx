import { t, useTranslation } from '@/i18n/translator'
import { Control } from './Control'
import { Text } from './Text'

/** Where a guest would see something of their own. */
export function GuestPanel({ onSignIn }: { onSignIn?: () => void }) {
  useTranslation()
  return (
    <Control aria-label={t('登录或注册')} onPress={onSignIn} className="items-center px-page py-12">
      <Text weight="medium" className="text-action-text">
        {t('登录后查看')}
      </Text>
    </Control>
  )
}
