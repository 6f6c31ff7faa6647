import { View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { Text } from '@/ui/Text'
import { editorialAccent } from '@/onboarding/shared/editorialFont'
import type { LaunchShowcaseClip } from './showcase'

type LaunchSubtitleFaceProps = { clip: LaunchShowcaseClip; locale: string; cardWidth: number }

const SENTENCE = { fontSize: 15.5, lineHeight: 21 }
const MEANING = { fontSize: 13, lineHeight: 17 }

export function LaunchSubtitleFace({ clip, locale, cardWidth }: LaunchSubtitleFaceProps) {
  return (
    <View className="justify-center gap-1 px-4" style={{ width: cardWidth }}>
      <Text language="ja" weight="bold" numberOfLines={1} className="text-center" style={SENTENCE}>
        {clip.sentenceBefore}
        <Text weight="bold" className="text-action underline" style={SENTENCE}>
          {clip.sentenceTarget}
        </Text>
        {clip.sentenceAfter}
      </Text>
      <Text
        typography="caption"
        weight="medium"
        numberOfLines={1}
        className="text-center text-ink-secondary"
        style={[MEANING, editorialAccent(locale)]}
      >
        {pickCopy(locale, clip.meaningEn, clip.meaningZh)}
      </Text>
    </View>
  )
}
