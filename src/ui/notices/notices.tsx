/*
 * Shows failures and other messages, some with an action to press. FieldError, InlineNotice and
 * StatusNotice give their text to useAnnouncement as well as marking it as a live region, while
 * MediaFailure relies on its alert role alone. InlineNotice leaves its errors to FieldError, both
 * to draw and to announce. An action is a plain object that is spread into NoticeLink or
 * NoticeButton as its props.
 */
import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import type { ViewProps } from 'react-native'
import { BrandIcon } from '@/ui/BrandIcon'
import type { BrandIconName } from '@/ui/BrandIcon'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useAnnouncement } from '@/ui/useAnnouncement'

const { notice } = nativeVisualTokens

/**
 * The field names must stay those of the props of NoticeLink and NoticeButton, because actions are
 * spread into them.
 */
export type NoticeAction = { label: string; onPress: () => void; disabled?: boolean }

/**
 * Hidden from screen readers, as the text beside it carries the message. A dialog gets its own
 * size and colour.
 */
export function NoticeAlertIcon({ dialog = false }: { dialog?: boolean }) {
  return (
    <BrandIcon
      name="result.warning"
      size={dialog ? notice.dialogIcon : notice.fieldIcon}
      className={dialog ? 'text-learning' : 'text-notice-danger'}
      aria-hidden
    />
  )
}

/**
 * A disabled link is told by its grey text alone: pressOpacity isn't given the disabled state, so
 * it doesn't fade as well.
 */
export function NoticeLink({ label, onPress, disabled = false }: NoticeAction) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      className="min-h-notice-touch justify-center"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    >
      <Text
        typography="detail"
        weight="semibold"
        className={disabled ? 'text-ink-secondary' : 'text-learning'}
      >
        {label}
      </Text>
    </Pressable>
  )
}

/** A face on a lip. Pressed, it sinks onto the lip. */
export function NoticeButton({
  label,
  onPress,
  disabled = false,
  outline = false,
}: NoticeAction & { outline?: boolean }) {
  // The margin lets the lip's colour show at the top and sides of the face as a thin frame.
  // Disabled wins over outline: with both set, the face is bg-fill and has no frame.
  const framed = outline && !disabled
  // The Pressable's own background is the lip, kept in sight by its bottom padding, and the View
  // inside is the face. A press moves the face down by buttonLip, and overflow-hidden cuts off
  // what would stick out. The face takes no touches itself, so they go to the Pressable. A
  // disabled button also reports itself as busy.
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      aria-busy={disabled}
      disabled={disabled}
      onPress={onPress}
      className={cn(
        'min-h-notice-action overflow-hidden rounded-group pb-notice-lip',
        disabled || outline ? 'bg-rule' : 'bg-learning',
      )}
    >
      {({ pressed }) => (
        <View
          className={cn(
            'flex-1 items-center justify-center rounded-group px-4 py-2',
            disabled ? 'bg-fill' : outline ? 'bg-canvas' : 'bg-action',
            framed && 'mx-0.5 mt-0.5',
          )}
          style={{
            pointerEvents: 'none',
            transform: [{ translateY: pressed && !disabled ? notice.buttonLip : 0 }],
          }}
        >
          <Text
            typography="label"
            weight="bold"
            className={cn(
              'text-center',
              disabled ? 'text-ink-secondary' : outline ? 'text-ink' : 'text-action-foreground',
            )}
          >
            {label}
          </Text>
        </View>
      )}
    </Pressable>
  )
}

export function FieldError({
  children,
  className,
  ...rest
}: ViewProps & { children?: ReactNode; className?: string }) {
  // Any caller that draws its text through this component must not announce it too, or it would be
  // said twice.
  useAnnouncement(children)
  return (
    <View {...rest} className={cn('flex-row items-center gap-1.5', className)}>
      <NoticeAlertIcon />
      <Text
        typography="detail"
        className="flex-1 text-notice-danger"
        role="alert"
        aria-live="polite"
      >
        {children}
      </Text>
    </View>
  )
}

export function InlineNotice({
  children,
  tone = 'error',
  className,
  action,
}: {
  children?: ReactNode
  tone?: 'error' | 'success' | 'info'
  className?: string
  /** Offered beside errors only. */
  action?: NoticeAction
}) {
  // Stands before the branch because hooks have to run in the same order on every render, even if
  // the tone changes.
  useAnnouncement(tone === 'error' ? undefined : children) // an error's text speaks for itself
  if (tone === 'error') {
    return (
      <View className={cn('rounded-notice bg-fill px-4 py-3', className)}>
        <FieldError>{children}</FieldError>
        {action && (
          <View className="items-start">
            <NoticeLink {...action} />
          </View>
        )}
      </View>
    )
  }
  // From here on the tone is 'success' or 'info', and info takes the neutral colours.
  const succeeded = tone === 'success'
  return (
    <View
      className={cn('rounded-group px-4 py-3', succeeded ? 'bg-known-soft' : 'bg-fill', className)}
    >
      <Text
        typography="detail"
        className={succeeded ? 'text-known-text' : 'text-ink'}
        aria-live="polite"
      >
        {children}
      </Text>
    </View>
  )
}

export function StatusNotice({
  label,
  icon,
  action,
  className,
}: {
  label: string
  icon: BrandIconName
  action?: NoticeAction
  className?: string
}) {
  // The label is the whole message for a screen reader, since the icon is hidden from it.
  useAnnouncement(label)
  return (
    <View
      className={cn(
        'min-h-12 flex-row flex-wrap content-center items-center gap-x-2.5 gap-y-1 bg-fill px-4 py-1',
        className,
      )}
    >
      <BrandIcon name={icon} size={notice.statusIcon} className="text-ink" aria-hidden />
      <Text typography="detail" weight="semibold" className="min-w-0 flex-1" aria-live="polite">
        {label}
      </Text>
      {action && <NoticeLink {...action} />}
    </View>
  )
}

/** Lies over media that can't be shown. What lies under it can still be touched beside the texts. */
export function MediaFailure({ title, retry }: { title: string; retry?: NoticeAction }) {
  // Lies absolutely on all four edges of its parent, so the parent has to bring its own height.
  // "outline" comes after the spread and so holds for whatever action is passed; a disabled one
  // still gets the disabled look.
  return (
    <View className="pointer-events-box-none absolute inset-0 items-center justify-center gap-2.5 rounded-notice bg-fill">
      <Text typography="detail" weight="bold" className="text-center" role="alert">
        {title}
      </Text>
      {retry && <NoticeButton {...retry} outline />}
    </View>
  )
}
