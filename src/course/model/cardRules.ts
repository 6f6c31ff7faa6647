/*
 * Refuses a course card whose parts do not fit together, stopping at the first broken rule.
 * assertCardRules settles the card contract and the activity kind, then the materials, then the
 * blocks shown before and after the answer, then the rules of the exercise itself. One context
 * goes along with the block checks and gathers the ids of the materials in use, so the test for
 * unused materials has to come last. The helpers branch on the kind without asking again whether
 * it is known.
 */
import { isWritten } from '@/lib/valueChecks'
import { assessmentPrompt } from './assessmentPrompt'
import { assertBlockRules, hasSpokenCaptions, type BlockContext } from './blockRules'
import { capabilityAdapters } from './capabilityAdapters'
import { cardBlocks, isExercise } from './cardContent'
import { areDistinct, distinctIds, isJapaneseReading, recordsOf, rule } from './cardRule'
import type {
  CourseActivity,
  CourseBlock,
  CourseCard,
  CourseChoice,
  CourseMaterial,
  GapSelectActivity,
  SentencePart,
  TapCompleteActivity,
  TeachingActivity,
  WordOrderActivity,
  WriteActivity,
} from './CourseCard'

/** Drawings to follow with a finger, by tracing id. `target` is the text that is drawn. */
export type TracingImages = ReadonlyMap<string, { target: string }>

/**
 * Matches one Han character anywhere in a text, so mixed writing such as 食べる counts too. Without
 * the g flag, test keeps no position between calls.
 */
const HAN = /\p{Script=Han}/u
const KANA = /[\u3041-\u3096\u30a1-\u30fa\uff66-\uff9d]/

/**
 * Throws the first rule that a card breaks. With `authoring`, it is also held to what makes a good
 * question; published lessons may be older than those rules.
 */
export function assertCardRules(
  value: unknown,
  tracingImages: TracingImages,
  { authoring = false }: { authoring?: boolean } = {},
): asserts value is CourseCard {
  const card = recordsOf([value as CourseCard])[0]!
  const activity = card.activity!
  const isCard = card.schemaVersion === 1 && typeof activity === 'object' && activity !== null
  rule(isCard, 'Unsupported course card: card contract')
  // Object.hasOwn ignores inherited keys, so a kind such as "toString" is refused as unknown.
  const isKnown = Object.hasOwn(capabilityAdapters, activity.kind)
  rule(isKnown, `Unsupported course card: ${activity.kind}`)
  if (authoring && isExercise(activity) && activity.kind !== 'write') {
    rule(
      assessmentPrompt(recordsOf(activity.prompt)).explanation.length === 0,
      'assessment: explanatory prompt reveals the tested rule; move definitions to teaching or feedback',
    )
  }

  const materials = assertMaterials(card)
  // The map is keyed by material id, which is sound only because assertMaterials has already
  // refused duplicates.
  const context: BlockContext = {
    activity,
    materials: new Map(materials.map((material) => [material.id, material])),
    authoring,
    used: new Set(),
  }
  const primary = recordsOf(cardBlocks(card))
  assertBlockRules(context, primary, { isPrimary: true })
  for (const blocks of blocksAfterAnswer(activity)) {
    assertBlockRules(context, blocks, { isPrimary: false })
  }
  assertActivity(context, tracingImages)

  const videos = primary.filter(({ kind }) => kind === 'video')
  // Only primary blocks count here: sound in an option or in feedback does not make a listening
  // card.
  rule(
    activity.cuePolicy !== 'listeningOnly' ||
      videos.length > 0 ||
      primary.some(({ kind }) => kind === 'audio'),
    'listeningOnly: missing video or audio stimulus',
  )
  if (activity.kind === 'teaching') assertPronunciation(activity, primary, materials)
  rule(videos.length <= 1, 'video: at most one primary video block')
  rule(activity.kind !== 'write' || videos.length === 0, 'tracing: no video')
  rule(
    activity.kind !== 'flashcard' || (videos.length === 1 && primary.length === 1),
    'flashcard: one video',
  )
  // Needs the used set from the primary blocks, the feedback and the options; run any earlier, it
  // would refuse materials that only an option plays.
  rule(
    materials.every(({ id }) => context.used.has(id)),
    'materials: unused definitions',
  )
}

