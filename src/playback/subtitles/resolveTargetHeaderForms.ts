/*
 * Decides whether a clip is headed by the target's written form or by the form spoken in it. Cheap
 * checks on the request and the dictionary entry come first, then the target is looked up in the
 * analysed chunks and its tokens are examined. Whatever is missing or doubtful falls back to the
 * written form, and `baseForm` is set only when the spoken form wins.
 */
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { japaneseSubtitleChunks, type SubtitleToken } from './japaneseSubtitleChunks'
import { findTargetWord } from './subtitleTarget'

/** What the header reads of a dictionary entry. */
export type TargetHeaderEntry = {
  definitions: readonly { senses: readonly { partsOfSpeech: readonly string[] }[] }[]
  extensions?: { inflections?: readonly unknown[] }
}

export type TargetHeaderForms = {
  headline: string
  /** The form of the dictionary, when the headline shows the one of the clip. */
  baseForm?: string
}

/**
 * Compared with parts of speech that `japanesePartOfSpeech` has already translated, so a verb
 * arrives as 動詞 and not as Doushi.
 */
const PREDICATES = new Set(['動詞', '形容詞', '形容動詞', '形状詞', '助動詞'])
const PARTICLES = new Set(['助詞', 'Joshi'])
const LINKING_PARTICLES = new Set([
  'て',
  'で',
  'ば',
  'ちゃ',
  'じゃ',
  'たり',
  'だり',
  'ながら',
  'つつ',
])
// Patterns, alternatives and explanations aren't said as they are written.
const NOT_A_PLAIN_WORD = /[〜～~・…\s/／+＋()（）「」『』[\]【】]/
/**
 * The English labels must match as a whole, the Japanese and Chinese ones anywhere in the label.
 * Without a g flag, `test` keeps no position between calls, so the constant can be shared.
 */
const EXPRESSION =
  /^(?:exp|expr|expression|idiom|phrase|grammar)$|表現|表现|[惯慣]用|短[语語]|[词詞][组組]|句型|[语語]法/i
const INFLECTING =
  /verb|adj|動詞|动词|[一二三][类類]|[一五]段|[サカ][変变]|形容[詞词]|[なナ]形容|形状[詞词]|^v[1-5ksz]/i

/** Heads the clip with the target as it is said there: 食べた, with 食べる beside it. */
export function resolveTargetHeaderForms({
  targetWrittenForm,
  transcript,
  identityId,
  cardKind = 'word',
  entry,
}: {
  targetWrittenForm: string
  transcript: ClipTranscript
  identityId?: string
  cardKind?: string
  entry?: TargetHeaderEntry
}): TargetHeaderForms {
  const written = targetWrittenForm.trim()
  const asWritten = { headline: written }
  if (!written || !identityId || cardKind !== 'word' || NOT_A_PLAIN_WORD.test(written)) {
    return asWritten
  }
  const inflects = Boolean(entry?.extensions?.inflections?.length)
  if (!mayInflect(entry, inflects)) return asWritten

  const target = findTargetWord(japaneseSubtitleChunks(transcript), identityId)
  if (!target) return asWritten
  const { word, learningWord, tokens } = target
  // A token's selection holds the literal of its whole word, so the first token is enough to get
  // 食べた from 食べ and た.
  const spoken = tokens[0].selection.literal.trim()
  // The learned surface has to cover the whole word. If only 食べ is learned in 食べた, the headline
  // stays as written.
  if (!spoken || spoken === written || learningWord.surface.trim() !== spoken) return asWritten
  if (hasPhraseLinkParticle(word.tokens)) return asWritten

  // One sign of inflection is enough: the dictionary lists inflections, the word is a predicate,
  // or one of its tokens is a predicate or has a form other than the plain one.
  const isInflected = inflects || isPredicate(word) || word.tokens.some(changesItsForm)
  return isInflected ? { headline: spoken, baseForm: written } : asWritten
}

function mayInflect(entry: TargetHeaderEntry | undefined, inflects: boolean): boolean {
  const senses = entry?.definitions.flatMap((definition) => definition.senses) ?? []
  const labels = senses.flatMap(({ partsOfSpeech }) => partsOfSpeech)
  // `every` is true for an empty list, so without the length check an entry that has no senses
  // would pass for an expression.
  const isExpression =
    senses.length > 0 &&
    senses.every(({ partsOfSpeech }) => partsOfSpeech.some((label) => EXPRESSION.test(label)))
  if (isExpression) return false
  // An entry without labels, or no entry at all, doesn't rule inflection out; the tokens decide
  // later.
  return inflects || labels.length === 0 || labels.some((label) => INFLECTING.test(label))
}

/** Whether a particle makes the word a phrase. The て of 食べて doesn't, it belongs to the verb. */
function hasPhraseLinkParticle(tokens: readonly SubtitleToken[]): boolean {
  // This is -1 when the word has no predicate, and then any particle makes it a phrase.
  const predicate = tokens.findIndex(isPredicate)
  return tokens.some(({ pos, pos2, literal }, index) => {
    if (!pos || !PARTICLES.has(pos)) return false
    // The finer tag decides when there is one; the list of literals only stands in for a missing
    // tag or '*'. So ながら tagged '*' still links.
    const links = pos2 && pos2 !== '*' ? pos2 === '接続助詞' : LINKING_PARTICLES.has(literal)
    // A linking particle belongs to the verb only when it follows the predicate: て at index 1
    // after 食べ at 0 is fine, て before 食べ isn't.
    return !(links && predicate >= 0 && index > predicate)
  })
}

function changesItsForm(token: SubtitleToken): boolean {
  const { inflectionForm } = token
  const isPlain =
    !inflectionForm ||
    inflectionForm === '*' ||
    inflectionForm === '基本形' ||
    inflectionForm.startsWith('終止形')
  return isPredicate(token) || !isPlain
}

function isPredicate({ pos }: { pos?: string }): boolean {
  return pos !== undefined && PREDICATES.has(pos)
}
