import { View, type TextStyle } from 'react-native'
import { fonts } from '@/platform/fonts'
import { Text, type TextProps } from '@/ui/Text'
import type { PlayingTone } from './subtitleLine'
import type { JapaneseSubtitleLayout } from './subtitlePresentation'

/** Japanese text whose style has the system's font scale in it already. */
export function Literal(props: TextProps) {
  return <Text language="ja" allowFontScaling={false} selectable={false} {...props} />
}

/** How high the packaged Japanese face is, in type sizes. */
const FACE_HEIGHT = 1.45

/**
 * For a text of one line. Phones cut off what leaves it, and our lines are lower than the face. This one
 * holds the whole face, and takes no more room.
 */
export function inWholeLine<Style extends TextStyle & { fontSize: number; lineHeight: number }>(
  style: Style,
): Style {
  if (!fonts.japanese) return style
  const lineHeight = Math.max(style.lineHeight, FACE_HEIGHT * style.fontSize)
  return { ...style, lineHeight, marginVertical: (style.lineHeight - lineHeight) / 2 }
}

export function literalColor(sounds: PlayingTone | undefined): string {
  if (!sounds) return 'text-subtitle-ink'
  return sounds === 'tts' ? 'text-audio-cue-ink' : 'text-subtitle-playing'
}

type RubyProps = {
  reading: string | undefined
  layout: JapaneseSubtitleLayout
  isTarget: boolean
  sounds: PlayingTone | undefined
}

/** The row above a literal. It is there without a reading too, so that all stand on one line. */
export function Ruby({ reading, layout, isTarget, sounds }: RubyProps) {
  const quiet = isTarget ? 'text-ink-secondary' : 'text-subtitle-reading'
  return (
    <View style={[layout.annotationBox, layout.rubyOffset]}>
      <Literal
        className={sounds === 'tts' ? 'text-audio-cue' : quiet}
        style={inWholeLine(layout.annotation)}
      >
        {reading?.trim() || ' '}
      </Literal>
    </View>
  )
}