/**
 * The category is worked out from the activity, and the card's own category must agree with it.
 */
function assertMaterials(card: CourseCard): readonly CourseMaterial[] {
  const category = isExercise(card.activity!) ? 'exercise' : 'presentation'
  rule(!('presentation' in card), 'Unsupported course card: obsolete presentation field')
  rule(Array.isArray(card.materials), 'Unsupported course card: materials')
  rule(card.category === category, 'Unsupported course card: category')
  rule(!('requiredPlayback' in card), 'Unsupported course card: playback gate')
  const materials = recordsOf(card.materials)
  distinctIds(materials, 'materials')
  for (const material of materials) {
    if (material.kind === 'video') {
      const { id, startMs, endMs } = material
      // A span from 1000 to 3000 passes and one from 3000 to 3000 fails. A missing bound fails as
      // well, since comparing with undefined gives false.
      rule(endMs > startMs, `video ${id}: empty/reversed span`)
    }
    if (material.kind !== 'audio') continue
    const { uri, text, language, reading } = material
    if (uri === undefined) {
      // Without a recording there must be text to speak and a language with its region: "ja-JP"
      // passes, "ja" and "ja-jp" do not.
      rule(isWritten(text) && /^[a-z]{2,3}-[A-Z]{2}$/.test(String(language)), 'speech source')
    } else {
      // A recording excludes text, so a material has one source of sound and never two that could
      // disagree.
      rule(/^https:\/\/\S+$/.test(uri) && text === undefined, 'audio source')
    }
    rule(reading === undefined || isJapaneseReading(reading), 'speech reading must be Japanese')
  }
  return materials
}

/** What shows only after the learner has answered, or turned the card. */
function blocksAfterAnswer(activity: CourseActivity): (readonly CourseBlock[])[] {
  if (activity.kind === 'teaching') return []
  if (activity.kind === 'flashcard') return [activity.answer]
  // Feedback and each of its three parts may be absent; the filter leaves only the lists that
  // exist.
  const { explanation, correct, incorrect } = activity.feedback ?? {}
  return [explanation, correct, incorrect].filter((blocks) => blocks !== undefined)
}

/**
 * Teaching and flashcard match no case and pass through, as their rules stand in assertCardRules.
 */
function assertActivity(context: BlockContext, tracingImages: TracingImages): void {
  const { activity, authoring } = context
  switch (activity.kind) {
    case 'choice':
      return assertChoice(context, activity)
    case 'gapSelect':
      return assertGapSelect(context, activity)
    case 'tapComplete':
      return assertTapComplete(activity)
    case 'wordOrder':
      return assertWordOrder(activity, { authoring })
    case 'write':
      return assertWrite(activity, tracingImages)
  }
}

/**
 * Serves a choice exercise and also each gap of a gapSelect, so option ids need to be distinct
 * only within their own gap.
 */
function assertChoice(context: BlockContext, choice: CourseChoice): void {
  const options = recordsOf(choice.options)
  distinctIds(options, 'options')
  rule(
    options.some(({ id }) => id === choice.correctOptionId),
    'correctOptionId: missing option',
  )
  for (const { content } of options) assertBlockRules(context, content, { isPrimary: false })
}

function assertGapSelect(context: BlockContext, activity: GapSelectActivity): void {
  const gaps = recordsOf(activity.gaps)
  assertSlots(activity.sentence, gaps, 'gaps')
  for (const gap of gaps) assertChoice(context, gap)
}

function assertTapComplete(activity: TapCompleteActivity): void {
  const gaps = recordsOf(activity.gaps)
  const tokens = recordsOf(activity.tokens)
  assertSlots(activity.sentence, gaps, 'tapComplete gaps')
  distinctIds(tokens, 'tapComplete tokens')
  const correct = gaps.map(({ correctTokenId }) => correctTokenId)
  rule(
    correct.every((id) => tokens.some((token) => token.id === id)),
    'tapComplete: missing answer token',
  )
  // Tokens are told apart by id, not by text. Two gaps that both want ねこ need two tokens with that
  // text; pointing both gaps at token "1" fails. Tokens that no gap wants are allowed.
  rule(areDistinct(correct), 'tapComplete: each gap needs its own token instance')
  rule(
    tokens.every(({ text, reading }) => !HAN.test(text) || isWritten(reading)),
    'tapComplete: kanji token needs an explicit reading',
  )
}

