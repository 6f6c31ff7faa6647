import { use } from 'react'
import type { ReactNode } from 'react'
import { Modal, Pressable, View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from './BrandIcon'
import { cn } from './classNames'
import { ModalFocus } from './ModalFocus'
import { SheetHandle } from './SheetHandle'
import { Text } from './Text'
import { nativeVisualTokens } from './tokens/nativeVisualTokens'
import { useBackKey } from './useBackKey'

type PanelWindowProps = {
  visible: boolean
  /** What a screen reader calls it. */
  label: string
  /** Without one, a screen reader passes over the dimmed screen behind the panel. */
  scrimLabel?: string
  onClose: () => void
  testID?: string
  className?: string
  children?: ReactNode
}

const UNANNOUNCED = { 'aria-hidden': true, accessible: false } as const

/** A panel at the bottom of a dimmed screen. Every way out only asks the caller to close it. */
export function PanelWindow(props: PanelWindowProps) {
  const { visible, label, scrimLabel, onClose, testID, className, children } = props
  const bottomInset = use(SafeAreaInsetsContext)?.bottom ?? 0
  useBackKey(visible, onClose)
  return (
    <Modal
      visible={visible}
      transparent
      animationType="fade"
      presentationStyle="overFullScreen"
      onRequestClose={onClose}
      aria-label={label}
    >
      <ModalFocus
        active={visible}
        className="flex-1 justify-end bg-media-scrim"
        onAccessibilityEscape={onClose}
      >
        <View
          testID={testID}
          className={cn('w-full gap-4 rounded-t-sheet bg-sheet px-5 pt-2.5', className)}
          style={{ paddingBottom: Math.max(bottomInset, 14) + 4 }}
        >
          <SheetHandle />
          {children}
        </View>
        {/* Last, because a browser's modal window focuses the first thing that can have the focus. */}
        <Pressable
          {...(scrimLabel ? { role: 'button', 'aria-label': scrimLabel } : UNANNOUNCED)}
          tabIndex={-1}
          onPress={onClose}
          className="absolute inset-0 -z-10"
        />
      </ModalFocus>
    </Modal>
  )
}

/** A panel's title and its close button. The children stand under the title. */
export function PanelHeading(props: { title: string; onClose: () => void; children?: ReactNode }) {
  useTranslation()
  return (
    <View className="flex-row items-start justify-between gap-3">
      <View className="flex-1 gap-1 pt-1">
        <Text typography="subheading" weight="bold" role="heading">
          {props.title}
        </Text>
        {props.children}
      </View>
      <Pressable
        role="button"
        aria-label={t('关闭')}
        onPress={props.onClose}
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
  )
}
