/*
 * Draws the two swipe cues that lie over a clip: a pill to press at the bottom and a shimmer at
 * the right edge. Both are built from a darkening Feather and a row of Chevrons, which the UPWARDS
 * and LEFTWARDS tables describe. The exported cues only decide whether to show; the phase is made
 * in an inner component, so a hidden cue runs no animation. One phase per cue drives all its
 * moving pieces.
 */
import { Animated, Pressable, StyleSheet, View } from 'react-native'
import Svg, { Defs, G, LinearGradient, Path, Rect, Stop } from 'react-native-svg'
import { BrandIcon } from '@/ui/BrandIcon'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { LIVE_TRIAL_LAYOUT as LAYOUT } from '../liveTrialLayout'
import { glide, ripple, useCuePhase } from './cueMotion'
import type { CuePhase } from './cueMotion'
import { Halo } from './Halo'

type VerticalCueProps = { label: string; onPress: () => void }
/**
 * Hiding unmounts the cue instead of making it transparent, so it can't be pressed while hidden.
 */
type Hideable = { hidden?: boolean }

/** Each in the order in which they light up, with their opacities when they hold still. */
const UPWARDS = {
  box: { width: 22, height: 14 },
  lag: 0.22,
  still: [0.48, 0.92],
  // Index 0 starts at y 12 and index 1 at 6.5, so the lower one lights up first. Their tips reach
  // 7.5 and 2, within the box of 14.
  path: (index: number) => `M5 ${12 - 5.5 * index} l6 -4.5 l6 4.5`,
  outline: 0,
}
/**
 * The lag sets the wave: a chevron is brightest half a period after its own start, here at 0.5,
 * 0.68 and 0.86 of the period.
 */
const LEFTWARDS: typeof UPWARDS = {
  box: { width: 28, height: 30 },
  lag: 0.18,
  still: [0.36, 0.64, 0.96],
  // Starts at x 23, 16 and 9 with tips at 17, 10 and 3, so the light runs from right to left.
  path: (index) => `M${23 - 7 * index} 6 l-6 9 l6 9`,
  outline: 0.32,
}

/** Along the bottom of a clip: swipe up. */
export const InSituVerticalSwipeCue = ({ hidden, ...cue }: VerticalCueProps & Hideable) =>
  hidden ? null : <VerticalCue {...cue} />

/** Along the right edge of a clip: swipe left. It takes no touches. */
export const RightEdgeSwipeShimmer = ({ hidden }: Hideable) => (hidden ? null : <Shimmer />)

/**
 * The outer view lets touches through to the clip, and the pill with its chevrons takes them. The
 * halo sits in a view of its own around the pill, so it does not spread behind the chevrons.
 */
function VerticalCue({ label, onPress }: VerticalCueProps) {
  const phase = useCuePhase(LAYOUT.breathPeriodMs)
  return (
    <View
      className="pointer-events-box-none absolute inset-x-0 bottom-0 items-center justify-end pb-2.5"
      style={{ height: LAYOUT.edgeFeatherDepth }}
    >
      <Feather id="inSituFadeUp" x2={0} y2={1} opacity={0.58} />
      <Pressable
        role="button"
        testID="magic-trial-swipe-cue"
        onPress={() => onPress()}
        className="items-center gap-1.5"
      >
        <Chevrons phase={phase} {...UPWARDS} />
        <View>
          <Halo phase={phase} radius={999} />
          <View
            className="flex-row items-center gap-1.5 rounded-full border-action bg-media-scrim px-3 py-1.5"
            style={{ borderWidth: LAYOUT.videoPillBorderWidth }}
          >
            <Animated.View style={{ transform: [{ translateY: glide(phase) }] }}>
              <BrandIcon
                name="action.send"
                size={nativeVisualTokens.iconScale.micro}
                className="text-action"
              />
            </Animated.View>
            <Text typography="caption" weight="semibold" className="text-media-foreground">
              {label}
            </Text>
          </View>
        </View>
      </Pressable>
    </View>
  )
}

/**
 * Runs on the wave period, not on the breath of the other cues. Hidden from screen readers, as it
 * has no words and no action.
 */
function Shimmer() {
  const phase = useCuePhase(LAYOUT.wavePeriodMs)
  return (
    <View
      aria-hidden
      testID="magic-trial-shimmer"
      className="pointer-events-none absolute inset-y-0 right-0 items-end justify-center pr-2.5"
      style={{ width: LAYOUT.rightFeatherDepth }}
    >
      <Feather id="inSituFadeLeft" x2={1} y2={0} opacity={0.44} />
      <Chevrons phase={phase} {...LEFTWARDS} />
    </View>
  )
}

/**
 * The gradient starts at the top left corner, and `x2` and `y2` give its direction: 0 and 1 darken
 * downwards, 1 and 0 to the right. `opacity` is that of the far end. The fill finds the gradient
 * by `id`, which a browser looks up in the whole document, so differing gradients need differing
 * ids.
 */
type FeatherProps = { id: string; x2: number; y2: number; opacity: number }

/** Darkens the picture towards its edge, so that a cue can be read on any clip. */
function Feather({ opacity, ...gradient }: FeatherProps) {
  const color = useThemeColor('overlay-backdrop')
  return (
    <View aria-hidden className="pointer-events-none absolute inset-0">
      <Svg width="100%" height="100%">
        <Defs>
          <LinearGradient x1={0} y1={0} {...gradient}>
            <Stop offset={0} stopColor={color} stopOpacity={0} />
            <Stop offset={1} stopColor={color} stopOpacity={opacity} />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${gradient.id})`} />
      </Svg>
    </View>
  )
}

/**
 * There are as many chevrons as `still` has entries, so its length must suit the box. `ripple`
 * needs a real phase, hence the fixed opacities when it is null. The dark stroke comes first so
 * that it lies under the light one; an outline of 0 leaves it unseen.
 */
function Chevrons({ phase, box, lag, still, path, outline }: typeof UPWARDS & { phase: CuePhase }) {
  const [light, dark] = [useThemeColor('media-foreground'), useThemeColor('overlay-backdrop')]
  return (
    <View aria-hidden style={box}>
      {still.map((opacity, index) => (
        <Animated.View
          key={index}
          style={[
            StyleSheet.absoluteFill,
            { opacity: phase ? ripple(phase, index * lag) : opacity },
          ]}
        >
          <Svg {...box}>
            <G fill="none" strokeLinecap="round" strokeLinejoin="round">
              <Path
                d={path(index)}
                stroke={dark}
                strokeWidth={LAYOUT.chevronHaloWidth}
                opacity={outline}
              />
              <Path d={path(index)} stroke={light} strokeWidth={LAYOUT.chevronStrokeWidth} />
            </G>
          </Svg>
        </Animated.View>
      ))}
    </View>
  )
}
