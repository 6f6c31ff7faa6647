/*
 * Turns a day plan into the words and tones that the sheet shows: a summary for each queue card
 * and the main button's action. Each function goes through the plan's states in order and returns
 * at the first that fits, so unknown counts have to be caught before they are read as zeros.
 */
import { t } from '@/i18n/translator'
import type { FeedMode, FeedTaskCapsuleProps } from '../FeedTaskCapsule'
import type { DayPlan } from './dayPlan'
import type { PlanHeroProps } from './planParts'

export type QueueSummary = {
  title: string
  ring: { current: number; total: number }
  hero: PlanHeroProps
  meta: string
}

/**
 * `surface` also decides the text colour in `DayPlanContent`, so a new surface needs a look there.
 */
export type MainAction = {
  text: string
  testID: string
  surface: 'bg-action' | 'bg-ink/8' | 'bg-ink/6'
  /** Without one, the button only closes the sheet. */
  mode?: FeedMode
}

/**
 * The number is written outside the translation, which gets the count as well so that its wording
 * can depend on it.
 */
export const wordCount = (count: number) => `${count} ${t('词', { count })}`

/**
 * Having none left doesn't prove that the goal was met, as the supply may have run out: 12 of 20
 * reads as finished in the plain tone. At 20 the goal is reached, and 25 counts as words beyond
 * it, both in the known tone.
 */
export function learnSummary({ learn, dailyGoal }: DayPlan, mastered = 0): QueueSummary {
  const { known, done, goal, left } = learn
  const queue = { title: t('学新词'), ring: { current: done, total: goal } }
  if (!known) return { ...queue, ...notKnownYet() }
  if (left > 0) {
    const hero = { value: left, caption: t('词待学'), tone: 'ink' } as const
    return { ...queue, hero, meta: `${t('已学')} ${done} / ${goal}` }
  }
  return {
    ...queue,
    hero:
      done < goal
        ? { value: done, caption: t('已刷完'), tone: 'ink' }
        : { value: done, caption: t(done > goal ? '词已刷' : '已达标'), tone: 'known' },
    meta: mastered > 0 ? `${t('已掌握')} +${mastered}` : `${t('今日目标')} ${wordCount(dailyGoal)}`,
  }
}

const notKnownYet = () => ({
  hero: { value: '—', caption: '', tone: 'faint' } as const,
  meta: t('加载中…'),
})

/**
 * The ring's total is at least 1, because `capped` is 0 when nothing is due.
 */
export function reviewSummary(review: DayPlan['review']): QueueSummary {
  const { status, done, due, capped, left, deferred } = review
  const queue = { title: t('到期复习'), ring: { current: done, total: Math.max(1, capped) } }
  if (status === 'unknown') return { ...queue, ...notKnownYet() }
  if (status === 'none due') {
    const hero = { value: 0, caption: t('暂无到期'), tone: 'faint' } as const
    return { ...queue, hero, meta: t('今日暂无到期词') }
  }
  // With 50 due, a cap of 20 and 20 done, the cap is cleared and the line below tells of the 30
  // put off.
  if (status === 'cleared') {
    return {
      ...queue,
      hero: { value: done, caption: t(deferred > 0 ? '上限已清' : '已清零'), tone: 'known' },
      meta:
        deferred > 0
          ? t('剩余 {{count}} 词顺延', { count: deferred })
          : `${t('今日已复')} ${wordCount(done)}`,
    }
  }
  // When the cap hides some words, the line gives the full 50 due. Otherwise it gives progress,
  // such as 5 / 15.
  return {
    ...queue,
    hero: { value: left, caption: t('词待复'), tone: 'ink' },
    meta: deferred > 0 ? `${t('共')} ${due} ${t('词到期')}` : `${t('已答')} ${done} / ${capped}`,
  }
}

/**
 * Offers the other queue when that makes sense, and otherwise a button that just closes the sheet.
 * From reviewing, it leads back to learning, with a count if words are left.
 */
export function mainAction({ learn, review }: DayPlan, task: FeedTaskCapsuleProps): MainAction {
  const resume = {
    text: t('继续学新词'),
    testID: 'feed-plan-resume-current',
    surface: 'bg-ink/6',
  } as const
  if (!task.onSelectMode) return resume
  const wordsLeft = (count: number) => ` · ${t('剩')} ${wordCount(count)}`
  if (task.activeMode === 'review') {
    const text = t('切回学新词') + (learn.left > 0 ? wordsLeft(learn.left) : '')
    return { text, testID: 'feed-plan-start-learn', surface: 'bg-action', mode: 'learn' }
  }
  const start = { testID: 'feed-plan-start-review', mode: 'review' } as const
  if (review.status === 'waiting') {
    return { ...start, text: `${t('开始复习')} · ${wordCount(review.left)}`, surface: 'bg-action' }
  }
  // Reached with no reviews waiting under the cap. Deferred ones are still offered, on a quieter
  // surface. An unknown total has 0 deferred and so ends in `resume`.
  if (review.deferred === 0) return resume
  return { ...start, text: t('继续复习') + wordsLeft(review.deferred), surface: 'bg-ink/8' }
}
