import { Pressable, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { MEMORY_LADDER_MOTION } from '@/learning/recall/memoryLadderMotion'
import { cueLevelForTier, resolveRecallCueVisibility } from '@/learning/recall/recallCues'
import { BrandIcon } from '@/ui/BrandIcon'
import { CourseAction } from '@/ui/CourseActionButton'
import { COURSE_FEEDBACK } from '@/ui/courseFeedback'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { RecallSubtitle } from './RecallSubtitle'
import type { RecallPartProps } from './useRecallPage'

const { visibleOpacity, hiddenOpacity } = nativeVisualTokens.clipSurface

/** Of the buttons at the bottom of a page, on both sides of a question. */
export const DOCK_INSETS = {
  paddingHorizontal: COURSE_FEEDBACK.side,
  paddingBottom: COURSE_FEEDBACK.bottom,
}

type QuestionCueProps = RecallPartProps & { peeking: boolean; onPeek: () => void }

/** The help that a word of its tier still gets: its sentence, or a way to ask for that. */
export function QuestionCue({ page, view, peeking, onPeek }: QuestionCueProps) {
  const { exposed, tier, transcript } = view
  const cue = resolveRecallCueVisibility(cueLevelForTier(tier), { exposed, peeking })
  // The panel that covers it has the sentence too.
  if (exposed) return null
  return (
    <View className="pointer-events-box-none min-h-0 flex-1 justify-end gap-1">
      {cue.showSubtitle && (
        <RecallSubtitle key={page.item.task.id} transcript={transcript} showRuby={cue.showRuby} />
      )}
      {cue.allowSubtitlePeek && <PeekControl peeking={peeking} onPress={onPeek} />}
    </View>
  )
}

function PeekControl({ peeking, onPress }: { peeking: boolean; onPress: () => void }) {
  useTranslation()
  const label = peeking ? t('收起字幕') : t('字幕')
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={8}
      onPress={onPress}
      className="min-h-7 flex-row items-center gap-1.5 self-center rounded-full bg-sheet px-3"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    >
      <BrandIcon
        name={peeking ? 'vocab.hidden' : 'vocab.visible'}
        size={16}
        className="text-ink-secondary"
        aria-hidden
      />
      <Text typography="footnote" weight="medium" className="text-ink-secondary">
        {label}
      </Text>
    </Pressable>
  )
}

type AnswerDockProps = Pick<RecallPartProps, 'view'> & { onHeight: (height: number) => void }

/** Under the answer's panel it keeps its place, so that nothing above it moves. */
export function AnswerDock({ view: { exposed, locked, judge }, onHeight }: AnswerDockProps) {
  useTranslation()
  const disabled = locked || exposed
  return (
    <View
      aria-hidden={exposed}
      className="absolute inset-x-0 bottom-0 flex-row gap-3"
      style={{
        ...DOCK_INSETS,
        paddingTop: MEMORY_LADDER_MOTION.revealedGap,
        opacity: exposed ? hiddenOpacity : visibleOpacity,
        pointerEvents: exposed ? 'none' : 'auto',
      }}
      onLayout={({ nativeEvent }) => onHeight(nativeEvent.layout.height)}
    >
      <View className="flex-1">
        <CourseAction
          label={t('不认识')}
          tone="secondary"
          disabled={disabled}
          onPress={() => judge(false)}
        />
      </View>
      <View className="flex-1">
        <CourseAction
          label={t('认识')}
          tone="correct"
          disabled={disabled}
          onPress={() => judge(true)}
        />
      </View>
    </View>
  )
}
