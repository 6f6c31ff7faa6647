import type { ReactNode } from 'react'
import { ActivityIndicator, Pressable, View } from 'react-native'
import { pressOpacity } from '@/ui/pressFeedback'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import { useThemeColor } from '@/ui/theme/activeTheme'

type GateDialogProps = {
  testID?: string
  /** What a screen reader calls it. */
  label: string
  /** Only as wide as what it holds. */
  compact?: boolean
  children: ReactNode
}

/** A card over the whole window, for what has to be settled before the application goes on. */
export function GateDialog({ testID, label, compact = false, children }: GateDialogProps) {
  return (
    <SafeAreaView
      testID={testID}
      className="absolute inset-0 items-center justify-center bg-overlay-backdrop/45"
      accessibilityViewIsModal
    >
      <View
        role="dialog"
        aria-label={label}
        className={cn(
          'max-w-full overflow-hidden rounded-notice-dialog border-[0.5px] border-card-rim bg-sheet',
          !compact && 'w-confirmation-dialog',
        )}
      >
        {children}
      </View>
    </SafeAreaView>
  )
}

type GateDialogActionProps = {
  label: string
  onPress: () => void
  /** The action is still running. */
  busy?: boolean
  /** The action has succeeded. */
  done?: boolean
}

/** A button across the whole card, under a thin rule. */
export function GateDialogAction({ label, onPress, busy, done }: GateDialogActionProps) {
  return (
    <>
      <View className="h-dialog-rule bg-rule" />
      <Pressable
        role="button"
        aria-label={label}
        aria-disabled={busy}
        disabled={busy}
        onPress={onPress}
        className="min-h-dialog-action flex-row items-center justify-center gap-2 px-4 py-3"
        style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
      >
        {busy && <BusyIndicator />}
        <Text
          typography="label"
          weight="semibold"
          className={cn('text-center', done ? 'text-known-text' : 'text-action-text')}
        >
          {label}
        </Text>
      </Pressable>
    </>
  )
}

type DialogChoiceProps = {
  label: string
  /** The name for screen readers, if it says more than the label. */
  spokenLabel?: string
  primary?: boolean
  onPress: () => void
}

/** One of two buttons side by side at the foot of a card. */
export function DialogChoice({ label, spokenLabel = label, primary, onPress }: DialogChoiceProps) {
  return (
    <Pressable
      role="button"
      aria-label={spokenLabel}
      onPress={onPress}
      className="min-h-dialog-action flex-1 items-center justify-center px-3 py-3"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    >
      <Text
        typography="body"
        weight={primary ? 'semibold' : 'regular'}
        numberOfLines={1}
        className={primary ? 'text-action-text' : 'text-ink-secondary'}
      >
        {label}
      </Text>
    </Pressable>
  )
}

const BusyIndicator = () => (
  <ActivityIndicator aria-hidden size="small" color={useThemeColor('action')} />
)
