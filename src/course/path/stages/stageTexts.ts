/*
 * Words a stage's size and progress through the translator; in both, a defined `chapterCount`
 * switches the lesson unit from 课 to 节.
 */
import { t } from '@/i18n/translator'
import type { CourseStage } from '../model/courseStageGroups'

/** How large a stage is. */
export function stageCounts({ chapterCount, courseCount }: CourseStage): string {
  // Only undefined means that a stage has no chapters. A count of 0 would still take the form with
  // chapters.
  if (chapterCount === undefined) return t('{{count}} 课', { count: courseCount })
  return t('{{chapters}} · {{lessons}}', {
    chapters: t('{{count}} 章', { count: chapterCount }),
    lessons: t('{{total}} 节', { total: courseCount, count: courseCount }),
  })
}

export function stageProgress({ chapterCount, courseCount, completedCount }: CourseStage): string {
  // With 3 of 12 done this reads 已完成 3 / 12 课 without chapters and 已完成 3 / 12 节 with them.
  const values = { done: completedCount, total: courseCount, count: courseCount }
  return chapterCount === undefined
    ? t('已完成 {{done}} / {{total}} 课', values)
    : t('已完成 {{done}} / {{total}} 节', values)
}
