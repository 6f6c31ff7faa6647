import type { SourceText } from '@/i18n/translator'

/** How well a word is remembered, from not met (0) to mastered (4). */
export type MemoryTier = 0 | 1 | 2 | 3 | 4

export const MEMORY_TIER_LABELS: Readonly<Record<MemoryTier, SourceText>> = {
  0: '未收录',
  1: '初识',
  2: '巩固',
  3: '稳固',
  4: '已掌握',
}

export const MEMORY_LADDER_TIERS = [1, 2, 3, 4] as const

/** What an answer is expected to do. The server decides; this is what the learner is shown. */
export type MemoryStep = {
  kind: 'relearn' | 'level_up' | 'graduated'
  fromTier: MemoryTier
  toTier: MemoryTier
  nextScheduledDays: number | null
  /** How the next question about the word differs. */
  cueShift: 'hide_subtitle' | 'restore_subtitle' | null
}

type Schedule = { phase?: string; scheduledDays: number; reps: number; manual: boolean }

/** A word as it is when it is asked. */
export type AskedWord = Omit<Schedule, 'manual'> & { remainingSteps?: number }

/** The learning steps of a word that was missed before its first right answer. */
export const MISSED_STEPS = 2

/** From here on the server counts a word as mastered, too. */
export const MASTERED_DAYS = 21
const SOLID_DAYS = 7

export function resolveMemoryTier({ phase, scheduledDays, reps, manual }: Schedule): MemoryTier {
  const inReview = phase === 'review'
  if (manual || (inReview && scheduledDays >= MASTERED_DAYS)) return 4
  if (inReview && scheduledDays >= SOLID_DAYS) return 3
  if (inReview || reps >= 2) return 2
  return reps > 0 || (phase && phase !== 'new') ? 1 : 0
}

/** A word that is asked for has been met, whatever its schedule says. */
export const askedTier = (schedule: AskedWord): MemoryTier =>
  resolveMemoryTier({ ...schedule, manual: false }) || 1

/** The rule by which the server schedules, too. A word that was missed is asked again the next day. */
export function answerStep(word: AskedWord, outcome: 'passed' | 'failed'): MemoryStep {
  const { phase, remainingSteps = 0 } = word
  const wasMissed = phase === 'relearning' || remainingSteps >= MISSED_STEPS
  if (outcome === 'failed' || !wasMissed) return predictMemoryStep(askedTier(word), outcome)
  return { ...predictMemoryStep(1, outcome), nextScheduledDays: 1 }
}

export function predictMemoryStep(tier: MemoryTier, outcome: 'passed' | 'failed'): MemoryStep {
  const plain = { nextScheduledDays: null, cueShift: null }
  if (outcome === 'failed') {
    const cueShift = tier >= 2 ? 'restore_subtitle' : null
    return { ...plain, kind: 'relearn', fromTier: tier, toTier: 1, cueShift }
  }
  if (tier >= 3) return { ...plain, kind: 'graduated', fromTier: 3, toTier: 4 }
  if (tier === 2)
    return { ...plain, kind: 'level_up', fromTier: 2, toTier: 3, nextScheduledDays: 16 }
  return {
    kind: 'level_up',
    fromTier: 1,
    toTier: 2,
    nextScheduledDays: 4,
    cueShift: 'hide_subtitle',
  }
}
