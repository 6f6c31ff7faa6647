import { t } from '@/i18n/translator'
import {
  MEMORY_LADDER_TIERS,
  MEMORY_TIER_LABELS,
  type MemoryStep,
  type MemoryTier,
} from '@/learning/recall/memoryTier'

export type LadderProps = {
  tier: MemoryTier
  /** What the answer that was just given will do. */
  outcome?: MemoryStep | null
}

export const TOP_TIER = MEMORY_LADDER_TIERS.length
/** From here on a word is drawn in the colour of known words. */
export const SOLID_TIER = 3

export const TABULAR_FIGURES = { fontVariant: ['tabular-nums' as const] }

/** What a widget shows of its inputs. */
export const ladderReading = ({ tier, outcome }: LadderProps) => ({
  shownTier: outcome?.toTier ?? tier,
  relearn: outcome?.kind === 'relearn',
  graduated: outcome?.kind === 'graduated',
  advance: !!outcome && outcome.kind !== 'relearn' && outcome.toTier > outcome.fromTier,
})

export function outcomeTone({ kind, toTier }: MemoryStep) {
  if (kind === 'relearn') return 'text-danger'
  return kind === 'graduated' || toTier >= SOLID_TIER ? 'text-known' : 'text-action'
}

export const tierName = (tier: MemoryTier): string => t(MEMORY_TIER_LABELS[tier])

/** For a screen reader. */
export const describeTier = (tier: MemoryTier, stage = tierName(tier)): string =>
  t('词汇掌握度：{{stage}}，第 {{tier}} 阶（共 4 阶）', { stage, tier })

/** After a rise: the right answers that are still needed, and the days until the next question. */
export const wayAhead = ({ toTier, nextScheduledDays }: MemoryStep) => ({
  count: Math.max(1, TOP_TIER - toTier),
  days: nextScheduledDays ?? (toTier >= SOLID_TIER ? 16 : 4),
})

export const formatMemoryOutcomeInline = (step: MemoryStep) => ({
  text: outcomeLine(step),
  toneClass: outcomeTone(step),
})

function outcomeLine(step: MemoryStep): string {
  if (step.kind === 'graduated') return t('已掌握 ✓ · 4 次全过')
  if (step.kind === 'relearn') return t('再记一遍 · 本轮末尾再考一次')
  return step.toTier >= SOLID_TIER
    ? t('快掌握了 · 再答对 {{count}} 次掌握 · {{days}} 天后见', wayAhead(step))
    : t('更牢了 · 再答对 {{count}} 次掌握 · {{days}} 天后见', wayAhead(step))
}
