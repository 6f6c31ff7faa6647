/*
 * Draws a settings screen's top bar: an optional back button, a one-line title and an optional
 * action. The buttons sit in two slots that report the width of their content to the header, and
 * the header gives both slots the larger width. That sets off a second render, which must not
 * change what is measured, or the two would chase each other. The legacy flag switches the look of
 * the bar and its buttons, not their behaviour.
 */
import {
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type ComponentRef,
  type ReactNode,
} from 'react'
import { Pressable, View } from 'react-native'
import { BrandIcon } from '@/ui/BrandIcon'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

export type SettingsAction = { label: string; onPress: () => void; disabled?: boolean }

export type SettingsHeaderProps = {
  title: string
  /** The title's language, if it isn't the interface's. */
  titleLanguage?: string
  /**
   * Read out by screen readers and never drawn, so it should be given whenever onBack is.
   */
  backLabel?: string
  /**
   * Without it there is no back button, but its slot still takes up the width of the action's, to
   * balance the title.
   */
  onBack?: () => void
  backDisabled?: boolean
  action?: SettingsAction
  /** The older, flat look. */
  legacy?: boolean
}

const RAISED = 'border-[0.5px] border-card-rim bg-canvas shadow-card'

export function SettingsHeader({
  title,
  titleLanguage,
  backLabel,
  onBack,
  backDisabled = false,
  action,
  legacy = false,
}: SettingsHeaderProps) {
  // Widths of the slots' content, not of the slots. With 40 on the left and 90 on the right, both
  // slots become 90. With neither button the maximum is 0, which turns into undefined and sets no
  // width.
  const [widths, setWidths] = useState({ left: 0, right: 0 })
  // Both slots get the width of the wider one, so that the title stands in the middle of the
  // screen.
  const slotWidth = Math.max(widths.left, widths.right) || undefined
  // Both slots may report before the next render, so each update starts from the latest state and
  // keeps the other side. An unchanged width returns the same object, which lets React skip the
  // render and ends the round of measuring.
  const measure = (side: 'left' | 'right') => (width: number) =>
    setWidths((now) => (now[side] === width ? now : { ...now, [side]: width }))
  return (
    <View
      className={cn(
        'min-h-navigation-height flex-row items-center px-navigation-inset',
        legacy && 'border-b-[0.5px] border-rule',
      )}
    >
      <Slot side="left" width={slotWidth} onMeasure={measure('left')}>
        {onBack && (
          <Pressable
            role="button"
            aria-label={backLabel}
            aria-disabled={backDisabled}
            disabled={backDisabled}
            onPress={onBack}
            className={cn(
              'size-navigation-action items-center justify-center',
              !legacy && ['rounded-full', RAISED],
            )}
            style={({ pressed }) => ({
              opacity: pressOpacity({ pressed, disabled: backDisabled }),
            })}
          >
            <BrandIcon
              name={legacy ? 'nav.back' : 'nav.chevron-left'}
              weight={legacy ? 'regular' : 'bold'}
              size={nativeVisualTokens.navigation.iconSize}
              className="text-ink"
              aria-hidden
            />
          </Pressable>
        )}
      </Slot>
      <Text
        typography="title"
        weight="bold"
        role="heading"
        language={titleLanguage}
        numberOfLines={1}
        className="flex-1 text-center"
      >
        {title}
      </Text>
      <Slot side="right" width={slotWidth} onMeasure={measure('right')}>
        {action && (
          <Pressable
            role="button"
            aria-label={action.label}
            aria-disabled={action.disabled ?? false}
            disabled={action.disabled}
            onPress={action.onPress}
            className={cn(
              'justify-center',
              legacy
                ? 'min-h-navigation-action px-2'
                : ['h-navigation-action rounded-full px-4', RAISED],
            )}
            style={{ opacity: pressOpacity({ disabled: action.disabled }) }}
          >
            <Text
              typography="detail"
              weight="semibold"
              className="text-action-text"
              numberOfLines={1}
            >
              {action.label}
            </Text>
          </Pressable>
        )}
      </Slot>
    </View>
  )
}

/**
 * The outer View takes the shared width and the inner one is measured. Because the outer one
 * aligns its child to an edge instead of stretching it, the inner one keeps its natural width.
 * Measuring the outer one would feed the shared width back in, and the slots could never shrink
 * again.
 */
function Slot({
  side,
  width,
  onMeasure,
  children,
}: {
  side: 'left' | 'right'
  width?: number
  onMeasure: (width: number) => void
  children: ReactNode
}) {
  const content = useRef<ComponentRef<typeof View>>(null)
  // An effect event sees the latest onMeasure, so the layout effect below can do without
  // dependencies and run just on mount. Later changes of size arrive through onLayout.
  const measure = useEffectEvent(() =>
    onMeasure(content.current?.getBoundingClientRect().width ?? 0),
  )
  // Before the first frame, or the title would be seen to move to the middle.
  useLayoutEffect(() => measure(), [])
  return (
    <View className={side === 'left' ? 'items-start' : 'items-end'} style={{ width }}>
      <View
        ref={content}
        onLayout={({ nativeEvent: { layout } }) => {
          // In a browser, whatever is on a screen below another one has no size.
          if (layout.width > 0 || !children) onMeasure(layout.width)
        }}
      >
        {children}
      </View>
    </View>
  )
}
