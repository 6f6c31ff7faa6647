import { useEffect, useState } from 'react'
import { useWindowDimensions, View } from 'react-native'
import Animated, {
  cancelAnimation,
  interpolate,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import Svg, { Defs, Image, LinearGradient, Rect, Stop } from 'react-native-svg'
import creek from '../../../assets/vocabulary/header-creek.png'
import { useActiveTheme, useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useDrawingId } from '@/ui/useDrawingId'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { cardWords } from './cardWords'
import { headerGeometry } from './headerGeometry'
import { StudyingFox } from './StudyingFox'

export type VocabularyHeaderArtProps = {
  /** The screen is shown. */
  active: boolean
  topInset: number
  /** A few of the learner's words, for the fox's cards. */
  words: readonly string[]
}

const { creekOpacity, rippleMs, rippleOpacity } = nativeVisualTokens.vocabularyArtwork
const GLINT_SHIFT = 8

/** A fox that goes through its word cards by a creek. It fills the box that it is put in. */
export function VocabularyHeaderArt({ active, topInset, words }: VocabularyHeaderArtProps) {
  const [measuredHeight, setMeasuredHeight] = useState(0)
  const windowWidth = useWindowDimensions().width
  const geometry = headerGeometry({ windowWidth, topInset, measuredHeight })
  const moving = !useReducedMotion({ assumed: true }) && active
  return (
    <View
      aria-hidden
      className="pointer-events-none absolute inset-0 overflow-hidden"
      onLayout={({ nativeEvent }) => setMeasuredHeight(nativeEvent.layout.height)}
    >
      <Creek {...geometry} />
      <Glint top={geometry.glintTop} moving={moving} />
      <StudyingFox width={geometry.foxWidth} words={cardWords(words)} moving={moving} />
    </View>
  )
}

function Creek({ landscape, veil }: ReturnType<typeof headerGeometry>) {
  const gradient = useDrawingId()
  const page = useThemeColor('sheet')
  const opacity = creekOpacity[useActiveTheme()]
  return (
    <View className="absolute inset-x-0" style={landscape}>
      <Svg width="100%" height="100%" viewBox="0 0 100 100" preserveAspectRatio="none">
        <Defs>
          <LinearGradient id={gradient} x1="0" y1="0" x2="0" y2="1">
            {veil.map((stop, index) => (
              <Stop key={index} offset={stop.offset} stopColor={page} stopOpacity={stop.opacity} />
            ))}
          </LinearGradient>
        </Defs>
        <Image href={creek} width={100} height={100} preserveAspectRatio="none" opacity={opacity} />
        <Rect width={100} height={100} fill={`url(#${gradient})`} />
      </Svg>
    </View>
  )
}

function Glint({ top, moving }: { top: number; moving: boolean }) {
  const clock = useSharedValue(0)
  useEffect(() => {
    if (!moving) return
    const towards = (end: number) => withTiming(end, { duration: rippleMs })
    // First to one end: a loop would begin each round where the glint happened to stop.
    clock.set(withSequence(towards(1), withRepeat(towards(0), -1, true)))
    return () => cancelAnimation(clock)
  }, [moving, clock])
  const drift = useAnimatedStyle(() => ({
    opacity: interpolate(clock.get(), [0, 1], rippleOpacity),
    transform: [{ translateX: interpolate(clock.get(), [0, 1], [-GLINT_SHIFT, GLINT_SHIFT]) }],
  }))
  return (
    <Animated.View style={[{ position: 'absolute', left: '63%', top }, drift]}>
      <View className="h-0.5 w-6 rounded-full bg-canvas" />
    </Animated.View>
  )
}
