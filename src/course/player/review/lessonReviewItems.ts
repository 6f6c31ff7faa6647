/*
 * Collects the expressions that a lesson's teaching cards contain, and can turn each back into a
 * card. Utterances are first stripped of empty fields, then given a reading if the lesson leaves
 * no doubt about it, and last merged by text and reading. The order of the cards sets both the
 * order of the items and their ids.
 */
import type { AudioMaterial, CourseCard, UtteranceBlock } from '@/course/model/CourseCard'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'

/** One expression that a lesson has taught. */
export type LessonReviewItem = {
  id: string
  text: string
  reading?: string
  meaning?: string
  speech?: ReviewItemSpeech
  identityId?: string
}

export type ReviewItemSpeech = Pick<AudioMaterial, 'uri' | 'text' | 'language' | 'reading'>

type Utterance = Omit<LessonReviewItem, 'id'>

/**
 * Ties the utterance of an `expressionCard` to the card's only audio material, so both places must
 * use it.
 */
const SPEECH_ID = 'speech'

/** Each expression once, where it was first taught. */
export function lessonReviewItems({ cards }: CourseEnvelope): LessonReviewItem[] {
  const utterances = cards.flatMap(taughtUtterances)
  const items = new Map<string, LessonReviewItem>()
  for (const utterance of utterances) {
    const { text } = utterance
    const reading = utterance.reading ?? onlyReading(text, utterances)
    const candidate = { ...utterance, ...(reading && { reading }) }
    // A text without a reading counts as read the way it is written: はい alone and はい read はい share
    // a key.
    const key = JSON.stringify([text, reading ?? text])
    const kept = items.get(key)
    // The map's size numbers the items from `expr-0`. A later utterance changes a kept item only
    // by bringing the `identityId` it lacks: its fields then win, those it leaves out survive, and
    // id and place stay, since setting an existing key does not move it.
    if (!kept) items.set(key, { id: `expr-${items.size}`, ...candidate })
    else if (!kept.identityId && candidate.identityId) items.set(key, { ...kept, ...candidate })
  }
  return [...items.values()]
}

/** The item as a card, so that it is spoken like one. */
export function expressionCard({ id, speech, ...utterance }: LessonReviewItem): CourseCard {
  return {
    schemaVersion: 1,
    id,
    revision: 1,
    category: 'presentation',
    title: utterance.text,
    materials: speech ? [{ kind: 'audio', id: SPEECH_ID, ...speech }] : [],
    activity: {
      kind: 'teaching',
      purpose: 'meaning',
      completion: 'acknowledged',
      content: [{ kind: 'utterance', ...utterance, ...(speech && { audioMaterialId: SPEECH_ID }) }],
    },
  }
}

/** With no field that is empty, so that one utterance can be laid over another. */
function taughtUtterances(card: CourseCard): Utterance[] {
  if (card.activity?.kind !== 'teaching') return []
  return card.activity.content
    .filter((block) => block.kind === 'utterance')
    .map((block) => {
      const { text, meaning, identityId } = block
      const speech = speechOf(block, card)
      // `||` lets an empty reading of the audio fall back to the block's.
      const reading = speech?.reading || block.reading
      return {
        text,
        ...(reading && { reading }),
        ...(meaning && { meaning }),
        ...(speech && { speech }),
        ...(identityId && { identityId }),
      }
    })
}

function speechOf(
  block: UtteranceBlock,
  { materials = [] }: CourseCard,
): ReviewItemSpeech | undefined {
  const audio = materials
    .filter((each) => each.kind === 'audio')
    .find(({ id }) => id === block.audioMaterialId)
  if (!audio) return undefined
  const { uri, text, language, reading = block.reading } = audio
  // A recording keeps nothing but its `uri`, so the item's reading then comes from the block.
  return uri ? { uri } : { text, language, reading }
}

/** A text that is read in two ways in the lesson may be either word. */
function onlyReading(text: string, utterances: readonly Utterance[]): string | undefined {
  // Takes the first two different readings. からい and つらい fill both, so the answer is undefined; からい
  // taught twice fills one and is returned. Missing and empty readings become `[]`, which
  // `flatMap` drops.
  const [reading, another] = new Set(
    utterances.flatMap((each) => (each.text === text && each.reading) || []),
  )
  return another === undefined ? reading : undefined
}
