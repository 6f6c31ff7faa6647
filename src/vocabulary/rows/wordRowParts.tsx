import { ActivityIndicator, View } from 'react-native'
import type { StudyStatus, StudyWord } from '@/learning/study/reads/StudySnapshot'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

export const STATUS_FILLS: Record<StudyStatus, string> = {
  pending: 'bg-ink-tertiary',
  learned: 'bg-learning',
  mastered: 'bg-known',
}

export function StatusDot({ status, hidden = false }: { status: StudyStatus; hidden?: boolean }) {
  return (
    <View
      className={cn(
        'pointer-events-none ml-3 mr-4 size-2 rounded-full',
        !hidden && STATUS_FILLS[status],
      )}
    />
  )
}

export const RowDivider = () => (
  <View className="pointer-events-none absolute left-14 right-0 top-0 h-[0.5px] bg-rule" />
)

export function ReadingAndMeaning({
  word,
  reading,
  meaning,
}: Pick<StudyWord, 'word' | 'reading' | 'meaning'>) {
  return (
    <View className="flex-row flex-wrap gap-x-2">
      {reading !== '' && reading !== word && (
        <Text typography="caption" language="ja" className="text-ink-tertiary">
          {reading}
        </Text>
      )}
      <Text typography="caption" className="shrink text-ink-secondary">
        {meaning}
      </Text>
    </View>
  )
}

type SpeakerGlyphProps = {
  speaking: boolean
  loading: boolean
  loadingColor: 'learning' | 'action'
}

export function SpeakerGlyph({ speaking, loading, loadingColor }: SpeakerGlyphProps) {
  const color = useThemeColor(loadingColor)
  if (loading) return <ActivityIndicator size="small" color={color} aria-hidden />
  return (
    <BrandIcon
      name={speaking ? 'media.stop' : 'media.speak'}
      size={nativeVisualTokens.wordSwipe.speakerIcon}
      className={speaking ? 'text-learning' : 'text-ink-secondary'}
      aria-hidden
    />
  )
}
