/*
 * Tests how content is read from a card: its videos, its goal, its right answer and grade, and the
 * cards derived from it with a text fallback or a single video. The constants below add a speech,
 * a question that names two videos and a plain utterance to the shared fixtures.
 */
import { expect, it } from 'vitest'
import { cardCorrect, correctAnswerText } from './capabilityAdapters'
import { cardGoal, cardVideos } from './cardContent'
import { ASK, card, exercises, text, usage, video, videoBlock } from './cards.fixture'
import type { CourseActivity, CourseMaterial } from './CourseCard'
import { cardFallbackText, cardWithTextFallback, cardWithVideo } from './derivedCards'

const { choice, gapSelect, tapComplete, wordOrder, write } = exercises
const speech = { kind: 'audio', id: 's', text: 'いぬ', language: 'ja-JP' } as const
/**
 * The prompt names `v` and `w`; each test decides which of them exist by the materials it passes.
 */
const watch: CourseActivity = { ...choice, prompt: [videoBlock(['v', 'w'])] }
const book = { kind: 'utterance', text: 'ほん' } as const

it('finds the videos of a card', () => {
  // `v` has no material and is left out without an error.
  expect(cardVideos(card(watch, [speech, video('w')]))).toEqual([video('w')])
  // A video among the materials doesn't count when the prompt doesn't name it.
  expect(cardVideos(card(choice, [video('w')]))).toEqual([])
  // A lesson of a newer release is opened too.
  expect(cardVideos({ id: 'card', revision: 1 })).toEqual([])
})

// The fifth row has no accepted orders, so only prefix and suffix are left: 「です」.
it.each<[CourseActivity, string]>([
  [choice, 'option a'],
  [gapSelect, 'これoption b本です'],
  [tapComplete, 'ねことねこ'],
  [wordOrder, '「これはほんです」'],
  [{ ...wordOrder, acceptedOrders: undefined }, '「です」'],
  [write, 'あ'],
  [usage(), ''],
])('shows the right answer: $kind', (activity, answer) => {
  expect(correctAnswerText(card(activity))).toBe(answer)
})

it('grades exercises only', () => {
  expect(cardCorrect(card(usage()))).toBeUndefined()
  // No answer was given, and an exercise counts that as wrong rather than as ungraded.
  expect(cardCorrect(card(choice))).toBe(false)
})

it('names what a lesson teaches first', () => {
  const rule = { ...usage(), content: [text('一'), book] } as CourseActivity
  // The question in front is skipped, and the second teaching card adds nothing. The two blocks
  // are joined by a line break.
  expect(cardGoal([card(choice), card(rule), card(usage())])).toBe('一\nほん')
  expect(cardGoal([card(choice)])).toBe('')
})

// The rows go down the order of sources: the video's own text beats the caller's, then come the
// utterance and the speech. The blank text given in the third row is passed over. The last two
// columns are the given text and the expected words.
it.each<[string, CourseActivity, CourseMaterial[], string | undefined, string]>([
  ['its video', watch, [video('v', { fallbackText: 'ねこ' })], 'とり', 'ねこ'],
  ['the caller', watch, [video('v')], 'とり', 'とり'],
  ['its utterance', { ...choice, prompt: [...ASK, book] }, [speech], ' ', 'ほん'],
  ['its speech', watch, [speech], undefined, 'いぬ'],
  ['nobody', watch, [], undefined, ''],
])('reads a card in the words of %s', (_whose, activity, materials, given, words) => {
  const original = card(activity, materials)
  expect(cardFallbackText(original, given)).toBe(words)
  // Without any words the card keeps its title and its content is empty.
  expect(cardWithTextFallback(original, given)).toMatchObject({
    id: 'card',
    title: words || 'Title',
    category: 'presentation',
    materials: [],
    activity: { kind: 'teaching', content: words ? [{ kind: 'utterance', text: words }] : [] },
  })
})

it('narrows a taught card to one video', () => {
  const taught = { ...usage(), content: [videoBlock(['v', 'w'])] } as CourseActivity
  const original = card(taught, [speech, video('v'), video('w')])
  const narrowed = cardWithVideo(original, 'w')
  // Only the other video is dropped; the speech stays.
  expect(narrowed.materials).toEqual([speech, video('w')])
  expect(cardVideos(narrowed)).toEqual([video('w')])
  // An unknown video ID gives back the very same object, and so does a question below, even though
  // `w` is one of its videos.
  expect(cardWithVideo(original, 'x')).toBe(original)
  const question = card(watch, [video('v'), video('w')])
  expect(cardWithVideo(question, 'w')).toBe(question)
})
