import { use } from 'react'
import type { ReactNode } from 'react'
import { Modal, Pressable, View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from './BrandIcon'
import { ModalFocus } from './ModalFocus'
import { Text } from './Text'
import { nativeVisualTokens } from './tokens/nativeVisualTokens'

/** Rises from the bottom over a dimmed screen. Every way out only asks the caller to close it. */
export function ModalPanel({
  visible,
  title,
  description,
  onClose,
  children,
}: {
  visible: boolean
  title: string
  description?: string
  onClose: () => void
  children?: ReactNode
}) {
  useTranslation()
  const bottomInset = use(SafeAreaInsetsContext)?.bottom ?? 0
  return (
    <Modal
      visible={visible}
      transparent
      animationType="fade"
      presentationStyle="overFullScreen"
      onRequestClose={onClose}
      aria-label={title}
    >
      <ModalFocus active={visible} className="flex-1 justify-end bg-media-scrim">
        <Pressable
          role="button"
          aria-label={t('关闭弹层')}
          onPress={onClose}
          className="absolute inset-0"
        />
        <View
          className="w-full gap-4 rounded-t-sheet bg-sheet px-5 pt-2.5"
          style={{ paddingBottom: Math.max(bottomInset, 14) + 4 }}
        >
          <View className="h-sheet-indicator-height w-sheet-indicator-width self-center rounded-full bg-rule" />
          <View className="flex-row items-start justify-between gap-3">
            <View className="flex-1 gap-1 pt-1">
              <Text typography="subheading" weight="bold" role="heading">
                {title}
              </Text>
              {description !== undefined && (
                <Text typography="body" className="text-ink-secondary">
                  {description}
                </Text>
              )}
            </View>
            <Pressable
              role="button"
              aria-label={t('关闭')}
              onPress={onClose}
              className="-mr-2 size-11 items-center justify-center rounded-full active:bg-fill"
            >
              <BrandIcon
                name="nav.close"
                size={nativeVisualTokens.wordDetail.headerIconSize}
                className="text-ink-secondary"
                aria-hidden
              />
            </Pressable>
          </View>
          {children}
        </View>
      </ModalFocus>
    </Modal>
  )
}
