import { use } from 'react'
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import Animated, { FadeIn } from 'react-native-reanimated'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from './BrandIcon'
import { cn } from './classNames'
import { leaveToWindow, ModalFocus } from './ModalFocus'
import { SheetHandle } from './SheetHandle'
import { Text } from './Text'
import { nativeVisualTokens } from './tokens/nativeVisualTokens'
import { useBackKey } from './useBackKey'

export type PanelProps = {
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

/**
 * A panel over what else stands in a window. That window has to close it first when the system asks for
 * its own closing: no other hears of that.
 */
export function Panel({ label, ...panel }: PanelProps) {
  useBackKey(true, panel.onClose)
  return (
    <ModalFocus
      role="dialog"
      aria-modal
      aria-label={label}
      className="absolute inset-0"
      onEscape={leaveToWindow}
      onAccessibilityEscape={panel.onClose}
    >
      {/* Inside, because a browser gives no focus to what is fading in. */}
      <Animated.View entering={FadeIn} style={StyleSheet.absoluteFill}>
        <PanelSurface {...panel} />
      </Animated.View>
    </ModalFocus>
  )
}

/** The panel itself, at the bottom of the dimmed screen. */
export function PanelSurface(props: Omit<PanelProps, 'label'>) {
  const { scrimLabel, onClose, testID, className, children } = props
  const bottomInset = use(SafeAreaInsetsContext)?.bottom ?? 0
  return (
    // Without `z-0`, a phone puts the last child below this view, and no touch reaches it.
    <View className="z-0 flex-1 justify-end bg-media-scrim">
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
    </View>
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
