import { View } from 'react-native'
import { Text, type TextProps } from '@/ui/Text'
import type { PlayingTone } from './subtitleLine'
import type { JapaneseSubtitleLayout } from './subtitlePresentation'

/** Japanese text whose style has the system's font scale in it already. */
export function Literal(props: TextProps) {
  return <Text language="ja" allowFontScaling={false} selectable={false} {...props} />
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
      <Literal className={sounds === 'tts' ? 'text-audio-cue' : quiet} style={layout.annotation}>
        {reading?.trim() || ' '}
      </Literal>
    </View>
  )
}
