/*
 * Lays out a whole settings screen: the header on top, and below it the content, which makes room
 * for the keyboard and scrolls unless told not to.
 */
import type { ReactNode } from 'react'
import { KeyboardAvoidingView, ScrollView } from 'react-native'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { cn } from '@/ui/classNames'
import { SettingsHeader } from './SettingsHeader'
import type { SettingsHeaderProps } from './SettingsHeader'

/**
 * "legacy" is left out because the page derives it from the surface.
 */
export type SettingsPageProps = Omit<SettingsHeaderProps, 'legacy'> & {
  /**
   * If false, the children are placed as they are, without the page margins, gaps and padding that
   * the scrolling container adds.
   */
  scroll?: boolean
  /** "canvas" is the older, flat look. */
  surface?: 'sheet' | 'canvas'
  children?: ReactNode
}

export function SettingsPage({
  scroll = true,
  surface = 'sheet',
  children,
  ...header
}: SettingsPageProps) {
  // One flag for background and header, so that the two looks can't mix.
  const flat = surface === 'canvas'
  return (
    <SafeAreaView className={cn('flex-1', flat ? 'bg-canvas' : 'bg-sheet')}>
      <SettingsHeader {...header} legacy={flat} />
      <KeyboardAvoidingView behavior="padding" className="flex-1">
        {scroll ? (
          <ScrollView
            className="flex-1"
            contentContainerClassName="mx-page gap-6 py-4"
            showsVerticalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
          >
            {children}
          </ScrollView>
        ) : (
          children
        )}
      </KeyboardAvoidingView>
    </SafeAreaView>
  )
}
