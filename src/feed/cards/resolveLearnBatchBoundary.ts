import type { SourceText } from '@/i18n/translator'
import type { CueFeedback } from '@/feed/pager/CueFeedback'

/** New words learned today from which on the learner is advised to slow down. */
export const HIGH_LOAD_TODAY_NEW_THRESHOLD = 20
/** The same for reviews that wait. */
export const HIGH_LOAD_DUE_REVIEW_THRESHOLD = 30
export const DEFAULT_EXTRA_NEW_BATCH_SIZE = 5

export type LearnBatchBook = {
  bookTitle: string
  masteredCount: number
  solidCount: number
  consolidatingCount: number
  /** Words at the first memory level, before and after this batch. */
  initialBefore: number
  initialAfter: number
  totalWords: number
  /** Off while the total is only a guess, which serves for the bar. */
  isTotalKnown?: boolean
}

export type ForecastDay = { label: string; count: number; highlight: boolean }

export type LearnBatchBoundaryInput = {
  batchSize: number
  batchCompletedCount: number
  batchSkippedCount: number
  batchEnrolledCount: number
  todayNewCount: number
  dailyNewGoal: number
  dueReviewCount: number
  extraBatchSize?: number
  /** Extra batches already begun in this session. */
  extraBatchIndex?: number
  book: LearnBatchBook
  forecastDays?: readonly ForecastDay[]
}

export type LearnBatchActionId = 'resume_unwatched' | 'start_review' | 'replace_batch' | 'extra_new'

type Action = { id: LearnBatchActionId; label: string }

export type LearnBatchBoundaryDecision = {
  kind: 'incomplete_skipped' | 'high_load' | 'goal_complete'
  celebrate: boolean
  eyebrow: string
  /** The hero number is counted up to, between its prefix and its suffix. */
  heroPrefix: string
  heroNumber: number
  heroSuffix: string
  heroUnit: string
  heroTone: 'action' | 'ink' | 'known'
  subtitle: string
  book: LearnBatchBook
  forecastDays: readonly ForecastDay[]
  primaryAction: Action & { tone: 'action' | 'correct' }
  secondaryAction?: Action & { weight: 'soft' | 'ghost_text' }
  tertiaryAction?: Action
  footerCue: string
  entryFeedback: CueFeedback
}

/** Says a source text. A card passes one that translates, and gets the whole decision in its language. */
export type SayText = (text: SourceText, variables?: { count: number }) => string

/**
 * What the last page of a batch of new words tells the learner, and what it offers, judged by the
 * batch alone. The page itself shows `learnBatchPage`, which corrects this for the whole day.
 */
export function resolveLearnBatchBoundary(
  input: LearnBatchBoundaryInput,
  say: SayText = inSourceLanguage,
): LearnBatchBoundaryDecision {
  return {
    ...outcome(input, say),
    book: input.book,
    forecastDays: input.forecastDays ?? expectedReviews(input, say),
    footerCue: say('已到本轮末尾 · 上滑不再自动加载'),
  }
}

type Outcome = Omit<LearnBatchBoundaryDecision, 'book' | 'forecastDays' | 'footerCue'>

function outcome(input: LearnBatchBoundaryInput, say: SayText): Outcome {
  if (input.batchSkippedCount > 0) return incompleteSkipped(input, say)
  const highLoad =
    (input.extraBatchIndex ?? 0) >= 1 ||
    input.todayNewCount >= HIGH_LOAD_TODAY_NEW_THRESHOLD ||
    input.dueReviewCount >= HIGH_LOAD_DUE_REVIEW_THRESHOLD
  return highLoad ? highLoadOutcome(input, say) : goalComplete(input, say)
}

