/*
 * Draws the bubble, its tail and a small moving icon, and passes a press on to the caller. One
 * phase is made here and shared by the halo and the icon, so they breathe together; with reduced
 * motion it is null and both hold a fixed pose. The label goes through TextWithWord, which needs
 * `word` exactly as the label spells it.
 */
import { Animated, Pressable, View } from 'react-native'
import { boxShadow } from '@/ui/boxShadow'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { LIVE_TRIAL_LAYOUT as LAYOUT } from '../liveTrialLayout'
import { TextWithWord } from '../TextWithWord'
import { glide, useCuePhase } from './cueMotion'
import type { CuePhase } from './cueMotion'
import { Halo } from './Halo'

type CalloutProps = {
  variant: 'horizontal' | 'subtitle-tap'
  label: string
  /** The one that the label names. */
  word: string
  tailDirection: 'up' | 'down'
  /**
   * A share of the bubble's width. At 30% of a bubble 200 wide, the tail's middle sits at 60, as
   * half its size is taken off again.
   */
  tailAlignLeftPct?: `${number}%`
  onPress: () => void
}

const { calloutBorderWidth: BORDER, calloutTailSize: TAIL } = LAYOUT
/**
 * Puts the middle of the square half a unit outside the bubble's edge. Were the tail 10 wide, this
 * would be -5.5.
 */
const TAIL_OUT = -(TAIL / 2 + 0.5)
/** A turned square, of which only the two outer sides have a border. */
const TAILS = {
  up: { top: TAIL_OUT, borderTopWidth: BORDER, borderLeftWidth: BORDER },
  down: { bottom: TAIL_OUT, borderBottomWidth: BORDER, borderRightWidth: BORDER },
}

/** A speech bubble that points at the control to use next. Pressing it does the same. */
export function InSituAnchoredCallout({
  variant,
  label,
  word,
  tailDirection,
  tailAlignLeftPct = '50%',
  onPress,
}: CalloutProps) {
  const phase = useCuePhase(LAYOUT.breathPeriodMs)
  const shadow = boxShadow(useThemeColor('shadow-ink'), {
    shadowOffset: LAYOUT.calloutShadowOffset,
    shadowOpacity: LAYOUT.calloutShadowOpacity,
    shadowRadius: LAYOUT.calloutShadowRadius,
  })
  // The order is the stacking: halo behind, then the bubble, then the tail, whose fill hides the
  // bubble's border where they meet. The press event is dropped, so `onPress` gets no argument.
  return (
    <Pressable
      role="button"
      testID={`magic-trial-callout-${variant}`}
      onPress={() => onPress()}
      className={cn('max-w-full self-center', tailDirection === 'up' && 'mt-1.5')}
    >
      <Halo phase={phase} radius={LAYOUT.calloutRadius} />
      <View
        className="flex-row items-center gap-1.5 border-action bg-whisper-surface px-3 py-1.5"
        style={{ borderWidth: BORDER, borderRadius: LAYOUT.calloutRadius, boxShadow: shadow }}
      >
        {variant === 'horizontal' ? <GlidingChevron phase={phase} /> : <TapDot phase={phase} />}
        <TextWithWord
          typography="caption"
          weight="semibold"
          numberOfLines={1}
          className="shrink"
          text={label}
          word={word}
        />
      </View>
      {/* In a view as wide as the bubble: a phone would take the share of the room around that. */}
      <View className="absolute inset-0">
        <View
          className="absolute border-action bg-whisper-surface"
          style={{
            ...TAILS[tailDirection],
            left: tailAlignLeftPct,
            marginLeft: -TAIL / 2,
            width: TAIL,
            height: TAIL,
            borderRadius: LAYOUT.calloutTailRadius,
            transform: [{ rotate: '45deg' }],
          }}
        />
      </View>
    </Pressable>
  )
}

/**
 * Swings from 0.3 of `glidePx` right of its place to 0.7 left of it; holding still, it rests at
 * 0.35 left.
 */
const GlidingChevron = ({ phase }: { phase: CuePhase }) => (
  <Animated.View style={{ transform: [{ translateX: glide(phase) }] }}>
    <BrandIcon
      name="nav.chevron-left"
      size={nativeVisualTokens.iconScale.micro}
      weight="bold"
      className="text-action"
    />
  </Animated.View>
)

/**
 * With 4 units to a spacing step the box is 14 wide, so a reach of -2 leaves a halo of 10, and
 * radius 5 makes it round.
 */
const TapDot = ({ phase }: { phase: CuePhase }) => (
  <View className="size-3.5 items-center justify-center">
    <Halo phase={phase} radius={5} reach={-2} growth={LAYOUT.tapDotScaleDelta} />
    <View className="size-2 rounded-full bg-action" />
  </View>
)
