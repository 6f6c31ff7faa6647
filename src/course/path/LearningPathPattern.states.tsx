/*
 * Sample states for the component gallery, covering the path, the lesson popover and the course
 * stages. Two sample levels and a learner who is partway through one of them feed the fixture
 * helpers, which build the props for the real components. Each exported set maps a state's name to
 * a function that renders it.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { COURSE_PATH_LAYOUT } from './coursePathLayout'
import { LearningPathPattern } from './LearningPathPattern'
import type { LearningPathPatternProps } from './LearningPathPatternProps'
import type { CourseStage } from './model/courseStageGroups'
import { LessonPopoverCard, popoverTint } from './node/LessonPopoverCard'
import {
  sampleLevel,
  sampleNode,
  samplePatternProps,
  sampleUnit,
  type SampleLearner,
} from './samplePath.fixture'
import { PathNextStageFooter } from './stages/PathNextStageFooter'
import { StageCard } from './stages/StageCard'

/**
 * Height of the frame around a path that has nodes; one without any gets 400.
 */
const WHOLE_LEVEL = 1120
const nothing = () => {}
const lessons = (...ids: string[]) => ids.map((lessonId) => ({ lessonId, subtitle: 'ねこです。' }))

const kana = sampleLevel('Kana', [
  sampleUnit(
    'mivelo:alphabet:hiragana',
    [
      sampleNode('あ・か・さ', { artworkId: 'hiragana-row-a' }),
      sampleNode('Review', { kind: 'review' }),
      sampleNode('た・な・は', { artworkId: 'hiragana-row-t' }),
      sampleNode('Writing', { kind: 'writing' }),
      sampleNode('Theory', { kind: 'theory' }),
    ],
    'Hiragana',
  ),
])

const beginner = sampleLevel(
  'mivelo-basic:beginner',
  [
    sampleUnit(
      'mivelo:lesson:cd4e09115f92d0a23645916ffd6b85a6',
      [
        sampleNode('Hello', { artworkId: 'basic-1-greetings', subtitle: 'こんにちは' }),
        sampleNode('My family', { artworkId: 'family-possession' }),
        sampleNode('Pets', {
          artworkId: 'animals-demonstratives',
          sessions: lessons('cat', 'dog'),
        }),
      ],
      'Greetings',
    ),
    sampleUnit(
      'mivelo:lesson:ed57ed917683cbe73a5393b8ed98bdc6',
      [
        sampleNode('By train', { sessions: lessons('train', 'bus', 'ship') }),
        sampleNode('Speaking', { kind: 'speaking' }),
      ],
      'Getting around',
    ),
  ],
  { title: 'Beginner', artworkId: 'stage-beginner' },
)

/**
 * Node names and lesson ids stand side by side in these lists: 'Hello' is a node, 'cat' is one of
 * the two lessons in 'Pets'. That leaves 'dog' open, and 'By train' with two lessons out of three
 * published.
 */
const underWay: SampleLearner = {
  levels: [beginner],
  done: ['Hello', 'cat'],
  skipped: ['My family'],
  unpublished: ['ship', 'Speaking'],
}

/**
 * The props are made once per state, outside the returned function, so they keep their identity
 * when the state is drawn again. change is spread last and wins over the learner's props, but the
 * height doesn't take it into account.
 */
const screen = (learner: SampleLearner, change: Partial<LearningPathPatternProps> = {}) => {
  const props = samplePatternProps(learner)
  return () => (
    <View className="-mx-page" style={{ height: props.nodeStates.size > 0 ? WHOLE_LEVEL : 400 }}>
      <LearningPathPattern {...props} {...change} />
    </View>
  )
}

/**
 * 'failed' needs positionReady false as well, because LearningPathPattern shows its failure page
 * only while the position is unknown.
 */
export const learningPathStates: ComponentStates = {
  name: 'LearningPathPattern',
  ground: 'sheet',
  states: {
    'a new learner, on the solid track': screen({ levels: [kana, beginner] }),
    'under way on the illustrated track': screen(underWay),
    'offline, in a level without units': screen(
      { levels: [sampleLevel('Basic', [])] },
      { offline: true },
    ),
    failed: screen({ levels: [] }, { positionReady: false, failed: true }),
  },
}

function Popover({ nodeId, failedId }: { nodeId: string; failedId?: string }): ReactNode {
  const { nodeStates, ...actions } = samplePatternProps(underWay)
  // nodeId must name a node of underWay's levels; any other gives no state, and reading its status
  // on the next line throws.
  const state = nodeStates.get(nodeId)!
  const backgroundColor = useThemeColor(popoverTint(state.status).fill)
  return (
    <View
      className="px-4 py-5"
      style={{ backgroundColor, borderRadius: COURSE_PATH_LAYOUT.popupRadius }}
    >
      <LessonPopoverCard
        node={sampleNode(nodeId)}
        sectionId=""
        state={state}
        ready
        loading={false}
        openingError={
          failedId ? { lessonId: failedId, offline: nodeId === 'Pets', retry: nothing } : undefined
        }
        actions={actions}
        viewportHeight={640}
      />
    </View>
  )
}

export const lessonPopoverStates: ComponentStates = {
  name: 'LessonPopoverCard',
  ground: 'sheet',
  states: {
    current: () => <Popover nodeId="Pets" />,
    done: () => <Popover nodeId="Hello" />,
    skipped: () => <Popover nodeId="My family" />,
    // A failed lesson is marked offline on 'Pets' and as an ordinary failure on other nodes.
    offline: () => <Popover nodeId="Pets" failedId="dog" />,
    'ahead, with a lesson that failed and one to come': () => (
      <Popover nodeId="By train" failedId="bus" />
    ),
  },
}

/**
 * Starts from the first level of the first group, so underWay must keep at least one level. The
 * counts are set by hand: 1 of 40 done unless change says otherwise.
 */
const stage = (change: Partial<CourseStage> = {}): CourseStage => ({
  ...samplePatternProps(underWay).stages[0]!.levels[0]!,
  courseCount: 40,
  completedCount: 1,
  example: 'これは ねこです。',
  ...change,
})
const farStage = () => stage({ completedCount: 0, requiresConfirmation: true })

const card = (shown: CourseStage, selected = false) => (
  <StageCard stage={shown} selected={selected} onSelect={nothing} onDetails={nothing} />
)
/**
 * Leaving out nextStage gives the end of the course.
 */
const footer = (complete: boolean, nextStage?: CourseStage) => (
  <PathNextStageFooter
    currentStageComplete={complete}
    nextStage={nextStage}
    onNext={nothing}
    onOpenAllStages={nothing}
  />
)

export const courseStageStates: ComponentStates = {
  name: 'CourseStages',
  states: {
    'the shown stage': () => card(stage(), true),
    'far ahead': () => card(farStage()),
    // 40 equals the courseCount that stage() sets, so no lesson is left.
    complete: () => card(stage({ completedCount: 40 })),
    'without lessons or picture': () =>
      card(stage({ courseCount: 0, completedCount: 0, artwork: undefined })),
    'next, after a complete stage': () => footer(true, stage()),
    'next, as a jump': () => footer(false, farStage()),
    'the end of the course': () => footer(true),
  },
}
