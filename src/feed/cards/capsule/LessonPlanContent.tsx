/*
 * Shows where the learner stands in a lesson: its place in the course, how far its words have got,
 * and the ways out of it. The counts come ready from `progress`, while the names come from
 * `lesson` and the callbacks from `task`. Each way out closes the sheet before it runs its
 * callback.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import type { FeedLessonContext } from '../FeedTaskCapsule'
import { wordCount } from './dayPlanTexts'
import { MicroProgressRing } from './MicroProgressRing'
import { PlanCard, PlanHero, PlanLinkRow, PlanRows } from './planParts'
import type { PlanSheetProps } from './PlanSheet'

/**
 * The two exits are independent: each row is left out when the task has no callback for it.
 */
export function LessonPlanContent(props: PlanSheetProps & { lesson: FeedLessonContext }) {
  const { task, lesson, progress, onClose } = props
  const { current, total, remaining } = progress
  // Builds a press handler and runs nothing during render. Taking the callback as an argument lets
  // the check around each row prove that it exists.
  const leaveBy = (action: () => void) => () => {
    onClose()
    action()
  }
  // Number and title go in as named values, so a translation can put them in its own order.
  const lessonName = t('第 {{number}} 课「{{title}}」', {
    number: lesson.lessonNumber,
    title: lesson.lessonTitle,
  })
  // Under way, the large number is what remains. With any other status it is `current`, in the
  // tone for known words, so the card doesn't end on a zero.
  return (
    <>
      <PlanCard testID="feed-lesson-coordinate-card" className="gap-1.5 py-3.5">
        <View className="flex-row items-center gap-2">
          <Text typography="caption" numberOfLines={1} className="flex-1 text-ink-tertiary">
            {lesson.courseTitle} · {lesson.stageTitle}
          </Text>
          <MicroProgressRing current={current} total={total} size={18} animate={false} />
        </View>
        <Text typography="label" weight="semibold">
          {lesson.unitTitle} · {lessonName}
        </Text>
        <View className="flex-row items-baseline justify-between">
          {progress.status === 'under way' ? (
            <PlanHero value={remaining} caption={t('词待学')} tone="ink" />
          ) : (
            <PlanHero value={current} caption={t('已刷完')} tone="known" />
          )}
          <Text typography="caption" className="tabular-nums text-ink-tertiary">
            {t('本课共')} {wordCount(total)}
          </Text>
        </View>
      </PlanCard>
      <PlanRows>
        {task.onOpenPath && (
          <PlanLinkRow
            testID="feed-lesson-open-path"
            label={t('返回学习路径')}
            value={lesson.unitTitle}
            onPress={leaveBy(task.onOpenPath)}
          />
        )}
        {task.onExitLesson && (
          <PlanLinkRow
            testID="feed-lesson-exit-to-daily"
            label={t('切回日常刷词')}
            value={task.scopeSummary}
            onPress={leaveBy(task.onExitLesson)}
          />
        )}
      </PlanRows>
    </>
  )
}
