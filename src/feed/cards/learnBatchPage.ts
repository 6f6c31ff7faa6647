import {
  resolveLearnBatchBoundary,
  type LearnBatchActionId,
  type LearnBatchBoundaryDecision,
  type LearnBatchBoundaryInput,
  type SayText,
} from './resolveLearnBatchBoundary'

/** New words to be had beyond the batch. The book has ended when the learner has met them all. */
export type NewWordSupply = 'available' | 'none for now' | 'book ended'

export type LearnBatchPageInput = LearnBatchBoundaryInput & {
  newWords?: NewWordSupply
  /** Words of the batch that count toward the day's goal. */
  learnedToday?: number
  /** Off until it is known how many words wait for review. */
  reviewsKnown?: boolean
  /** The most words that a review would ask now. Null is no limit. */
  reviewLimit?: number | null
}

export type LearnBatchPageActionId = LearnBatchActionId | 'choose_books'

type Action = { id: LearnBatchPageActionId; label: string }

/** The decision, with actions that may also lead to the choice of books. */
export type LearnBatchPage = Omit<
  LearnBatchBoundaryDecision,
  'primaryAction' | 'secondaryAction' | 'tertiaryAction'
> & {
  primaryAction: Action & { tone: 'action' | 'correct' }
  secondaryAction?: Action & { weight: 'soft' | 'ghost_text' }
  tertiaryAction?: Action
}

/**
 * What the page says and offers: the decision, which looks at the batch alone, corrected by what is
 * true of the whole day and of the books. It congratulates on a goal that is reached, and no other.
 */
export function learnBatchPage(input: LearnBatchPageInput, say: SayText): LearnBatchPage {
  const decision = resolveLearnBatchBoundary(input, say)
  // All of its words were known already.
  if (decision.kind === 'high_load' && input.batchSize === 0) decision.eyebrow = say('今日新学进度')
  const ofDay = decision.kind === 'goal_complete' ? ofTheDay(decision, input, say) : decision
  const page = withReviewLimit(ofDay, input, say)
  const { newWords = 'available' } = input
  return newWords === 'available' ? page : withoutNewWords(page, newWords, say)
}

function ofTheDay(
  decision: LearnBatchBoundaryDecision,
  input: LearnBatchPageInput,
  say: SayText,
): LearnBatchBoundaryDecision {
  const { todayNewCount, dailyNewGoal, batchSize, dueReviewCount } = input
  const subtitle = dueReviewCount > 0 ? decision.subtitle : withoutReviews(decision, input, say)
  if (todayNewCount >= Math.max(dailyNewGoal, 1)) {
    const heroUnit = say('新词入库', { count: todayNewCount })
    return { ...decision, subtitle, heroNumber: todayNewCount, heroUnit }
  }
  return {
    ...decision,
    celebrate: false,
    eyebrow:
      batchSize > 0
        ? say('这组 {{count}} 个新词已收进复习', { count: batchSize })
        : say('暂时没有更多内容'),
    heroPrefix: '',
    heroNumber: todayNewCount,
    heroUnit: say('今日已新学'),
    heroTone: 'ink',
    subtitle: dueReviewCount > 0 ? subtitle : say('适量留白，明天记得更牢'),
    entryFeedback: { sound: 'next', haptic: 'selection' },
  }
}

/** The decision takes every word for known, and it may not be known yet whether reviews are due. */
function withoutReviews(
  { subtitle }: LearnBatchBoundaryDecision,
  { batchSize, reviewsKnown = true }: LearnBatchPageInput,
  say: SayText,
): string {
  if (!reviewsKnown) return say('适量留白，明天记得更牢')
  return batchSize > 0 ? say('当前没有待复习的词') : subtitle
}

/** The button promises as many words as the review will ask, which may be fewer than are due. */
function withReviewLimit(
  page: LearnBatchBoundaryDecision,
  { dueReviewCount, reviewLimit }: LearnBatchPageInput,
  say: SayText,
): LearnBatchBoundaryDecision {
  const count = Math.min(dueReviewCount, reviewLimit ?? Infinity)
  const text = page.kind === 'goal_complete' ? '去复习（{{count}} 词）' : '先去复习（{{count}} 词）'
  return changeActions(page, (action) =>
    action.id === 'start_review' ? { ...action, label: say(text, { count }) } : action,
  )
}

/** More new words would be a button that does nothing. */
function withoutNewWords(
  page: LearnBatchBoundaryDecision,
  newWords: NewWordSupply,
  say: SayText,
): LearnBatchPage {
  const instead = <T extends Action>(action: T): T =>
    action.id === 'extra_new' || action.id === 'replace_batch'
      ? { ...action, id: 'choose_books', label: say('选择其他词书') }
      : action
  const subtitle = newWords === 'book ended' ? say('当前词书内容已全部学过。') : page.subtitle
  return { ...changeActions(page, instead), subtitle }
}

function changeActions<Page extends LearnBatchPage>(
  page: Page,
  change: <T extends Action>(action: T) => T,
): Page {
  const { primaryAction, secondaryAction, tertiaryAction } = page
  return {
    ...page,
    primaryAction: change(primaryAction),
    secondaryAction: secondaryAction && change(secondaryAction),
    tertiaryAction: tertiaryAction && change(tertiaryAction),
  }
}
