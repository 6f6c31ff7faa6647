import type { ReactNode } from 'react'
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { AppButton } from './AppButton'
import { BrandIcon, type BrandIconName } from './BrandIcon'
import { Text } from './Text'
import { nativeVisualTokens } from './tokens/nativeVisualTokens'

export type UnfinishedPageProps = {
  title: string
  icon: BrandIconName
  /** What can be done here all the same. */
  action?: { label: string; onPress: () => void }
  children?: ReactNode
}

/** Stands where a page will be. It promises nothing and pretends nothing. */
export function UnfinishedPage({ title, icon, action, children }: UnfinishedPageProps) {
  useTranslation()
  return (
    <View className="flex-1 items-center justify-center gap-3 bg-canvas px-6 py-8">
      <View className="mb-1 size-16 items-center justify-center rounded-full bg-action-soft">
        <BrandIcon
          name={icon}
          size={nativeVisualTokens.iconSize.overlay}
          className="text-action"
          aria-hidden
        />
      </View>
      <Text typography="subheading" weight="bold" role="heading" className="text-center">
        {title}
      </Text>
      <Text typography="body" className="text-center text-ink-secondary">
        {t('这个页面还在制作中。')}
      </Text>
      {action && (
        <AppButton className="mt-2" size="lg" onPress={action.onPress}>
          {action.label}
        </AppButton>
      )}
      {children}
    </View>
  )
}
