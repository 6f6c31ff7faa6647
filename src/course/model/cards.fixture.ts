/*
 * Builds small course cards, materials and attempts for tests. The builders nest: text fills
 * prompts and options, those fill the exercises, and card wraps an activity with its materials.
 * Defaults are chosen to agree with the card rules, so a test needs to change only the field it is
 * about.
 */
import type {
  CourseActivity,
  CourseBlock,
  CourseCard,
  CourseMaterial,
  ExerciseActivity,
  VideoBlock,
  VideoMaterial,
} from './CourseCard'
import { isExercise } from './cardContent'
import { startAttempt, type CourseAttempt } from './courseAttempt'
import type { CourseEnvelope } from './courseEnvelope'

export const text = (text: string): CourseBlock => ({ kind: 'text', text })
/**
 * One array shared by the exercises below; a test that changed it in place would alter them all.
 */
export const ASK = [text('选出答案')]

/**
 * The default span runs forward, 1000 to 3000. Fields in more come last and win, so a test can set
 * a reversed span.
 */
export const video = (id: string, more: Partial<VideoMaterial> = {}): VideoMaterial => ({
  kind: 'video',
  id,
  clipId: `clp_${id}`,
  digest: 'd',
  startMs: 1000,
  endMs: 3000,
  ...more,
})

export const videoBlock = (
  materialIds: string[],
  captions: VideoBlock['captions'] = { mode: 'hidden' },
): VideoBlock => ({ kind: 'video', materialIds, display: 'video', captions })

/**
 * The category follows from the activity, because assertMaterials refuses a card where the two
 * disagree.
 */
export const card = (
  activity: CourseActivity,
  materials: CourseMaterial[] = [],
  id = 'card',
): CourseCard => ({
  id,
  revision: 1,
  schemaVersion: 1,
  title: 'Title',
  category: isExercise(activity) ? 'exercise' : 'presentation',
  activity,
  materials,
})

/**
 * The utterance has only kind and text, which lets the card go without a recording as long as it
 * has no materials.
 */
export const usage = (text = 'これは本です'): CourseActivity => ({
  kind: 'teaching',
  purpose: 'usage',
  completion: 'acknowledged',
  content: [{ kind: 'utterance', text }],
})

const option = (id: string) => ({ id, content: [text(`option ${id}`)] })

/** One sound exercise of each kind. */
export const exercises = {
  choice: {
    kind: 'choice',
    prompt: ASK,
    options: [option('a'), option('b')],
    correctOptionId: 'a',
  },
  gapSelect: {
    kind: 'gapSelect',
    prompt: ASK,
    sentence: [{ text: 'これ' }, { slotId: 'g' }, { text: '本です' }],
    gaps: [{ id: 'g', options: [option('a'), option('b')], correctOptionId: 'b' }],
  },
  tapComplete: {
    kind: 'tapComplete',
    prompt: ASK,
    sentence: [{ slotId: 'g' }, { text: 'と' }, { slotId: 'h' }],
    gaps: [
      { id: 'g', correctTokenId: '1' },
      { id: 'h', correctTokenId: '2' },
    ],
    tokens: [
      { id: '1', text: 'ねこ', reading: 'ねこ' },
      { id: '2', text: 'ねこ', reading: 'ねこ' },
      { id: '3', text: '犬', reading: 'いぬ' },
    ],
  },
  wordOrder: {
    kind: 'wordOrder',
    prompt: ASK,
    tokens: [
      { id: '1', text: 'これは' },
      { id: '2', text: 'ほん' },
      { id: '3', text: 'OK' },
    ],
    acceptedOrders: [['1', '2']],
    prefix: '「',
    suffix: 'です」',
  },
  write: {
    kind: 'write',
    prompt: ASK,
    tracingId: 'あ',
    target: 'あ',
    assessment: 'guidedPath',
    completion: 'correct',
    cuePolicy: 'open',
  },
} satisfies Record<string, ExerciseActivity>

/**
 * The overrides must follow the spread, since startAttempt sets the first card as current and
 * nothing as completed.
 */
export const finishedAttempt = (lesson: CourseEnvelope): CourseAttempt => ({
  ...startAttempt(lesson),
  currentCardId: null,
  completed: lesson.cards.map(({ id }) => id),
})
