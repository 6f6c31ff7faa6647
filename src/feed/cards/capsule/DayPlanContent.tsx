/*
 * Lays out the sheet for an ordinary day: two queue cards, the rows for changing the plan, and one
 * main button. The task is first turned into a plan by `dayPlan`, and the cards, steppers and
 * button all read that same plan, so their numbers agree. No state is kept here: a changed goal or
 * cap goes out through the task's callbacks and shows up once a new `task` comes in. Leaving for
 * the books or another mode goes through `onClose` first.
 */
import { Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { cn } from '@/ui/classNames'
import { FEED_RING_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import type { FeedMode } from '../FeedTaskCapsule'
import { dailyGoalSteps, dayPlan, reviewCapSteps } from './dayPlan'
import { learnSummary, mainAction, reviewSummary, wordCount } from './dayPlanTexts'
import type { QueueSummary } from './dayPlanTexts'
import { MicroProgressRing } from './MicroProgressRing'
import { PlanCard, PlanHero, PlanLinkRow, PlanRows } from './planParts'
import type { PlanSheetProps } from './PlanSheet'
import { PlanStepperRow } from './PlanStepperRow'

export function DayPlanContent({ task, onClose }: PlanSheetProps) {
  // Worked out anew at each render, so a stepper's new value reaches the cards and the button
  // together as soon as the task carries it.
  const plan = dayPlan(task)
  // Holds the button's text, look and target as one choice. With learning active and 15 reviews
  // waiting, for example, it names 15 words and carries the mode 'review'.
  const action = mainAction(plan, task)
  // A row appears only if the task brings its callback. A null cap means no limit, so it must be
  // caught before `wordCount`, which would print it as a number.
  return (
    <>
      <View className="flex-row gap-2.5">
        <QueueCard
          mode="learn"
          active={task.activeMode === 'learn'}
          {...learnSummary(plan, task.masteredSessionCount)}
        />
        <QueueCard
          mode="review"
          active={task.activeMode === 'review'}
          {...reviewSummary(plan.review)}
        />
      </View>
      <PlanRows>
        {task.onChangeDailyGoal && (
          <PlanStepperRow
            testID="feed-daily-goal-stepper"
            partsTestID="feed-goal"
            label={t('每日新学')}
            valueText={wordCount(plan.dailyGoal)}
            steps={dailyGoalSteps(plan.dailyGoal)}
            decrementLabel={t('减少每日目标')}
            incrementLabel={t('增加每日目标')}
            onChange={task.onChangeDailyGoal}
          />
        )}
        {task.onChangeReviewCap && (
          <PlanStepperRow
            testID="feed-review-cap-stepper"
            partsTestID="feed-review-cap"
            label={t('复习上限')}
            valueText={plan.reviewCap === null ? t('不限') : wordCount(plan.reviewCap)}
            steps={reviewCapSteps(plan.reviewCap)}
            decrementLabel={t('减少每日复习上限')}
            incrementLabel={t('增加每日复习上限')}
            onChange={task.onChangeReviewCap}
          />
        )}
        {task.onOpenBooks && (
          <PlanLinkRow
            testID="feed-scope-drilldown"
            valueTestID="feed-scope-summary"
            label={t('学习范围')}
            value={task.scopeSummary}
            valueWidth="58%"
            onPress={() => {
              // The sheet is asked to close before the books are opened.
              onClose()
              task.onOpenBooks?.()
            }}
          />
        )}
      </PlanRows>
      <Pressable
        // The reviews may become known during a press, which must not turn into another action.
        key={action.testID}
        testID={action.testID}
        role="button"
        onPress={() => {
          // Closing comes first here too. An action without a mode ends there, since the queue on
          // screen stays the chosen one.
          onClose()
          if (action.mode) task.onSelectMode?.(action.mode)
        }}
        className={cn('min-h-12 items-center justify-center px-4', action.surface)}
        style={({ pressed }) => ({
          borderRadius: FEED_RING_PRESENTATION.sheetCtaRadius,
          opacity: pressOpacity({ pressed }),
        })}
      >
        <Text
          typography="label"
          weight="semibold"
          className={cn(
            'tabular-nums',
            action.surface === 'bg-action' ? 'text-action-foreground' : 'text-action-text',
          )}
        >
          {action.text}
        </Text>
      </Pressable>
    </>
  )
}

/**
 * Shows one queue and takes no presses itself. The summary's `ring` and `hero` are spread into the
 * parts that draw them, so their fields must match those parts' props. The ring gets no transition
 * and `animate={false}`, as the sheet shows a state and not a step.
 */
function QueueCard(props: QueueSummary & { mode: FeedMode; active: boolean }) {
  const { mode, active, title, ring, hero, meta } = props
  return (
    <PlanCard testID={`feed-plan-${mode}-card`} className="flex-1 gap-1.5 py-3.5">
      <View className="flex-row items-center gap-1.5">
        {active && (
          <View testID={`feed-plan-${mode}-active`} className="size-1.5 rounded-full bg-action" />
        )}
        <Text
          typography="caption"
          weight={active ? 'semibold' : 'medium'}
          className={cn('flex-1', !active && 'text-ink-secondary')}
        >
          {title}
        </Text>
        <MicroProgressRing {...ring} size={16} animate={false} />
      </View>
      <PlanHero {...hero} testID={`feed-plan-${mode}-hero`} />
      <Text
        testID={`feed-plan-${mode}-meta`}
        typography="caption"
        numberOfLines={1}
        className="tabular-nums text-ink-tertiary"
      >
        {meta}
      </Text>
    </PlanCard>
  )
}
