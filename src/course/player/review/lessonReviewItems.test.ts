/*
 * Checks how `lessonReviewItems` turns a lesson's cards into items: what is merged, when a missing
 * reading is filled in, and which sound an item keeps. The helpers build teaching cards with a
 * single utterance each, so every case reads as a list of what was taught in order.
 */
import { expect, it } from 'vitest'
import { card, exercises, usage } from '@/course/model/cards.fixture'
import type {
  CourseActivity,
  CourseCard,
  CourseMaterial,
  UtteranceBlock,
} from '@/course/model/CourseCard'
import { lessonReviewItems } from './lessonReviewItems'

const teaching = (block: Omit<UtteranceBlock, 'kind'>, materials?: CourseMaterial[]) =>
  card({ ...usage(), content: [{ kind: 'utterance', ...block }] } as CourseActivity, materials)
const itemsOf = (...cards: CourseCard[]) =>
  lessonReviewItems({ id: 'l', title: 'L', revision: 1, cards })

// The choice card teaches nothing, so 犬 uses up no id. The second 猫 brings an `identityId` and is
// laid over the first; the second はい brings none, so its other meaning is dropped.
it('lists what was taught once, at its first place, with what later cards add', () => {
  expect(
    itemsOf(
      teaching({ text: '猫', meaning: 'cat' }),
      card({ ...exercises.choice, prompt: [{ kind: 'utterance', text: '犬' }] }),
      teaching({ text: 'はい', meaning: 'yes' }),
      teaching({ text: '猫', reading: 'ねこ', identityId: 'idn' }),
      teaching({ text: 'はい', reading: 'はい', meaning: 'here you are' }),
      teaching({ text: '本', meaning: '' }),
    ),
  ).toEqual([
    { id: 'expr-0', text: '猫', reading: 'ねこ', meaning: 'cat', identityId: 'idn' },
    { id: 'expr-1', text: 'はい', reading: 'はい', meaning: 'yes' },
    { id: 'expr-2', text: '本' },
  ])
})

// With からい and つらい both taught, the bare 辛い stays an item of its own.
it('guesses no reading for a text that is read in two ways', () => {
  const items = itemsOf(
    teaching({ text: '辛い' }),
    teaching({ text: '辛い', reading: 'からい' }),
    teaching({ text: '辛い', reading: 'つらい' }),
  )
  expect(items.map(({ reading }) => reading)).toEqual([undefined, 'からい', 'つらい'])
})

// Audio made from text brings its own reading, which beats the block's; a recording has none, so
// はし stays.
it.each([
  { audio: { text: '箸', language: 'ja-JP', reading: 'ハシ' }, reading: 'ハシ' },
  { audio: { uri: 'https://m/a.mp3' }, reading: 'はし' },
])('speaks an item as its card did: $audio', ({ audio, reading }) => {
  const [item] = itemsOf(
    teaching({ text: '箸', reading: 'はし', audioMaterialId: 's' }, [
      { kind: 'audio', id: 's', ...audio },
    ]),
  )
  expect(item).toMatchObject({ reading, speech: audio })
})
