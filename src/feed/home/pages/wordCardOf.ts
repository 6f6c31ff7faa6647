import { headwordRomaji } from '@/dictionary/detail/headwordRomaji'
import type { WordLookupEntry } from '@/dictionary/store/WordLookupResult'
import type { StandardWordCard } from '@/feed/cards/StandardWordCard'
import { joinGlosses } from '@/i18n/translator'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import type { SpeechRequest } from '@/media/speech/speechRequest'
import { japaneseSubtitleChunks } from '@/playback/subtitles/japaneseSubtitleChunks'
import { targetContextMeaning } from '@/playback/subtitles/subtitleTarget'

type Word = {
  identityId: string
  writtenForm: string
  reading?: string
  transcript: ClipTranscript
}

export const WORD_CARD_CONTEXT = 'wordcard'

const SPOKEN_PHRASES = 5
const SPOKEN_RELATED_WORDS = 4

/** What the dictionary says of a word, filled up with what its clip says. */
export function wordCardOf(word: Word, entry: WordLookupEntry | undefined): StandardWordCard {
  const { identityId, writtenForm, transcript } = word
  const spoken = spokenForm(transcript, identityId)
  const senses = entry?.definitions.flatMap((definition) => definition.senses) ?? []
  const { phrases = [], inflections = [], related = [] } = entry?.extensions ?? {}
  const reading = entry?.reading || word.reading || spoken?.reading || ''
  const pos = senses[0]?.partsOfSpeech.join(' · ') || spoken?.pos
  const romaji = reading ? headwordRomaji(writtenForm, reading, pos) : undefined
  return {
    word: writtenForm,
    reading,
    romaji: romaji === reading ? undefined : romaji,
    pitchAccent: entry?.pitchAccent,
    pos,
    tags: entry?.tags,
    meaning: targetContextMeaning(transcript, identityId) || joinGlosses(senses[0]?.glosses ?? []),
    senses: senses
      .map(({ glosses, partsOfSpeech, annotations, explanation }) => ({
        ...annotations,
        gloss: joinGlosses(glosses),
        partsOfSpeech,
        explanation,
      }))
      .filter(({ gloss }) => gloss),
    phrases: phrases.map(({ text, translation }) => ({
      text,
      translation: translation || undefined,
    })),
    inflections: inflections
      .flatMap(({ rows }) => rows)
      .map(({ label, plain, polite }) => ({ label, plain: plain?.text, polite: polite?.text })),
    related,
  }
}

/** What a card can speak, the likeliest first. */
export function pronunciationsOf(card: StandardWordCard, identityId: string): SpeechRequest[] {
  const { word, reading, pitchAccent, phrases = [], related = [] } = card
  const requests: SpeechRequest[] = [
    { text: word, reading, identityId, pitchAccent },
    ...phrases.slice(0, SPOKEN_PHRASES).map(({ text }) => ({ text })),
    ...related
      .flatMap(({ words }) => words.slice(0, SPOKEN_RELATED_WORDS))
      .map((other) => ({ text: other.text, reading: other.reading })),
  ]
  return requests
    .filter(({ text }) => text)
    .map((request) => ({
      ...request,
      reading: request.reading || undefined,
      context: WORD_CARD_CONTEXT,
    }))
}

/** The word's reading and part of speech where the clip first says it. */
function spokenForm(transcript: ClipTranscript, identityId: string) {
  for (const { words } of japaneseSubtitleChunks(transcript) ?? []) {
    const token = words
      .flatMap(({ tokens }) => tokens)
      .find(({ learningWords }) => learningWords.some((word) => word.identityId === identityId))
    const reading = token?.selection.reading ?? token?.reading
    const pos = token?.selection.pos ?? token?.pos
    if (reading || pos) return { reading, pos }
  }
  return undefined
}
