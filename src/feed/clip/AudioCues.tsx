import type { ReactNode } from 'react'
import { ActivityIndicator, View } from 'react-native'
import { t, useTranslation, type SourceText } from '@/i18n/translator'
import type { Rectangle } from '@/ui/clip-geometry/clipGeometry'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

/** What the audio sequence has to show over the video. */
export type AudioVisual = {
  notice?: SourceText | null
  loading: boolean
  showVerifyCue: boolean
  /** From 0 to 1. */
  progress: number | null
}

const { videoCueBottom, videoProgressHeight } = nativeVisualTokens.audioSequence

export function AudioCues({ frame, visual }: { frame: Rectangle; visual: AudioVisual }) {
  const { notice, loading, showVerifyCue, progress } = visual
  if (!notice && !loading && !showVerifyCue && progress === null) return null
  return (
    <View className="pointer-events-none absolute overflow-hidden" style={frame}>
      <Cue {...visual} />
      {progress !== null && (
        <View
          className="absolute right-0 bottom-0 left-0 bg-media-scrim"
          style={{ height: videoProgressHeight }}
        >
          <View
            testID="clip-audio-progress"
            className="h-full bg-media-foreground"
            style={{ width: `${Math.round(progress * 100)}%` }}
          />
        </View>
      )}
    </View>
  )
}

function Cue({ notice, loading, showVerifyCue }: AudioVisual) {
  useTranslation()
  const color = useThemeColor('media-foreground')
  if (notice) return <Pill testID="clip-audio-notice" text={t(notice)} />
  if (loading) {
    return (
      <Pill testID="clip-audio-loading" text={t('标准发音加载中…')}>
        <ActivityIndicator size="small" color={color} aria-hidden />
      </Pill>
    )
  }
  return showVerifyCue && <Pill text={t('回听原片')} weight="semibold" />
}

type PillProps = {
  text: string
  weight?: 'medium' | 'semibold'
  testID?: string
  children?: ReactNode
}

const Pill = ({ text, weight = 'medium', testID, children }: PillProps) => (
  <View className="absolute right-4 left-4 items-center" style={{ bottom: videoCueBottom }}>
    <View
      testID={testID}
      className="max-w-full flex-row items-center gap-1.5 rounded-full bg-media-scrim px-3 py-1"
    >
      {children}
      <Text
        typography="caption"
        weight={weight}
        className="shrink text-center text-media-foreground"
        aria-live="polite"
      >
        {text}
      </Text>
    </View>
  </View>
)
