import { useEffect, useState } from 'react'
import { Animated, View } from 'react-native'
import { useNativeDriver } from '@/platform/animation-driver'
import { useThemeColor } from './theme/activeTheme'
import { nativeVisualTokens } from './tokens/nativeVisualTokens'
import { useReducedMotion } from './useReducedMotion'

const {
  waveBarWidth,
  waveBarGap,
  waveBarRadius,
  waveBarHeightsSm,
  waveBarHeightsMd,
  waveCycleMs,
  waveStaggerMs,
  waveMinScale,
  waveMaxScale,
} = nativeVisualTokens.audioSequence

const AT_REST = [waveMinScale, waveMaxScale, waveMaxScale, waveMinScale]

export type AudioWaveBarsProps = {
  /** Over the picture. */
  media?: boolean
  active?: boolean
  size?: 'sm' | 'md'
}

/** Bars that rise and fall while something is being said. */
export function AudioWaveBars({ media = false, active = true, size = 'sm' }: AudioWaveBarsProps) {
  const color = useThemeColor(media ? 'media-foreground' : 'audio-cue')
  const still = useReducedMotion({ assumed: false }) || !active
  const [scales] = useState(() =>
    [waveMinScale, waveMaxScale, waveMinScale, waveMaxScale].map((at) => new Animated.Value(at)),
  )
  useEffect(() => {
    if (still) {
      scales.forEach((scale, index) => scale.setValue(AT_REST[index] ?? waveMinScale))
      return
    }
    const move = (scale: Animated.Value, toValue: number) =>
      Animated.timing(scale, { toValue, duration: waveCycleMs, useNativeDriver })
    // The wait is part of each round, so the bars never fall into step.
    const loops = scales.map((scale, index) =>
      Animated.loop(
        Animated.sequence([
          Animated.delay(index * waveStaggerMs),
          move(scale, waveMaxScale),
          move(scale, waveMinScale),
        ]),
      ),
    )
    for (const loop of loops) loop.start()
    return () => {
      for (const loop of loops) loop.stop()
    }
  }, [still, scales])

  const heights = size === 'md' ? waveBarHeightsMd : waveBarHeightsSm
  return (
    <View
      aria-hidden
      testID="audio-wave-bars"
      className="flex-row items-center"
      style={{ gap: waveBarGap, height: Math.max(...heights), pointerEvents: 'none' }}
    >
      {scales.map((scale, index) => (
        <Animated.View
          key={index}
          style={{
            width: waveBarWidth,
            height: heights[index],
            borderRadius: waveBarRadius,
            backgroundColor: color,
            transform: [{ scaleY: scale }],
          }}
        />
      ))}
    </View>
  )
}
