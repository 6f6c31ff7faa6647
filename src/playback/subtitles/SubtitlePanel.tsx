import { createContext, Fragment, memo, use, useEffect, useMemo, type ReactNode } from 'react'
import { useWindowDimensions, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { whenLaidOut } from '@/platform/laid-out-view'
import { cn } from '@/ui/classNames'
import { feedScreenTier } from '@/ui/clip-geometry/clipGeometry'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { FittedLine } from './FittedLine'
import { JapaneseSubtitle, type JapaneseSubtitleProps } from './JapaneseSubtitle'
import { japaneseSubtitleChunks } from './japaneseSubtitleChunks'
import { Literal } from './RubyText'
import { SentenceSpeechButton, type SentenceSpeechStatus } from './SentenceSpeechButton'
import { SubtitleFooterAction } from './SubtitleFooterAction'
import { showsReadings } from './subtitleLine'
import {
  japaneseSubtitlePresentation,
  subtitleTierCount,
  type JapaneseSubtitleLayout,
} from './subtitlePresentation'
import { SubtitleUnitLine } from './SubtitleUnitLine'
import { hasReadings } from './subtitleUnits'
import { useSubtitleFit } from './useSubtitleFit'
import { useSubtitleFrame, type SubtitleFrameListeners } from './useSubtitleFrame'

const { audioSequence, clipActionBar, mediaSideAction, subtitle } = nativeVisualTokens

/** The sentence with its translation, the sentence alone, or nothing. */
export type SubtitleMode = 'bilingual' | 'target' | 'none'

/** "spotlight" while the sentence is spoken in standard pronunciation, or is being loaded for it. */
export type AudioHighlight = {
  mode: 'normal' | 'spotlight'
  tokenIds: readonly string[] | null
  loading: boolean
}

export type SubtitlePanelProps = Omit<JapaneseSubtitleProps, 'chunks' | 'playingTone' | 'large'> &
  SubtitleFrameListeners & {
    transcript: ClipTranscript
    mode: SubtitleMode
    /** A line under the sentence. */
    reading?: string
    /** Fills the room that it is given, in the largest type that fits. */
    autoFit?: boolean
    transparentSurface?: boolean
    audioHighlight?: AudioHighlight
    onSpeakSentence?: () => void
    /** Offered when even the smallest type doesn't fit. */
    onExpand?: () => void
  }

const PlayingTokenIds = createContext<readonly string[] | undefined>(undefined)

/** The tokens that sound change several times a second. They go past the panel, to its sentence. */
export function SubtitlePanel({ playingTokenIds, ...panel }: SubtitlePanelProps) {
  return (
    <PlayingTokenIds value={playingTokenIds}>
      <Panel {...panel} />
    </PlayingTokenIds>
  )
}

const Panel = memo(function Panel(props: SubtitlePanelProps) {
  const { transcript, mode, reading, autoFit, singleLine, onSpeakSentence, onExpand } = props
  useTranslation()
  const { layout, large, overflowed, frameRef, contentRef, onLayout } = usePanelLayout(props)
  const { ref: cardRef, report, select } = useSubtitleFrame(props)
  const window = useWindowDimensions()
  useEffect(
    () => whenLaidOut(cardRef.current, report),
    [cardRef, report, window, layout, overflowed, mode],
  )

  const clear = useClipLightBackdrop() || props.transparentSurface === true
  const speech = speechStatus(props.audioHighlight)
  const offersSpeech = onSpeakSentence !== undefined || speech !== 'idle'
  const expands = overflowed && onExpand !== undefined
  const translation = mode === 'bilingual' && transcript.supportTranslation
  const Row = singleLine ? FittedLine : Fragment

  const chunks = japaneseSubtitleChunks(transcript)
  const sentence = (
    <Sentence
      {...props}
      {...{ chunks, layout, large }}
      tierIndex={layout.tierIndex}
      playingTone={speech === 'idle' ? 'clip' : 'tts'}
      onSelect={select}
    />
  )

  return (
    <View
      ref={frameRef}
      onLayout={onLayout}
      className={cn('pointer-events-box-none w-full', autoFit && 'min-h-0 flex-1')}
    >
      {mode !== 'none' && (
        <View
          ref={cardRef}
          testID="subtitle-card"
          onLayout={report}
          className={cn(
            'pointer-events-box-none min-h-0 w-full shrink overflow-hidden rounded-subtitle px-3',
            !clear && 'bg-subtitle-surface',
            expands && 'grow',
          )}
          style={{ paddingVertical: layout.cardPaddingVertical }}
        >
          <View className={cn('pointer-events-box-none', expands && 'flex-1 overflow-hidden')}>
            <View
              ref={contentRef}
              onLayout={onLayout}
              className="pointer-events-box-none"
              style={{ gap: layout.sectionGap }}
            >
              {offersSpeech && !singleLine && !overflowed ? (
                <SpokenSentence
                  {...{ layout, speech, onSpeakSentence }}
                  showsRuby={chunks?.length ? showsReadings(chunks) : hasReadings(transcript)}
                >
                  {sentence}
                </SpokenSentence>
              ) : (
                <Row>{sentence}</Row>
              )}
              {reading ? (
                <Row>
                  <Literal className="text-subtitle-reading" style={layout.annotation}>
                    {reading}
                  </Literal>
                </Row>
              ) : null}
              {translation ? (
                <Row>
                  <Text
                    allowFontScaling={false}
                    selectable={false}
                    className="text-center text-ink-secondary"
                    style={layout.translation}
                  >
                    {translation}
                  </Text>
                </Row>
              ) : null}
            </View>
            {expands && <BottomFade clear={clear} />}
          </View>
          {expands && (
            <View className="flex-row items-center justify-center gap-3 border-t border-rule pt-1">
              {offersSpeech && (
                <SentenceSpeechButton
                  captioned
                  status={speech}
                  hitSlop={mediaSideAction.hitSlop}
                  style={{ minWidth: 32, minHeight: 28, flexShrink: 1 }}
                  onPress={onSpeakSentence}
                />
              )}
              <SubtitleFooterAction
                icon="nav.chevron-up"
                label={t('展开完整字幕')}
                className="min-h-7"
                onPress={onExpand}
              />
            </View>
          )}
        </View>
      )}
    </View>
  )
})

type SentenceProps = Omit<JapaneseSubtitleProps, 'chunks'> & {
  transcript: ClipTranscript
  chunks: ReturnType<typeof japaneseSubtitleChunks>
  layout: JapaneseSubtitleLayout
}

function Sentence({ chunks, ...props }: SentenceProps) {
  const line = { ...props, playingTokenIds: use(PlayingTokenIds) }
  return chunks?.length ? (
    <JapaneseSubtitle {...line} chunks={chunks} />
  ) : (
    <SubtitleUnitLine {...line} />
  )
}

function usePanelLayout({ transcript, mode, autoFit, singleLine, tierIndex }: SubtitlePanelProps) {
  const { width, height, fontScale } = useWindowDimensions()
  const large = !singleLine && feedScreenTier(width, height) === 'large'
  const { tier, ...fit } = useSubtitleFit({
    enabled: autoFit === true && !singleLine && tierIndex === undefined,
    contentKey: [transcript.targetText, transcript.supportTranslation, mode, fontScale, large].join(
      ':',
    ),
    tierCount: subtitleTierCount(large),
    paddingAt: (at) =>
      japaneseSubtitlePresentation(fontScale, { tierIndex: at, large }).cardPaddingVertical,
  })
  const layout = useMemo(
    () =>
      japaneseSubtitlePresentation(fontScale, { singleLine, tierIndex: tierIndex ?? tier, large }),
    [fontScale, singleLine, tierIndex, tier, large],
  )
  return { ...fit, layout, large }
}

function speechStatus(highlight: AudioHighlight | undefined): SentenceSpeechStatus {
  if (highlight?.mode !== 'spotlight') return 'idle'
  return highlight.loading ? 'loading' : 'speaking'
}

type SpokenSentenceProps = {
  layout: JapaneseSubtitleLayout
  showsRuby: boolean
  speech: SentenceSpeechStatus
  onSpeakSentence?: () => void
  children: ReactNode
}

/** The sentence beside its button. An empty slot on its other side keeps it centred. */
function SpokenSentence(props: SpokenSentenceProps) {
  const width = audioSequence.subtitleSpeakerSlotWidth
  const marginTop = props.showsRuby ? Math.round(props.layout.annotationBox.height / 2) : 0
  return (
    <View className="pointer-events-box-none flex-row items-center justify-center">
      <SentenceSpeechButton
        status={props.speech}
        hitSlop={clipActionBar.hitSlop}
        style={{ width, marginTop, minHeight: 44 }}
        onPress={props.onSpeakSentence}
      />
      <View className="pointer-events-box-none min-w-0 shrink">{props.children}</View>
      <View aria-hidden style={{ width, pointerEvents: 'none' }} />
    </View>
  )
}

function BottomFade({ clear }: { clear: boolean }) {
  const from = useThemeColor(clear ? 'clip-ground-clear' : 'subtitle-surface-clear')
  const to = useThemeColor(clear ? 'clip-ground' : 'subtitle-surface')
  return (
    <View
      className="pointer-events-none absolute inset-x-0 bottom-0"
      style={{
        height: subtitle.expandedSheet.fadeHeight,
        backgroundImage: `linear-gradient(to bottom, ${from} 0%, ${to} 92%)`,
      }}
    />
  )
}
