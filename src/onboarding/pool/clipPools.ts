/*
 * Parses the marked text of the phrases into one pool per tier while the module loads. `wordOf`
 * turns a marked word into spans and a token, `entryOf` joins them into an entry with its takes,
 * and the showcase then picks from the finished pools. The constants used on the way must stay
 * above the pools; the functions below are hoisted.
 */
import type {
  OnboardingClipEntry,
  OnboardingClipTake,
  OnboardingSpan,
  PackagedClip,
  TakeSlot,
  VideoPoolTier,
} from './OnboardingClipEntry'
import { montage, packagedTakes } from './packagedTakes.generated'
import { PHRASES, type Phrase } from './phrases'
import { makeTakes, TAKE_LETTERS, takeAt } from './takes'

/**
 * Three characters give 93, raised to 94; four give 124; five give 155, cut to 152.
 */
const BRUSH = { least: 94, most: 152, perCharacter: 31 }
/**
 * Matches either a run with its reading in brackets, or plain kana and punctuation. 好[す]き gives 好
 * with す, then き. Kanji without brackets match neither and would vanish from the word.
 */
const KANJI_OR_KANA = /([^[\]ぁ-ヿ]+)\[(.+?)\]|[ぁ-ヿ、。？！]+/g

const poolOf = (tier: VideoPoolTier) =>
  PHRASES[tier].map((phrase, position) => entryOf(phrase, tier, position))

export const ONBOARDING_POOL_BY_TIER: Record<VideoPoolTier, readonly OnboardingClipEntry[]> = {
  T1_intro: poolOf('T1_intro'),
  T2_a1: poolOf('T2_a1'),
  T3_a2: poolOf('T3_a2'),
  T4_b1: poolOf('T4_b1'),
}

export const GOAL_MONTAGE_MEDIA: PackagedClip = montage

export type ShowcasePhrase = Omit<OnboardingClipEntry, 'takes'> & {
  takes: readonly OnboardingClipTake[]
}

/**
 * Picked by position, so reordering a tier's phrases changes what the launch screen shows. Slots
 * 2, 0, 1 play takes C, A, B.
 */
export const LAUNCH_SHOWCASE_PHRASES: readonly ShowcasePhrase[] = [
  showcased(ONBOARDING_POOL_BY_TIER.T3_a2[0]!, [0, 2, 1]),
  showcased(ONBOARDING_POOL_BY_TIER.T2_a1[1]!, [2, 0, 1]),
  showcased(ONBOARDING_POOL_BY_TIER.T2_a1[4]!, [0, 2, 1]),
]

export const getPrimerPosterForTier = (tier: VideoPoolTier) =>
  takeAt(ONBOARDING_POOL_BY_TIER[tier][0]!, 0).poster

function showcased(entry: OnboardingClipEntry, slots: readonly TakeSlot[]): ShowcasePhrase {
  return { ...entry, takes: slots.map((slot) => takeAt(entry, slot)) }
}

function entryOf(phrase: Phrase, tier: VideoPoolTier, position: number): OnboardingClipEntry {
  // Position 1 of T2_a1 becomes T2_P2. The packaged takes are looked up by this id, so a phrase
  // that moves gets the takes of its new place.
  const id = `${tier.slice(0, 2)}_P${position + 1}`
  const words = phrase.words.split(' ').map(wordOf)
  const tokens = words.map(({ token }) => token)
  // The first star wins. Without one this is -1, and the next line throws while the module loads.
  const at = tokens.findIndex(({ isTarget }) => isTarget)
  const { literal, reading = literal } = tokens[at]!
  const literals = tokens.map((token) => token.literal)
  return {
    id,
    tier,
    identityId: `idn_ja_${phrase.romaji}`,
    targetWord: literal,
    targetReading: reading,
    wordBrushWidth: Math.min(
      BRUSH.most,
      Math.max(BRUSH.least, literal.length * BRUSH.perCharacter),
    ),
    sentenceBefore: literals.slice(0, at).join(''),
    sentenceTarget: literal,
    sentenceAfter: literals.slice(at + 1).join(''),
    meaningEn: phrase.meaning[0],
    meaningZh: phrase.meaning[1],
    targetMeaningEn: phrase.gloss[0],
    targetMeaningZh: phrase.gloss[1],
    posEn: phrase.label[0],
    posZh: phrase.label[1],
    contextualNoteEn: phrase.note[0],
    contextualNoteZh: phrase.note[1],
    spans: words.flatMap(({ spans }) => spans),
    tokens,
    takes: makeTakes(
      id,
      position,
      TAKE_LETTERS.map((letter) => packagedTakes[`${id}_${letter}`]),
    ),
  }
}

function wordOf(marked: string) {
  // Undefined rather than false, so that unmarked words count as having no flag.
  const isTarget = marked.startsWith('*') || undefined
  const [written = '', pos] = marked.replace('*', '').split('/')
  const spans = [...written.matchAll(KANJI_OR_KANA)].map(
    ([kana, kanji, reading]): OnboardingSpan => ({ base: kanji ?? kana, reading, isTarget }),
  )
  const literal = spans.map(({ base }) => base).join('')
  // 間[ま]に合[あ]う gives まにあう beside the literal 間に合う. For pure kana the two are equal, and the token
  // carries no reading.
  const reading = spans.map((span) => span.reading ?? span.base).join('')
  return {
    spans,
    token: { literal, reading: reading === literal ? undefined : reading, pos, isTarget },
  }
}
