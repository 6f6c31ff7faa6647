import { Pressable, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { MEMORY_LADDER_MOTION } from '@/learning/recall/memoryLadderMotion'
import type { MemoryTier } from '@/learning/recall/memoryTier'
import { cn } from '@/ui/classNames'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import {
  describeTier,
  ladderReading,
  outcomeTone,
  tierName,
  TOP_TIER,
  type LadderProps,
} from './ladderTexts'
import { MemorySegmentTrack, MemorySignalBars } from './rungs'
import { ringSizeOf, SingleSubjectFoxRing } from './SingleSubjectFoxRing'

/** Apart from the tiers' own names, so that a translation can be shorter here. */
const STAGES: Record<MemoryTier, () => string> = {
  0: () => t('未收录'),
  1: () => t('复习阶梯·初识'),
  2: () => t('复习阶梯·巩固'),
  3: () => t('复习阶梯·稳固'),
  4: () => t('复习阶梯·已掌握'),
}

/** Bars and the stage's name, beside the header of a question. */
export function MemorySignalHeaderMeter(props: LadderProps & { onPress?: () => void }) {
  useTranslation()
  const { outcome, onPress } = props
  const { shownTier, relearn, advance } = ladderReading(props)
  const stage = relearn ? t('需再记') : STAGES[shownTier]()
  const row = (
    <View
      className="flex-row items-center gap-1.5"
      style={{ maxWidth: MEMORY_LADDER_MOTION.signalHeaderMaxWidth }}
    >
      <MemorySignalBars tier={shownTier} relearn={relearn} animateAdvance={advance} />
      <StageLabel typography="caption" outcome={outcome} text={stage} />
    </View>
  )
  if (!onPress) {
    return (
      <View accessible role="img" aria-label={describeTier(shownTier, stage)}>
        {row}
      </View>
    )
  }
  return (
    <Pressable
      role="button"
      aria-label={t('词汇掌握度：{{stage}}，点击查看掌握规则', { stage })}
      hitSlop={12}
      onPress={() => onPress()}
      className="min-h-6 justify-center"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    >
      {row}
    </Pressable>
  )
}

export function MemoryLabeledTrackMeter(props: LadderProps) {
  useTranslation()
  const { shownTier, relearn } = ladderReading(props)
  const text = trackLabel(props)
  return (
    <View
      accessible
      role="img"
      aria-label={`${text} (${shownTier}/${TOP_TIER})`}
      className="items-start gap-1"
    >
      <StageLabel typography="micro" outcome={props.outcome} text={text} />
      <MemorySegmentTrack tier={shownTier} relearn={relearn} />
    </View>
  )
}

export function MemoryWordAttachedCue({ tier }: { tier: MemoryTier }) {
  useTranslation()
  return (
    <View
      accessible
      role="img"
      aria-label={describeTier(tier)}
      className="flex-row items-center justify-center gap-1.5"
    >
      <Text typography="micro" weight="medium" className="text-ink-tertiary">
        {t('掌握度 · {{stage}}', { stage: tierName(tier) })}
      </Text>
      <MemorySegmentTrack tier={tier} compact />
    </View>
  )
}

export function MemoryLadderDots({ tier, compact }: { tier: MemoryTier; compact?: boolean }) {
  useTranslation()
  return (
    <View
      accessible
      role="img"
      aria-label={t('记忆充能：{{tier}}/4（{{stage}}）', { tier, stage: tierName(tier) })}
      className={cn(!compact && 'mt-1')}
    >
      <SingleSubjectFoxRing
        {...ringSizeOf(compact ? 'completion' : 'header')}
        tier={tier}
        closedGlow
      />
    </View>
  )
}

/** How the ladder works. It stays until its owner takes it away. */
export function MemoryMasteryRuleTip({ onDismiss }: { onDismiss: () => void }) {
  useTranslation()
  return (
    <Pressable
      role="button"
      aria-label={t('收起掌握进度说明')}
      onPress={() => onDismiss()}
      className="mx-4 mt-1 gap-1 rounded-sheet border border-rule bg-sheet px-4 py-3"
    >
      <Text typography="caption" weight="semibold">
        {t('单词掌握进度：初识 → 巩固 → 稳固 → 已掌握')}
      </Text>
      <Text typography="micro" className="text-ink-secondary">
        {t('按记忆间隔累计答对 4 阶即永久掌握；答错本轮末尾再考一次。')}
      </Text>
    </Pressable>
  )
}

type StageLabelProps = Pick<LadderProps, 'outcome'> & {
  text: string
  typography: 'caption' | 'micro'
}

const StageLabel = ({ text, outcome, typography }: StageLabelProps) => (
  <Text
    typography={typography}
    weight={outcome ? 'bold' : 'semibold'}
    numberOfLines={1}
    className={cn('shrink', outcome ? outcomeTone(outcome) : 'text-ink-secondary')}
  >
    {text}
  </Text>
)

function trackLabel({ tier, outcome }: LadderProps): string {
  if (!outcome) return t('掌握 · {{stage}}', { stage: tierName(tier) })
  if (outcome.kind === 'relearn') return t('掌握 · 再记')
  if (outcome.kind === 'graduated') return t('已掌握 ✓')
  return t('升至{{stage}}', { stage: tierName(outcome.toTier) })
}