function incompleteSkipped(input: LearnBatchBoundaryInput, say: SayText): Outcome {
  const replace = { id: 'replace_batch', label: say('换一组新词') } as const
  const review = {
    id: 'start_review',
    label: say('先去复习（{{count}} 词）', { count: input.dueReviewCount }),
  } as const
  const due = input.dueReviewCount > 0
  return {
    kind: 'incomplete_skipped',
    celebrate: false,
    eyebrow: say('本组进度未完成'),
    heroPrefix: '',
    heroNumber: input.batchCompletedCount,
    heroSuffix: ` / ${input.batchSize}`,
    heroUnit: say('词已看完'),
    heroTone: 'action',
    subtitle: say('还有 {{count}} 个词没看完 · 看完片段或点“我认识”才计入进度', {
      count: input.batchSkippedCount,
    }),
    primaryAction: { id: 'resume_unwatched', label: say('回到没看完的词'), tone: 'action' },
    secondaryAction: { ...(due ? review : replace), weight: 'soft' },
    tertiaryAction: due ? replace : undefined,
    entryFeedback: { sound: 'choice', haptic: 'selection' },
  }
}

function highLoadOutcome(input: LearnBatchBoundaryInput, say: SayText): Outcome {
  const due = { count: input.dueReviewCount }
  const extra = { count: extraBatchSize(input) }
  const shared = {
    kind: 'high_load',
    celebrate: false,
    eyebrow: say('这组 {{count}} 个新词已收进复习', { count: input.batchSize }),
    heroPrefix: '',
    heroNumber: input.todayNewCount,
    heroSuffix: '',
    heroUnit: say('今日已新学'),
    heroTone: 'ink',
    entryFeedback: { sound: 'next', haptic: 'selection' },
  } as const
  if (due.count === 0) {
    return {
      ...shared,
      subtitle: say('适量留白，明天记得更牢'),
      primaryAction: {
        id: 'extra_new',
        label: say('再学 {{count}} 个新词', extra),
        tone: 'action',
      },
    }
  }
  return {
    ...shared,
    subtitle: say('待复习已有 {{count}} 词 · 先清一轮复习明天负担更轻', due),
    primaryAction: {
      id: 'start_review',
      label: say('先去复习（{{count}} 词）', due),
      tone: 'action',
    },
    secondaryAction: {
      id: 'extra_new',
      label: say('还是想再学 {{count}} 个新词', extra),
      weight: 'ghost_text',
    },
  }
}

function goalComplete(input: LearnBatchBoundaryInput, say: SayText): Outcome {
  const due = { count: input.dueReviewCount }
  const extra = {
    id: 'extra_new',
    label: say('再学一组新词（+{{count}} 词）', { count: extraBatchSize(input) }),
  } as const
  const shared = {
    kind: 'goal_complete',
    celebrate: true,
    eyebrow: say('今日新学已达标'),
    heroPrefix: '+',
    heroNumber: input.batchSize,
    heroSuffix: '',
    heroUnit: say('新词入库', { count: input.batchSize }),
    heroTone: 'known',
    entryFeedback: { sound: 'milestone', haptic: 'success' },
  } as const
  if (due.count === 0) {
    return {
      ...shared,
      subtitle: say('这组词都已标熟，当前没有待复习词'),
      primaryAction: { ...extra, tone: 'correct' },
    }
  }
  return {
    ...shared,
    subtitle: say('趁现在还有印象考一遍，明天才不容易忘'),
    primaryAction: {
      id: 'start_review',
      label: say('去复习（{{count}} 词）', due),
      tone: 'action',
    },
    secondaryAction: { ...extra, weight: 'soft' },
  }
}

const extraBatchSize = (input: LearnBatchBoundaryInput) =>
  input.extraBatchSize ?? DEFAULT_EXTRA_NEW_BATCH_SIZE

/** Most of what was learned today comes back tomorrow, about half the day after. */
function expectedReviews(input: LearnBatchBoundaryInput, say: SayText): ForecastDay[] {
  const { todayNewCount, dueReviewCount } = input
  return [
    { label: say('今天'), count: dueReviewCount, highlight: true },
    {
      label: say('明天'),
      count: Math.max(10, Math.round(todayNewCount * 0.85)),
      highlight: false,
    },
    { label: say('后天'), count: Math.max(6, Math.round(todayNewCount * 0.52)), highlight: false },
  ]
}

function inSourceLanguage(text: string, variables?: { count: number }): string {
  return variables ? text.replace('{{count}}', String(variables.count)) : text
}
