import { t } from '@/i18n/translator'
import type { PathOpeningError } from '../LearningPathPatternProps'
import type { PathLessonChoice, PathNodeState } from '../model/pathNodeStates'

/** The line under the title of a popover that has a start button. It may be empty. */
export function popoverDetail(state: PathNodeState, { hasGuide }: { hasGuide: boolean }): string {
  const { status, nextSession: current, totalSessions: total } = state
  if (status === 'upcoming' && !state.lessonPending) return t('请先完成前面的课程')
  const session =
    total > 1 &&
    current &&
    status !== 'upcoming' &&
    t('第 {{current}}/{{total}} 节', { current, total })
  const detail = [session, state.subtitle].filter(Boolean).join(' · ')
  const counts = detail === '' && hasGuide && status !== 'available'
  return counts ? t('{{total}} 节', { total, count: total }) : detail
}

export function startLabel({ lessonPending, status, action }: PathNodeState): string {
  if (lessonPending) return t('课程待制作')
  if (status === 'upcoming') return t('未解锁')
  return t(action === 'repeat' ? '练习' : '开始课程')
}

export function lessonChoiceTexts(
  { status, pending }: PathLessonChoice,
  error?: PathOpeningError,
): { status: string; action: string } {
  if (error)
    return { status: t(error.offline ? '联网后再试' : '小节暂时打不开'), action: t('重试') }
  const texts = {
    done: { status: t('已完成'), action: t('重练') },
    skipped: { status: t('已跳过'), action: t('补学') },
    upcoming: { status: t('未学'), action: t('跳到这里') },
  }[status]
  return pending ? { ...texts, action: t('课程待制作') } : texts
}
