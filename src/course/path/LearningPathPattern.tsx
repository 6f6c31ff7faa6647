/*
 * Draws the learning path screen: a header with the stage pill and the kana chart entry, the list
 * of units, and the dialogs above it. The ids in the props pick the level, its units are laid out
 * first, and the motion is then worked out from those units. Choices are reported through
 * callbacks; the one state held directly here is the level whose end waits for a jump to be
 * confirmed.
 */
import { useState } from 'react'
import { Pressable, View } from 'react-native'
import { KanaChartEntry } from '@/course/kana/KanaChartEntry'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { FailurePage } from '@/ui/errors/FailurePage'
import { StatusNotice } from '@/ui/notices/notices'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { Text } from '@/ui/Text'
import { COURSE_PATH_LAYOUT } from './coursePathLayout'
import type { LearningPathPatternProps } from './LearningPathPatternProps'
import { LessonJumpDialog } from './LessonJumpDialog'
import { PathList } from './list/PathList'
import { usePathMotion } from './list/usePathMotion'
import { usePathUnits } from './list/usePathUnits'
import { findStage, isStageComplete } from './model/courseStageGroups'
import { CourseSelectionWindow } from './stages/CourseSelectionWindow'
import { PathNextStageFooter } from './stages/PathNextStageFooter'
import { StageJumpWindow } from './stages/StageJumpWindow'

const { header } = COURSE_PATH_LAYOUT

/** One level of the course, as units of lessons along a track. */
export function LearningPathPattern(props: LearningPathPatternProps) {
  useTranslation()
  const { active = true, positionReady = true, selecting, courseId, levelId } = props
  // An unknown id leaves level undefined: the pill is then left out, and usePathUnits gets no
  // level.
  const course = props.directory.courses.find(({ id }) => id === courseId)
  const level = course?.levels.find(({ id }) => id === levelId)
  const layout = usePathUnits(level, props)
  // The defaults are spread over props so that the motion sees true, not undefined, when a caller
  // leaves them out.
  const motion = usePathMotion({ ...props, active, positionReady }, layout.units)
  const { footer, stageJump, openSelector } = useStageChange(props)

  // While the selector is open, the content beneath takes no presses and is hidden from assistive
  // technology. PathList is keyed by level, so another level mounts a new list with none of the
  // old one's state. The footer needs at least one unit. The dialogs are mounted only while
  // active, and the failure page shows only until the position is known.
  return (
    <SafeAreaView edges={['top', 'left', 'right']} className="flex-1 bg-sheet">
      <View
        className={cn('flex-1 overflow-hidden', selecting && 'pointer-events-none')}
        aria-hidden={selecting}
      >
        <View className="flex-row items-center justify-between gap-2 px-page pt-2 pb-3">
          <View className="min-w-0 shrink flex-row items-center" style={{ gap: header.gap }}>
            <Text typography="heading" weight="bold" role="heading" className="shrink-0">
              {t('学习路径')}
            </Text>
            {level && <StagePill title={level.title} expanded={selecting} onPress={openSelector} />}
          </View>
          <View testID="kana-chart-fixed-entry" className="shrink-0">
            <KanaChartEntry title={t('50音表')} onPress={props.onChart} />
          </View>
        </View>
        {props.offline && positionReady && (
          <StatusNotice icon="status.offline" label={t('网络已断开')} className="mb-3" />
        )}
        {props.failed && !positionReady && (
          <FailurePage title={t('学习路径没加载出来')} onRetry={props.onRetry} />
        )}
        {positionReady && (
          <PathList
            key={levelId}
            path={props}
            layout={layout}
            motion={motion}
            footer={
              footer && layout.units.length > 0 ? <PathNextStageFooter {...footer} /> : undefined
            }
          />
        )}
      </View>
      {active && (
        <>
          <LessonJumpDialog
            jump={props.jump}
            onCancel={props.onCancelJump}
            onConfirm={props.onConfirmJump}
          />
          <CourseSelectionWindow
            open={selecting}
            stages={props.stages}
            courseId={courseId}
            levelId={levelId}
            onSelect={props.onSelection}
            onClose={() => props.onSelecting(false)}
          />
          {stageJump && <StageJumpWindow {...stageJump} />}
        </>
      )}
    </SafeAreaView>
  )
}

/**
 * A long title is cut to one line and shrinks, which leaves the chart entry its full width.
 */
function StagePill(props: { title: string; expanded: boolean; onPress: () => void }) {
  return (
    <Pressable
      testID="course-directory-selector"
      role="button"
      aria-label={t('选择课程阶段')}
      aria-expanded={props.expanded}
      onPress={props.onPress}
      hitSlop={6}
      className="min-h-8 min-w-0 shrink flex-row items-center rounded-full border-[0.5px] border-card-rim bg-canvas px-3 shadow-card active:bg-fill"
      style={{ gap: header.gap }}
    >
      <Text typography="caption" weight="semibold" numberOfLines={1} className="shrink">
        {props.title}
      </Text>
      <BrandIcon
        name="nav.chevron-down"
        size={header.chevron}
        className="shrink-0 text-ink-secondary"
        aria-hidden
      />
    </Pressable>
  )
}

/** The ways to another stage that the path itself offers. */
function useStageChange(props: LearningPathPatternProps) {
  const { courseId, levelId, onNode, onSelecting, onSelection } = props
  // The level at whose end a jump waits for its confirmation. It goes with that level.
  const [stageJumpLevelId, setStageJumpLevelId] = useState<string | null>(null)
  const { stage, nextStage } = findStage(props.stages, props)
  const currentStageComplete = stage !== undefined && isStageComplete(stage)
  const dismiss = () => setStageJumpLevelId(null)

  // Also the confirm handler of the jump window, so it clears the pending jump before selecting.
  // Without a next stage it only clears.
  function enterNext(): void {
    dismiss()
    if (nextStage) onSelection(courseId, nextStage.id)
  }

  function onNext(): void {
    // Closes an open popover before leaving.
    onNode(null)
    // A complete stage goes straight on, even to one that requires confirmation. With 'second'
    // unfinished and a far 'third' next, 'second' is stored and onSelection waits for the
    // confirmation.
    if (!currentStageComplete && nextStage?.requiresConfirmation) setStageJumpLevelId(levelId)
    else enterNext()
  }

  function openSelector(): void {
    dismiss()
    onSelecting(true)
  }

  // The jump window shows only while the stored id is the current levelId and a next stage exists.
  // No footer is offered when the stage isn't found.
  return {
    openSelector,
    footer: stage && { currentStageComplete, nextStage, onNext, onOpenAllStages: openSelector },
    stageJump: stageJumpLevelId === levelId &&
      nextStage && { stage: nextStage, onDismiss: dismiss, onConfirm: enterNext },
  }
}
