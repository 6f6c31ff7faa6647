import { memo, useMemo } from 'react'
import { Pressable, View } from 'react-native'
import type { ClipTranscript, TranscriptToken } from '@/learning/content/ClipTranscript'
import { cn } from '@/ui/classNames'
import { toggledState } from '@/ui/pressFeedback'
import type { JapaneseSubtitleProps } from './JapaneseSubtitle'
import { inWholeLine, Literal, literalColor, Ruby } from './RubyText'
import type { PlayingTone } from './subtitleLine'
import type { JapaneseSubtitleLayout } from './subtitlePresentation'
import { subtitleSelectionOpensCard, wordSelection } from './subtitleSelection'
import { hasReadings, rubySegments, subtitleUnitGroups } from './subtitleUnits'
import { useBalancedRows } from './useBalancedRows'

type SubtitleUnitLineProps = Omit<JapaneseSubtitleProps, 'chunks'> & {
  transcript: ClipTranscript
  layout: JapaneseSubtitleLayout
}

/** A line that wasn't analysed: the words that can be learned, and plain text between them. */
export function SubtitleUnitLine(props: SubtitleUnitLineProps) {
  const { transcript, layout, singleLine, showTargets = true, onSelect } = props
  const groups = useMemo(() => subtitleUnitGroups(transcript), [transcript])
  const showsRuby = hasReadings(transcript)
  const rows = useBalancedRows(groups, layout)
  // Plain text has no row of readings and no underline, yet stands on one line with the words.
  const plainStyle = {
    lineHeight: layout.literalBox.height,
    marginTop: showsRuby ? layout.annotationBox.height : 0,
    flexShrink: 1,
  }
  return (
    <View
      ref={rows.ref}
      onLayout={rows.onLayout}
      testID="subtitle-line"
      className="pointer-events-box-none"
      style={[layout.paragraph, { paddingHorizontal: rows.inset }]}
    >
      {groups.map((group) => (
        <View
          key={group[0]?.key}
          className={cn('flex-row items-start', !singleLine && 'max-w-full')}
        >
          {group.map((unit) =>
            unit.kind === 'text' ? (
              <Literal
                key={unit.key}
                numberOfLines={singleLine ? 1 : undefined}
                className="text-subtitle-ink"
                style={[layout.literal, plainStyle]}
              >
                {unit.text}
              </Literal>
            ) : (
              <SubtitleWordView
                key={unit.key}
                word={unit.word}
                sentence={transcript.targetText}
                isTarget={showTargets && unit.word.isTarget}
                isSelected={props.selectedKey === unit.key}
                sounds={props.playingTokenIds?.includes(unit.key) ? props.playingTone : undefined}
                {...{ layout, showsRuby, onSelect }}
              />
            ),
          )}
        </View>
      ))}
    </View>
  )
}

type SubtitleWordViewProps = Pick<SubtitleUnitLineProps, 'layout' | 'onSelect'> & {
  word: TranscriptToken
  sentence: string
  showsRuby: boolean
  isTarget: boolean
  isSelected: boolean
  sounds: PlayingTone | undefined
}

const SubtitleWordView = memo(function SubtitleWordView(props: SubtitleWordViewProps) {
  const { word, layout, isTarget, isSelected, sounds, onSelect } = props
  const drawn = (
    <View className={cn('flex-row border-b-2', isTarget ? 'border-action' : 'border-transparent')}>
      {rubySegments(word).map(({ base, reading }, index) => (
        <View key={index} style={layout.token}>
          {props.showsRuby && <Ruby {...{ reading, layout, isTarget, sounds }} />}
          <View
            className={sounds === 'tts' ? 'rounded-thumb bg-audio-cue-soft' : undefined}
            style={layout.literalBox}
          >
            <Literal
              className={literalColor(sounds)}
              style={inWholeLine(isTarget ? layout.literalTarget : layout.literal)}
            >
              {base}
            </Literal>
          </View>
        </View>
      ))}
    </View>
  )
  const selection = wordSelection(word, props.sentence)
  if (!onSelect || !word.identityId || !subtitleSelectionOpensCard(selection)) return drawn
  return (
    <Pressable
      role="button"
      aria-label={word.surface}
      {...toggledState(isSelected)}
      onPress={() => onSelect(selection)}
      className="min-h-11"
    >
      {isSelected && (
        <View className="absolute inset-0 rounded-thumb border border-action bg-action-soft" />
      )}
      {drawn}
    </Pressable>
  )
})
