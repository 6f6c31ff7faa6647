import { memo, useMemo } from 'react'
import { Pressable, useWindowDimensions, View } from 'react-native'
import { toggledState } from '@/ui/pressFeedback'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { SubtitleChunk } from './japaneseSubtitleChunks'
import { JapaneseToken } from './JapaneseToken'
import {
  isTappable,
  showsReadings,
  subtitleHintKey,
  subtitleWordGroups,
  subtitleWordMarks,
  type PlayingTone,
  type SubtitleMarks,
  type SubtitleWordItem,
  type SubtitleWordMarks,
} from './subtitleLine'
import { japaneseSubtitlePresentation, type JapaneseSubtitleLayout } from './subtitlePresentation'
import type { SubtitleSelection } from './subtitleSelection'
import { subtitleTargetSegments } from './subtitleTarget'
import { useBalancedRows } from './useBalancedRows'

const { targetAccentClearance } = nativeVisualTokens.audioSequence
const NO_IDS: ReadonlySet<string> = new Set()

export type JapaneseSubtitleProps = {
  chunks: readonly SubtitleChunk[]
  /** The key of the selected word. */
  selectedKey?: string
  /** The key of the token that was tapped in it. */
  focusedKey?: string
  playingTokenIds?: readonly string[]
  playingTone?: PlayingTone
  showTargets?: boolean
  singleLine?: boolean
  tierIndex?: number
  large?: boolean
  hintSubtitleTap?: boolean
  onSelect?: (selection: SubtitleSelection) => void
}

/** An analysed line with its readings. It breaks only where Japanese may. */
export function JapaneseSubtitle({
  chunks,
  selectedKey,
  focusedKey,
  playingTokenIds,
  playingTone = 'clip',
  showTargets = true,
  singleLine = false,
  tierIndex = 0,
  large = false,
  hintSubtitleTap = false,
  onSelect,
}: JapaneseSubtitleProps) {
  const { fontScale } = useWindowDimensions()
  const layout = useMemo(
    () => japaneseSubtitlePresentation(fontScale, { singleLine, tierIndex, large }),
    [fontScale, singleLine, tierIndex, large],
  )
  const { groups, showsRuby, targetKeys } = useMemo(() => {
    const targets = showTargets ? subtitleTargetSegments(chunks) : []
    return {
      groups: subtitleWordGroups(chunks),
      showsRuby: showsReadings(chunks),
      targetKeys: new Set(targets.flatMap(({ tokenKeys }) => tokenKeys)),
    }
  }, [chunks, showTargets])
  const rows = useBalancedRows(groups, layout, (group) => group[0]!.gapBefore)
  const marks = { targetKeys, selectedKey, playingIds: new Set(playingTokenIds), playingTone }
  const hintKey = hintSubtitleTap && onSelect ? subtitleHintKey(chunks) : undefined
  const line = { ...marks, layout, showsRuby, focusedKey, hintKey, onSelect }

  return (
    <View
      ref={rows.ref}
      onLayout={rows.onLayout}
      testID="subtitle-line"
      className="pointer-events-box-none"
      style={[layout.paragraph, { paddingHorizontal: rows.inset }]}
    >
      {groups.map((group) => (
        <WordGroup
          key={group[0]?.word.key}
          {...line}
          group={group}
          playingIds={sounds(group, marks) ? marks.playingIds : NO_IDS}
        />
      ))}
    </View>
  )
}

const sounds = (group: readonly SubtitleWordItem[], marks: SubtitleMarks) =>
  group.some(({ word }) => subtitleWordMarks(word, marks).tokens.some(({ isPlaying }) => isPlaying))

type LineProps = Pick<JapaneseSubtitleProps, 'focusedKey' | 'onSelect'> & {
  layout: JapaneseSubtitleLayout
  showsRuby: boolean
  playingTone: PlayingTone
  hintKey: string | undefined
}

type WordGroupProps = LineProps & SubtitleMarks & { group: readonly SubtitleWordItem[] }

/** A group that is silent hears nothing of the others' sounding, and so isn't drawn again. */
const WordGroup = memo(function WordGroup({ group, ...line }: WordGroupProps) {
  return (
    <View className="shrink-0 flex-row">
      {group.map((item) => (
        <Word key={item.word.key} {...item} {...line} marks={subtitleWordMarks(item.word, line)} />
      ))}
    </View>
  )
})

type WordProps = SubtitleWordItem & LineProps & { marks: SubtitleWordMarks }

function Word(props: WordProps) {
  const { word, marks, layout, showsRuby, playingTone, onSelect } = props
  const margins = {
    marginLeft: props.gapBefore ? layout.chunkGapHalf : 0,
    marginRight: props.gapAfter ? layout.chunkGapHalf : 0,
  }
  return (
    <View className="flex-row" style={[layout.word, margins]}>
      <WordMark {...{ marks, layout, showsRuby }} />
      {word.tokens.map((token, index) => {
        const drawn = (
          <JapaneseToken
            key={token.key}
            {...marks.tokens[index]!}
            {...{ token, layout, showsRuby, playingTone }}
            isSelected={marks.isSelected}
            shimmers={token.key === props.hintKey}
          />
        )
        if (!onSelect || !isTappable(word, token)) return drawn
        return (
          <Pressable
            key={token.key}
            role="button"
            aria-label={token.literal}
            {...toggledState(props.focusedKey === token.key)}
            onPress={() => onSelect(token.selection)}
          >
            {drawn}
          </Pressable>
        )
      })}
    </View>
  )
}

/** The box behind a word that is selected, or is being spoken in standard pronunciation. */
function WordMark({ marks, layout, showsRuby }: Pick<WordProps, 'marks' | 'layout' | 'showsRuby'>) {
  const top = (showsRuby ? layout.annotationBox.height : 0) + 1
  if (marks.isSelected) {
    return (
      <View
        testID="subtitle-selection"
        className={
          marks.isTarget
            ? 'border-action bg-subtitle-target-selected-fill'
            : 'border-ink bg-subtitle-selected-fill'
        }
        style={[layout.markBox, { top, borderWidth: layout.selectionBorderWidth }]}
      />
    )
  }
  if (!marks.hasSpeechFocus) return null
  const bottom = marks.isTarget ? layout.targetAccentHeight + targetAccentClearance : 0
  return (
    <View
      testID="subtitle-speech-focus"
      className="bg-audio-cue-soft"
      style={[layout.markBox, { top, bottom }]}
    />
  )
}
