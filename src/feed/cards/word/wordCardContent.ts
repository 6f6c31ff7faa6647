import { t } from '@/i18n/translator'
import { WORD_FLASHCARD_PRESENTATION as LIMITS } from '@/ui/clip-geometry/clipPresentation'
import type { StandardWordCard, WordCardSense } from '../StandardWordCard'

export type WordCardContent = ReturnType<typeof wordCardContent>

/** What the card shows of a word. A line that would only repeat the one above it is left out. */
export function wordCardContent(card: StandardWordCard) {
  const { word, pos, pitchAccent, senses = [] } = card
  const [first] = senses
  const reading = unlessRepeated(card.reading, word)
  const phrases = card.phrases?.slice(0, LIMITS.maxPhrases) ?? []
  const inflections = card.inflections?.slice(0, LIMITS.maxInflectionRows) ?? []
  const related = (card.related ?? [])
    .map((group) => ({ ...group, words: group.words.slice(0, LIMITS.maxRelatedPerGroup) }))
    .filter((group) => group.words.length > 0)
  const annotated = Boolean(first?.japanese || first?.chinese || first?.explanation)
  const readingsDiffer = senses.some((sense) => unlessRepeated(sense.reading, card.reading))
  return {
    word,
    reading,
    pitchAccent,
    romaji: unlessRepeated(card.romaji, card.reading),
    meaning: first?.gloss ?? unlessRepeated(card.meaning, word),
    loading: card.loading ?? false,
    levelTag: card.tags?.find((tag) => /N[1-5]|JLPT/i.test(tag)),
    // With a reading, the accent is drawn over it.
    frontMeta: joined([pos, reading ? undefined : pitchAccent]),
    backMeta: joined([reading, pos, pitchAccent && t('音调 {{accent}}', { accent: pitchAccent })]),
    note: first?.explanation?.trim() || first?.japanese?.trim() || undefined,
    senses: senses.map((sense) => senseContent(sense, { readingsDiffer, pitchAccent })),
    phrases,
    inflections,
    related,
    hasBackDetails:
      senses.length > 1 || annotated || phrases.length + inflections.length + related.length > 0,
  }
}

function senseContent(
  sense: WordCardSense,
  card: { readingsDiffer: boolean; pitchAccent?: string },
) {
  const reading = card.readingsDiffer ? sense.reading : undefined
  const accent = reading ? sense.pitchAccent : unlessRepeated(sense.pitchAccent, card.pitchAccent)
  const chinese = sense.chinese?.trim()
  return {
    gloss: sense.gloss,
    meta: joined([...sense.partsOfSpeech, reading, accent]),
    japanese: sense.japanese || undefined,
    chinese: unlessRepeated(chinese, sense.gloss),
    explanation: unlessRepeated(sense.explanation?.trim(), sense.gloss, chinese),
  }
}

const unlessRepeated = (text: string | undefined, ...above: (string | undefined)[]) =>
  text && !above.includes(text) ? text : undefined

const joined = (parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ') || undefined
