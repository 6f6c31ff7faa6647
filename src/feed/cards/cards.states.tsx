/*
 * Lists the states in which the component gallery shows the capsule and the three kinds of feed
 * page. Small builders take the props that set a state apart, add the shared sample data, and
 * return a function that renders the result. The pages are put in a frame of the height they have
 * in the feed, with a capsule as their header. One state keeps a count of its own and can be
 * played through; in the others the handlers do nothing.
 */
import { useState } from 'react'
import type { ReactNode } from 'react'
import { View, useWindowDimensions } from 'react-native'
import { FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { t } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { batchInput, milestoneBook, richCard, roundResults, sampleLesson } from './cards.fixture'
import { FeedTaskCapsule } from './FeedTaskCapsule'
import { LearnBatchBoundaryCard } from './LearnBatchBoundaryCard'
import type { LearnBatchPageInput } from './learnBatchPage'
import { RecallMilestoneCompletion } from './RecallMilestoneCompletion'
import { StandardWordCardPage } from './StandardWordCardPage'
import type { StandardWordCardPageProps } from './StandardWordCardPage'

/**
 * Stands in for handlers, so that the controls that depend on one can be given it without any
 * effect.
 */
const nothing = () => {}
const TAB_BAR_HEIGHT = 56

function FeedPage({ children }: { children: ReactNode }) {
  // The pages fill their parent, so they need a definite height here. A window 800 high gives 744.
  // The hook makes the frame follow when the window changes size.
  return (
    <View className="-mx-page" style={{ height: useWindowDimensions().height - TAB_BAR_HEIGHT }}>
      <FeedLayoutProvider>{children}</FeedLayoutProvider>
    </View>
  )
}

/**
 * The transition is derived from the count, so each press makes a step with a higher seq. The
 * press from 9 to 10 still says advance, but ringCelebration makes it a goal because it crosses
 * the total; from 10 to 11 it is over goal. Changing the daily goal moves that point, as total
 * follows it.
 */
function LearningDay() {
  const [current, setCurrent] = useState(7)
  const [dailyGoal, setDailyGoal] = useState(10)
  const [reviewCap, setReviewCap] = useState<number | null>(20)
  return (
    <View className="gap-3">
      <FeedTaskCapsule
        label="N5"
        activeMode="learn"
        scopeSummary="N5 core"
        {...{ current, dailyGoal, reviewCap }}
        total={dailyGoal}
        learnDone={current}
        reviewDone={5}
        reviewDueTotal={30}
        transition={{ seq: current, from: current - 1, to: current, kind: 'advance' }}
        onChangeDailyGoal={setDailyGoal}
        onChangeReviewCap={setReviewCap}
        onOpenBooks={nothing}
        onSelectMode={nothing}
      />
      <AppButton variant="secondary" onPress={() => setCurrent(current + 1)}>
        +1
      </AppButton>
    </View>
  )
}

/**
 * Where no total is given, taskProgress counts towards 10. Null for current is unknown, while
 * leaving it out means 0. So 9 leaves one word, 6 with no new words left is out of words, 10 is
 * reached and 14 is over.
 */
export const feedTaskCapsuleStates: ComponentStates = {
  name: 'FeedTaskCapsule',
  states: {
    'a day to play through': () => <LearningDay />,
    'not known yet': () => (
      <FeedTaskCapsule activeMode="learn" current={null} learnDone={null} reviewDueTotal={null} />
    ),
    'not begun': () => <FeedTaskCapsule activeMode="learn" reviewDueTotal={0} />,
    'one word left': () => <FeedTaskCapsule activeMode="learn" current={9} learnDone={9} />,
    'no more words': () => (
      <FeedTaskCapsule activeMode="learn" current={6} learnDone={6} newWordsLeft={0} />
    ),
    'goal reached': () => <FeedTaskCapsule activeMode="learn" current={10} learnDone={10} />,
    'beyond the goal': () => <FeedTaskCapsule activeMode="learn" current={14} learnDone={14} />,
    // The total of 6 is given here, since the default goal of 10 would otherwise stand for the
    // number of reviews. Two done leave four.
    reviewing: () => (
      <FeedTaskCapsule
        label={t('复习')}
        activeMode="review"
        current={2}
        total={6}
        reviewDone={2}
        onSelectMode={nothing}
      />
    ),
    'in a lesson': () => (
      <FeedTaskCapsule
        label={sampleLesson.shortTag}
        activeMode="learn"
        lessonContext={sampleLesson}
        scopeSummary={sampleLesson.lessonTitle}
        current={3}
        total={sampleLesson.totalWords}
        onOpenPath={nothing}
        onExitLesson={nothing}
      />
    ),
  },
}

/**
 * No total is passed, so the count stands against the default goal of 10.
 */
const capsule = (current: number) => <FeedTaskCapsule activeMode="learn" current={current} />

/**
 * Called once with the props while the table is built; the function it returns renders the page.
 * The props are spread last, so a state can replace the header or the speak handler.
 */
const wordCard = (props: StandardWordCardPageProps) => () => (
  <FeedPage>
    <StandardWordCardPage headerLeading={capsule(3)} onSpeak={nothing} {...props} />
  </FeedPage>
)

/**
 * The optional handlers are given in some states and left out in others, which shows the page with
 * and without them.
 */
export const standardWordCardStates: ComponentStates = {
  name: 'StandardWordCardPage',
  states: {
    'with all details': wordCard({ card: richCard, onSpeakText: nothing, onExplain: nothing }),
    'waiting for the dictionary': wordCard({
      card: { word: '弟', reading: 'おとうと', pitchAccent: '4', meaning: '', loading: true },
      loadingSpeech: true,
    }),
    'a long word that is known and being spoken': wordCard({
      card: {
        word: 'コンビニエンスストア',
        reading: 'コンビニエンスストア',
        pitchAccent: '9',
        pos: 'noun',
        meaning: '',
        senses: [{ gloss: 'convenience store', partsOfSpeech: [], explanation: 'Open all night.' }],
      },
      mastered: true,
      speaking: true,
      onMore: nothing,
    }),
  },
}

const boundary = (part: Partial<LearnBatchPageInput>) => () => {
  // The part is typed by the page's input and not by that of batchInput, so it is laid over the
  // full defaults here. Fields it doesn't name keep their values, such as the daily goal of 10.
  const input = { ...batchInput({}), ...part }
  return (
    <FeedPage>
      <LearnBatchBoundaryCard
        input={input}
        headerLeading={capsule(input.todayNewCount)}
        onAction={nothing}
      />
    </FeedPage>
  )
}

/**
 * Each entry names just what differs from a batch that meets the goal. With reviewsKnown false, a
 * due count of 0 is not final, unlike the 0 of the state before it. In the skipped batch 7
 * completed and 5 skipped make up its 12 words, and 7 stays below the goal.
 */
export const learnBatchBoundaryStates: ComponentStates = {
  name: 'LearnBatchBoundaryCard',
  states: {
    'goal complete': boundary({}),
    'much to review': boundary({ todayNewCount: 20, dueReviewCount: 35 }),
    'below the goal': boundary({ batchSize: 6, todayNewCount: 6, dueReviewCount: 0 }),
    'the reviews are still counted': boundary({ dueReviewCount: 0, reviewsKnown: false }),
    'the book has ended': boundary({
      batchSize: 0,
      batchEnrolledCount: 0,
      todayNewCount: 0,
      dueReviewCount: 0,
      newWords: 'book ended',
    }),
    'words were skipped': boundary({
      batchSize: 12,
      batchCompletedCount: 7,
      batchSkippedCount: 5,
      todayNewCount: 7,
    }),
  },
}

/**
 * The type of the counts is read from roundResults, so an outcome added there can be used here at
 * once. A count left out yields no results.
 */
const milestone = (counts: Parameters<typeof roundResults>[0]) => () => (
  <FeedPage>
    <RecallMilestoneCompletion
      results={roundResults(counts)}
      book={milestoneBook}
      headerLeading={capsule(10)}
      onRestart={nothing}
    />
  </FeedPage>
)

/**
 * The first round has 11 results, and its 2 graduated words match the step from 22 to 24 in
 * milestoneBook.
 */
export const recallMilestoneStates: ComponentStates = {
  name: 'RecallMilestoneCompletion',
  states: {
    'words mastered, and some missed': milestone({ graduated: 2, level_up: 3, relearn: 6 }),
    'words moved up': milestone({ level_up: 4 }),
  },
}
