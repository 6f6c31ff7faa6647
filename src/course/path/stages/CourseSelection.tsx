import { Fragment, useRef, type ComponentRef } from 'react'
import { ScrollView, View, type LayoutChangeEvent } from 'react-native'
import type { PathStage } from '@/course/model/coursePathPosition'
import { Text } from '@/ui/Text'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import { stageKey, type CourseStageGroup } from '../model/courseStageGroups'
import { StageCard } from './StageCard'

export type StageOverlayRequest = PathStage & { kind: 'jump' | 'details' }

/** Its own course and level are those that the path shows. */
export type CourseSelectionProps = PathStage & {
  stages: readonly CourseStageGroup[]
  onSelect: (courseId: string, levelId: string) => void
  onOverlay: (request: StageOverlayRequest) => void
}

const { selector, chapterGap } = COURSE_PATH_LAYOUT
const CONTENT = {
  paddingHorizontal: selector.side,
  paddingTop: selector.listInset,
  paddingBottom: chapterGap,
  gap: selector.gap,
}

/** Every stage of every course. It opens at the one that is shown. */
export function CourseSelection({ stages, onSelect, onOverlay, ...shown }: CourseSelectionProps) {
  const list = useRef<ComponentRef<typeof ScrollView>>(null)
  const hasScrolled = useRef(false)
  function scrollToShown({ nativeEvent }: LayoutChangeEvent): void {
    if (hasScrolled.current) return
    hasScrolled.current = true
    list.current?.scrollTo({
      y: Math.max(0, nativeEvent.layout.y - selector.listInset),
      animated: false,
    })
  }

  return (
    <ScrollView
      ref={list}
      testID="course-stage-list"
      className="flex-1"
      contentContainerStyle={CONTENT}
    >
      {stages.map((group) => (
        <Fragment key={group.id}>
          {stages.length > 1 && (
            <Text typography="title" weight="bold" role="heading" aria-level={2}>
              {group.title}
            </Text>
          )}
          {group.levels.map((stage) => {
            const ids = { courseId: group.id, levelId: stage.id }
            const selected = stageKey(ids) === stageKey(shown)
            return (
              <View key={stageKey(ids)} onLayout={selected ? scrollToShown : undefined}>
                <StageCard
                  stage={stage}
                  selected={selected}
                  onSelect={() =>
                    stage.requiresConfirmation
                      ? onOverlay({ ...ids, kind: 'jump' })
                      : onSelect(group.id, stage.id)
                  }
                  onDetails={() => onOverlay({ ...ids, kind: 'details' })}
                />
              </View>
            )
          })}
        </Fragment>
      ))}
    </ScrollView>
  )
}
