import { memo, useEffect, useState } from 'react'
import { Animated, View } from 'react-native'
import { useNativeDriver } from '@/platform/animation-driver'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'
import type { SubtitleToken } from './japaneseSubtitleChunks'
import { inWholeLine, literalColor, Literal, Ruby } from './RubyText'
import type { PlayingTone, SubtitleTokenMarks } from './subtitleLine'
import type { JapaneseSubtitleLayout } from './subtitlePresentation'

const { feedHints } = nativeVisualTokens

type JapaneseTokenProps = SubtitleTokenMarks & {
  token: SubtitleToken
  layout: JapaneseSubtitleLayout
  showsRuby: boolean
  isSelected: boolean
  playingTone: PlayingTone
  /** Lights up once, to show that it can be tapped. */
  shimmers: boolean
}

export const JapaneseToken = memo(function JapaneseToken(props: JapaneseTokenProps) {
  const { token, layout, showsRuby, isTarget, isSelected, isPlaying } = props
  const sounds = isPlaying ? props.playingTone : undefined
  const isLight = props.isFunctionWord && !isTarget && !isSelected && !isPlaying
  return (
    <View style={layout.token}>
      {props.shimmers && (
        <TapShimmer layout={layout} top={showsRuby ? layout.annotationBox.height : 0} />
      )}
      {showsRuby && <Ruby reading={token.reading} {...{ layout, isTarget, sounds }} />}
      <View style={layout.literalBox}>
        <Literal
          className={isLight ? 'text-subtitle-functor' : literalColor(sounds)}
          style={inWholeLine(
            isTarget ? layout.literalTarget : isLight ? layout.literalFunctor : layout.literal,
          )}
        >
          {token.literal}
        </Literal>
      </View>
      {isTarget && (
        <View
          testID="subtitle-target-accent"
          className="absolute inset-x-0 bottom-0 bg-action"
          style={{ height: layout.targetAccentHeight, borderRadius: layout.targetAccentRadius }}
        />
      )}
    </View>
  )
})

function TapShimmer({ layout, top }: { layout: JapaneseSubtitleLayout; top: number }) {
  const backgroundColor = useThemeColor('subtitle-target-selected-fill')
  const still = useReducedMotion({ assumed: true })
  const [opacity] = useState(() => new Animated.Value(0))
  useEffect(() => {
    if (still) return
    const fade = (toValue: number, duration: number) =>
      Animated.timing(opacity, { toValue, duration, useNativeDriver })
    const shimmer = Animated.sequence([
      Animated.delay(feedHints.tokenShimmerDelayMs),
      fade(feedHints.tokenShimmerPeakOpacity, feedHints.tokenShimmerInMs),
      fade(0, feedHints.tokenShimmerOutMs),
    ])
    shimmer.start()
    return () => {
      shimmer.stop()
      opacity.setValue(0)
    }
  }, [still, opacity])
  return (
    <Animated.View
      testID="subtitle-tap-hint"
      style={[layout.markBox, { top, backgroundColor, opacity }]}
    />
  )
}