function assertWordOrder(activity: WordOrderActivity, { authoring }: { authoring: boolean }): void {
  const tokens = recordsOf(activity.tokens)
  distinctIds(tokens, 'tokens')
  // Looks at all tokens, including those that no accepted order uses.
  rule(
    !tokens.some(({ text }) => HAN.test(text)),
    'wordOrder tokens must use Japanese readings; native-language translation ordering is forbidden',
  )
  for (const order of activity.acceptedOrders ?? []) {
    // Five chunks pass and six fail, but only while authoring, so a longer published card still
    // loads.
    rule(
      !authoring || order.length <= 5,
      'wordOrder: use gapSelect when an answer needs more than five chunks',
    )
    // An unknown id becomes undefined in the list, which the next rule looks for.
    const ordered = order.map((id) => tokens.find((token) => token.id === id))
    rule(!ordered.includes(undefined), 'acceptedOrders: missing token')
    // One token with kana is enough, so "OK" may stand beside これは. An empty order fails here,
    // because some finds nothing in an empty list.
    rule(
      ordered.some((token) => KANA.test(token?.text ?? '')),
      'wordOrder: assemble Japanese with kana; Chinese/native-language translation ordering is forbidden',
    )
  }
}

function assertWrite(activity: WriteActivity, tracingImages: TracingImages): void {
  const { tracingId, target, assessment, completion, feedback, cuePolicy } = activity
  const drawing = tracingImages.get(tracingId)
  rule(
    drawing !== undefined &&
      drawing.target === target &&
      assessment === 'guidedPath' &&
      completion === 'correct' &&
      !('mode' in activity),
    'write: missing or mismatched tracing asset',
  )
  // Even an empty list is refused, since an array is truthy. An explanation is still allowed.
  rule(
    !feedback?.correct && !feedback?.incorrect,
    'guidedPath: completion is supplied by the tracing surface',
  )
  rule(cuePolicy === 'open', 'write: requires a visible reference')
}

function assertSlots(
  sentence: readonly SentencePart[],
  gaps: readonly { id: string }[],
  label: string,
): void {
  // Text parts have no slotId and vanish in the flatMap: slot g, the text と and slot h give ["g",
  // "h"].
  const slots = recordsOf(sentence).flatMap(({ slotId }) => slotId ?? [])
  rule(slots.length > 0, `${label}: no slots`)
  rule(areDistinct(slots), `${label}: repeated slot`)
  distinctIds(gaps, label)
  // Both lists are free of repeats by now, so equal length and every gap found among the slots
  // mean the two sets are the same. Their order may differ.
  rule(
    slots.length === gaps.length && gaps.every(({ id }) => slots.includes(id)),
    `${label}: slot mismatch`,
  )
}

/** A card that teaches Japanese needs a recording, unless it only explains how a word is used. */
function assertPronunciation(
  { purpose }: TeachingActivity,
  content: readonly CourseBlock[],
  materials: readonly CourseMaterial[],
): void {
  const utterances = content.filter((block) => block.kind === 'utterance')
  // Two keys means kind and text alone. A third key, even one set to undefined, ends the
  // exemption, and so does any material on the card.
  const isPlainUsage =
    purpose === 'usage' &&
    materials.length === 0 &&
    utterances.length === content.length &&
    utterances.every((block) => Object.keys(block).length === 2)
  if (isPlainUsage || content.some((block) => block.kind === 'video' && hasSpokenCaptions(block))) {
    return
  }
  const spoken = utterances.filter(({ audioMaterialId }) => audioMaterialId)
  rule(
    spoken.length > 0 || content.some(({ kind }) => kind === 'audio'),
    'teaching: standard pronunciation required',
  )
  // An audio block satisfies the rule above but does not speak for the utterances: one utterance
  // without its own audioMaterialId still fails.
  rule(spoken.length === utterances.length, 'teaching utterance: standard pronunciation required')
}
