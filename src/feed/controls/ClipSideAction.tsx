import { memo, useEffect, useRef, useState } from 'react'
import type { ReactNode } from 'react'
import { Animated, Pressable, View } from 'react-native'
import { useNativeDriver } from '@/platform/animation-driver'
import { reducedMotion } from '@/platform/reduced-motion'
import { AwaitingIndicator } from '@/ui/AwaitingIndicator'
import { BrandIcon } from '@/ui/BrandIcon'
import type { BrandIconName, BrandIconProps } from '@/ui/BrandIcon'
import { pressOpacity, toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { ACTION_BAR, barPressStyle, useFeedScreenTier } from './screenTier'

export type ClipSideActionProps = {
  icon?: BrandIconName
  /** Also what a screen reader says. */
  label: string
  /** The action's state is on: saved, mastered. */
  active?: boolean
  disabled?: boolean
  onPress?: () => void
  /** Something is under way: a waiting sign takes the icon's place. */
  busy?: boolean
  /** "known" turns an active action green on a light page. */
  tone?: 'default' | 'known'
  emphasis?: 'default' | 'primary'
  /** Drawn in place of the icon. It moves by itself, so the action doesn't pop. */
  iconContent?: ReactNode
  /** Drawn beneath the icon. */
  iconOverlay?: ReactNode
  /** A hint that belongs to the button and stands before it. */
  accessory?: ReactNode
  iconWeight?: BrandIconProps['weight']
}

const { mediaSideAction, mediaActionShadow, iconSize, motion, clipActionBar } = nativeVisualTokens

/** One of the actions beside a playing clip. */
export const ClipSideAction = memo(function ClipSideAction({
  accessory,
  ...action
}: ClipSideActionProps) {
  const light = useClipLightBackdrop()
  const button = light ? <BarAction {...action} /> : <RailAction {...action} />
  if (!accessory) return button
  return (
    <View
      className={cn('pointer-events-box-none items-center', light && 'flex-row overflow-visible')}
    >
      {accessory}
      {button}
    </View>
  )
})

type ActionProps = Omit<ClipSideActionProps, 'accessory'>

/** Over the picture: the icon above its label. */
function RailAction(props: ActionProps) {
  const { label, active = false, disabled = false, iconContent, iconOverlay } = props
  const compact = useFeedScreenTier() === 'compact'
  const scale = usePop(active, iconContent)
  const shadow = { ...mediaActionShadow, textShadowColor: useThemeColor('media-action-shadow') }
  return (
    <Pressable
      {...accessibilityOf(props)}
      hitSlop={mediaSideAction.hitSlop}
      // White on a pale part of the picture needs more than the label's own thin shadow.
      className="items-center web:drop-shadow-[0_0_3px_#00000080]"
      style={mediaSideAction.container}
    >
      {({ pressed }) => (
        <>
          <Animated.View
            style={[
              compact ? mediaSideAction.iconFrameCompact : mediaSideAction.iconFrame,
              {
                alignItems: 'center',
                justifyContent: 'center',
                opacity: pressOpacity({ pressed, disabled: disabled && !active }),
                transform: [{ scale }],
              },
            ]}
          >
            {iconOverlay}
            <ActionIcon
              {...props}
              size={iconSize.sideAction}
              color={active ? 'text-clip-saved' : 'text-media-foreground'}
              media
            />
          </Animated.View>
          {/* Wider than the button, so that no language loses the end of a word. */}
          <View className="-mx-4 max-w-20">
            <Text
              weight="semibold"
              numberOfLines={1}
              className="text-center text-media-foreground"
              style={[compact ? mediaSideAction.labelCompact : mediaSideAction.label, shadow]}
            >
              {label}
            </Text>
          </View>
        </>
      )}
    </Pressable>
  )
}

/** On a light page: the icon beside its label. */
function BarAction(props: ActionProps) {
  const { label, active = false, disabled = false, iconContent, iconOverlay } = props
  const { tone = 'default', emphasis = 'default' } = props
  const bar = ACTION_BAR[useFeedScreenTier()]
  const scale = usePop(active, iconContent)
  const known = tone === 'known' && active
  const color = known
    ? 'text-known-text'
    : emphasis === 'primary'
      ? 'text-ink'
      : 'text-ink-secondary'
  return (
    <Pressable
      {...accessibilityOf(props)}
      hitSlop={clipActionBar.hitSlop}
      className="flex-row items-center overflow-visible"
      style={({ pressed }) => [
        { height: bar.height, gap: bar.gap },
        barPressStyle({ pressed, disabled: disabled && !active }),
      ]}
    >
      <Animated.View
        style={{
          width: bar.iconSize,
          height: bar.iconSize,
          alignItems: 'center',
          justifyContent: 'center',
          overflow: 'visible',
          transform: [{ scale }],
        }}
      >
        {iconOverlay}
        <ActionIcon {...props} size={bar.iconSize} color={color} />
      </Animated.View>
      <Text
        weight={known || emphasis === 'primary' ? 'semibold' : 'medium'}
        numberOfLines={1}
        className={color}
        style={bar.label}
      >
        {label}
      </Text>
    </Pressable>
  )
}

type ActionIconProps = Pick<ActionProps, 'icon' | 'busy' | 'iconContent' | 'iconWeight'> & {
  size: number
  /** A text colour class. */
  color: string
  media?: boolean
}

function ActionIcon(props: ActionIconProps) {
  const { icon, busy, iconContent, iconWeight, size, color, media } = props
  if (busy) {
    return (
      <View style={{ width: size, height: size }}>
        <AwaitingIndicator media={media} />
      </View>
    )
  }
  return (
    iconContent ??
    (icon && (
      <BrandIcon name={icon} size={size} weight={iconWeight} className={color} aria-hidden />
    ))
  )
}

function accessibilityOf({ label, active = false, disabled = false, busy, onPress }: ActionProps) {
  return {
    role: 'button',
    'aria-label': label,
    ...toggledState(active),
    'aria-disabled': disabled,
    'aria-busy': busy ?? false,
    disabled,
    onPress,
  } as const
}

/** The icon's scale: it pops when the action is turned on or off, and never when it is first seen. */
function usePop(active: boolean, iconContent: ReactNode): Animated.Value {
  const [scale] = useState(() => new Animated.Value(1))
  const seen = useRef(active)
  useEffect(() => {
    if (seen.current === active) return
    seen.current = active
    let cancelled = false
    const pop = Animated.sequence([
      Animated.timing(scale, {
        toValue: motion.sideActionPopScale,
        duration: motion.sideActionPopMs,
        useNativeDriver,
      }),
      Animated.spring(scale, { toValue: 1, useNativeDriver }),
    ])
    reducedMotion.read().then(
      (reduced) => {
        if (!cancelled && !reduced && !iconContent) pop.start()
      },
      () => {},
    )
    return () => {
      cancelled = true
      pop.stop()
      scale.setValue(1)
    }
  }, [active, iconContent, scale])
  return scale
}
