/*
 * Fills its parent with a centred column: a picture, an icon beside the title, a fixed notice and,
 * where given, a button and further children. The title and the button's label come already worded
 * from the caller, while the notice is looked up here during render.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { Image } from '@/platform/image'
import readingFox from '../../assets/course-exit/bookmark-fox.png'
import { AppButton } from './AppButton'
import { BrandIcon, type BrandIconName } from './BrandIcon'
import { Text } from './Text'
import { nativeVisualTokens } from './tokens/nativeVisualTokens'

export type UnfinishedPageProps = {
  title: string
  /**
   * Hidden from screen readers, so the title has to make sense without it.
   */
  icon: BrandIconName
  /** What can be done here all the same. */
  action?: { label: string; onPress: () => void }
  /**
   * Drawn last, under the button, in the same centred column.
   */
  children?: ReactNode
}

/** Stands where a page will be. It promises nothing and pretends nothing. */
export function UnfinishedPage({ title, icon, action, children }: UnfinishedPageProps) {
  // The result is unused, but t is a plain function and cannot make a component render again by
  // itself; only a hook can.
  useTranslation()
  return (
    <View className="flex-1 items-center justify-center gap-3 px-6 py-8">
      <View className="size-36" aria-hidden>
        <Image source={readingFox} fit="contain" style={StyleSheet.absoluteFill} />
      </View>
      <View className="mt-2 flex-row items-center gap-2">
        <BrandIcon
          name={icon}
          size={nativeVisualTokens.iconSize.nav}
          className="text-action"
          aria-hidden
        />
        <Text typography="subheading" weight="bold" role="heading">
          {title}
        </Text>
      </View>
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
