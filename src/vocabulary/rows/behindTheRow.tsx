import { memo } from 'react'
import { StyleSheet, View, type PressableProps } from 'react-native'
import Animated, { useAnimatedStyle, type SharedValue } from 'react-native-reanimated'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { statusWidth, manageWidth, cueSize, cueIcon, actionIcon } = nativeVisualTokens.wordSwipe
const HIDDEN_SCALE = 0.7

type StatusCueProps = {
  drag: SharedValue<number>
  targetKnown: boolean
  label: string
  reduced: boolean
}

/** Says what letting go of a swipe to the left will do. */
export const StatusCue = memo(function StatusCue({
  drag,
  targetKnown,
  label,
  reduced,
}: StatusCueProps) {
  const reveal = useReveal(drag, -statusWidth)
  const turn = useAnimatedStyle(() => {
    const angle = reduced ? 0 : -180 * (1 - revealed(drag.get(), -statusWidth))
    return { transform: [{ rotate: `${angle}deg` }] }
  })
  return (
    <Animated.View aria-hidden style={[styles.cue, reveal]}>
      <Animated.View style={turn}>
        <View
          className={cn(
            'items-center justify-center rounded-full',
            targetKnown ? 'bg-known-soft' : 'bg-learning-soft',
          )}
          style={styles.circle}
        >
          <BrandIcon
            name={targetKnown ? 'state.check' : 'action.reset'}
            size={cueIcon}
            className={targetKnown ? 'text-known' : 'text-learning'}
          />
        </View>
      </Animated.View>
      <Text typography="micro" weight="medium" numberOfLines={1} className="text-ink-secondary">
        {label}
      </Text>
    </Animated.View>
  )
})

type ManagementPanelProps = Pick<PressableProps, 'onPressIn' | 'onPressMove'> & {
  drag: SharedValue<number>
  isOpen: boolean
  onPress: () => void
}

export function ManagementPanel({ drag, isOpen, ...press }: ManagementPanelProps) {
  const reveal = useReveal(drag, manageWidth)
  return (
    <Animated.View
      aria-hidden={!isOpen}
      style={[styles.panel, { pointerEvents: isOpen ? 'auto' : 'none' }, reveal]}
    >
      <Control
        {...press}
        aria-label={t('加入词集')}
        tabIndex={isOpen ? 0 : -1}
        className="flex-1 items-center justify-center gap-0.5 px-1"
      >
        <BrandIcon name="vocab.bookmark" size={actionIcon} className="text-learning" aria-hidden />
        <Text typography="caption" weight="medium" className="text-center text-learning">
          {t('加入词集')}
        </Text>
      </Control>
    </Animated.View>
  )
}

/** From 0 at rest to 1 at the offset `full`. */
function revealed(offset: number, full: number): number {
  'worklet'
  return Math.min(1, Math.max(0, offset / full))
}

function useReveal(drag: SharedValue<number>, full: number) {
  return useAnimatedStyle(() => {
    const opacity = revealed(drag.get(), full)
    return { opacity, transform: [{ scale: HIDDEN_SCALE + (1 - HIDDEN_SCALE) * opacity }] }
  })
}

const styles = StyleSheet.create({
  cue: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    width: statusWidth,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    pointerEvents: 'none',
  },
  circle: { width: cueSize, height: cueSize },
  panel: { position: 'absolute', top: 0, bottom: 0, left: 0, width: manageWidth },
})
