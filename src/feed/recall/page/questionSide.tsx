import { Pressable, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { MEMORY_LADDER_MOTION } from '@/learning/recall/memoryLadderMotion'
import { cueLevelForTier, resolveRecallCueVisibility } from '@/learning/recall/recallCues'
import { BrandIcon } from '@/ui/BrandIcon'
import { CourseAction } from '@/ui/CourseActionButton'
import { COURSE_FEEDBACK } from '@/ui/courseFeedback'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { DOCK_INSETS } from './dockInsets'
import { RecallSubtitle } from './RecallSubtitle'
import type { RecallPartProps } from './useRecallPage'

type QuestionCueProps = RecallPartProps & { peeking: boolean; onPeek: () => void }

/** The help that a word of its tier still gets: its sentence, or a way to ask for that. */
export function QuestionCue({ page, view, peeking, onPeek }: QuestionCueProps) {
  const { exposed, tier, transcript } = view
  const cue = resolveRecallCueVisibility(cueLevelForTier(tier), { exposed, peeking })
  // The panel that covers it has the sentence too.
  if (exposed) return null
  return (
    <View className="pointer-events-box-none -my-3 min-h-0 flex-1 justify-end gap-1">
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

/** Under the answer's panel only its place is kept, so that nothing above it moves. */
export function AnswerDock({ view: { exposed, locked, judge }, onHeight }: AnswerDockProps) {
  useTranslation()
  const answer = (label: string, recalled: boolean) => (
    <View className="flex-1">
      <CourseAction
        label={label}
        tone={recalled ? 'correct' : 'secondary'}
        disabled={locked}
        onPress={() => judge(recalled)}
      />
    </View>
  )
  return (
    <View
      className="pointer-events-box-none absolute inset-x-0 bottom-0"
      style={[DOCK_INSETS, { paddingTop: MEMORY_LADDER_MOTION.revealedGap }]}
      onLayout={({ nativeEvent }) => onHeight(nativeEvent.layout.height)}
    >
      <View
        className="pointer-events-box-none flex-row gap-3"
        style={{ height: COURSE_FEEDBACK.buttonHeight }}
      >
        {!exposed && answer(t('不认识'), false)}
        {!exposed && answer(t('认识'), true)}
      </View>
    </View>
  )
}
