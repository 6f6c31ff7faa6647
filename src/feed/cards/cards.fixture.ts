/*
 * Sample data for the gallery states of the feed cards. Constants serve where one example is
 * enough; functions build the input where states differ in a few numbers. The numbers agree with
 * each other, so a change to one may call for a change to its neighbours.
 */
import type { FeedLessonContext } from './FeedTaskCapsule'
import type { RecallMilestoneBook, RecallRoundResult } from './RecallMilestoneCompletion'
import type { LearnBatchBoundaryInput } from './resolveLearnBatchBoundary'
import type { StandardWordCard } from './StandardWordCard'

export const sampleLesson: FeedLessonContext = {
  courseTitle: 'Japanese',
  stageTitle: 'Beginner',
  unitTitle: 'Greetings',
  lessonNumber: 2,
  shortTag: 'Hello',
  lessonTitle: 'Hello again',
  totalWords: 8,
}

/**
 * Optional parts are given in some entries and left out in others: a sense with a Japanese text,
 * one with an explanation and three with neither, a form without a polite variant, a related word
 * without a reading or meaning.
 */
export const richCard: StandardWordCard = {
  word: '食べる',
  reading: 'たべる',
  romaji: 'taberu',
  pitchAccent: '2',
  pos: 'verb · transitive',
  tags: ['common', 'N5'],
  meaning: 'eat',
  senses: [
    { gloss: 'to eat', partsOfSpeech: ['verb'], japanese: '食物を口に入れ、かんで飲み込む。' },
    { gloss: 'to live on', partsOfSpeech: ['verb'], explanation: 'Said of a salary or a trade.' },
    { gloss: 'to have a meal', partsOfSpeech: [] },
    { gloss: 'to use up', partsOfSpeech: [] },
    { gloss: 'to feed on', partsOfSpeech: [] },
  ],
  phrases: [
    { text: 'ご飯を食べる', translation: 'to have a meal' },
    { text: '食べていく', translation: 'to make a living' },
  ],
  inflections: [
    { label: 'Present', plain: '食べる', polite: '食べます' },
    { label: 'Past', plain: '食べた', polite: '食べました' },
    { label: 'Te-form', plain: '食べて' },
  ],
  related: [
    { kind: 'synonym', words: [{ text: '召し上がる', reading: 'めしあがる', meaning: 'to dine' }] },
    { kind: 'related', words: [{ text: '飲む', reading: 'のむ' }, { text: 'パン' }] },
  ],
}

/**
 * The defaults describe a finished batch that just meets the goal of 10. Its 5 enrolled words take
 * the book's initial count from 3 to 8. The merge is shallow: a part that names book has to bring
 * the whole book.
 */
export const batchInput = (part: Partial<LearnBatchBoundaryInput>): LearnBatchBoundaryInput => ({
  batchSize: 10,
  batchCompletedCount: 10,
  batchSkippedCount: 0,
  batchEnrolledCount: 5,
  todayNewCount: 10,
  dailyNewGoal: 10,
  dueReviewCount: 12,
  book: {
    bookTitle: 'N5 core',
    masteredCount: 10,
    solidCount: 5,
    consolidatingCount: 0,
    initialBefore: 3,
    initialAfter: 8,
    totalWords: 63,
  },
  ...part,
})

/**
 * Two words were mastered, 22 to 24, which leaves the book one short of its next milestone of 25.
 * The four groups add up to 56 of the 96 words.
 */
export const milestoneBook: RecallMilestoneBook = {
  bookTitle: 'N5 core',
  totalWords: 96,
  masteredBefore: 22,
  masteredAfter: 24,
  solidCount: 14,
  familiarCount: 11,
  initialCount: 7,
  nextMilestone: 25,
}

/** A round with so many words of each outcome. */
export const roundResults = (counts: { graduated?: number; level_up?: number; relearn?: number }) =>
  (['graduated', 'level_up', 'relearn'] as const).flatMap((kind) =>
    Array.from({ length: counts[kind] ?? 0 }, (): RecallRoundResult => ({
      word: '水',
      reading: 'みず',
      meaning: 'water',
      stepOutcome: { kind },
    })),
  )
