/*
 * Plans how a sentence is spoken: its text, a reading, an estimated duration, and spans of ids
 * weighted by their beats. The spans come from the analysed chunks of the subtitle if there are
 * any, otherwise from its tokens; with neither, the beats are counted from the text alone. During
 * speech, the same spans turn progress into the ids to light up, so their order must be the order
 * of speaking.
 */
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import {
  japaneseSubtitleChunks,
  type SubtitleChunk,
} from '@/playback/subtitles/japaneseSubtitleChunks'
import { PLAYBACK_SEQUENCE_TIMING } from './playbackSequence'
import { isSpoken, moraCount, withoutPunctuation } from './speechRate'

/** How a sentence is spoken in standard pronunciation. */
export type SentenceSpeechPlan = {
  /** Whether it may be spoken without being asked for. */
  eligible: boolean
  text: string
  /** Helps the synthesiser with kanji that can be read in several ways. */
  reading?: string
  moraTotal: number
  estimatedDurationMs: number
  speechSpans: readonly SpeechSpan[]
}

/** What lights up together while the sentence is spoken. */
export type SpeechSpan = { ids: readonly string[]; moras: number }

/**
 * Holds one reading for each chunk or token, while a span stands for a word, so the two lists
 * needn't be equally long.
 */
type Speech = { spans: SpeechSpan[]; readings: string[] }

const MOST_CHARACTERS = 120
const { estimatedMsPerMora, minSentenceDurationMs, minSentenceMoras } = PLAYBACK_SEQUENCE_TIMING

export function extractSentenceSpeechPlan(
  raw: ClipTranscript | undefined,
  subtitle: ClipTranscript | undefined,
): SentenceSpeechPlan {
  // An empty subtitle text falls through to the raw one, hence || and not ??.
  const text = (subtitle?.targetText || raw?.targetText || '').trim()
  if (!text) {
    return { eligible: false, text, moraTotal: 0, estimatedDurationMs: 0, speechSpans: [] }
  }
  const speech = subtitle && speechOf(subtitle)
  const moraTotal = speech ? totalMoras(speech.spans) : morasOfText(text)
  // A chunk may already end in a comma, so joining ねこが、 and OK。 would double it; runs of commas
  // are cut to one.
  const reading = speech?.readings.join('、').replace(/、+/g, '、')
  return {
    eligible: moraTotal >= minSentenceMoras && text.length <= MOST_CHARACTERS,
    text,
    reading: reading && reading.length <= MOST_CHARACTERS ? reading : undefined,
    moraTotal,
    estimatedDurationMs: Math.max(
      minSentenceDurationMs,
      Math.round(moraTotal * estimatedMsPerMora),
    ),
    speechSpans: speech?.spans ?? [],
  }
}

/** The parts of the sentence that are being spoken, `progress` running from 0 to 1. */
export function activeSpeechTokenIds(
  spans: readonly SpeechSpan[],
  progress: number,
): readonly string[] {
  const total = totalMoras(spans)
  // Written as a negated range so that NaN is refused too. At 0 and at 1 nothing is lit.
  if (total === 0 || !(progress > 0 && progress < 1)) return []
  let spoken = 0
  // Finds the first span whose running sum of beats reaches the progress. With spans of 2 and 6
  // beats, 0.3 × 8 = 2.4 passes the first and stops at the second.
  const active = spans.find(({ moras }) => {
    spoken += moras
    return spoken >= progress * total
  })
  return (active ?? spans.at(-1))?.ids ?? []
}

function speechOf(transcript: ClipTranscript): Speech | undefined {
  const chunks = japaneseSubtitleChunks(transcript)
  // An empty list of chunks counts as no analysis, so the tokens are tried next.
  if (chunks?.length) return speechOfChunks(chunks)
  return transcript.tokens.length > 0 ? speechOfTokens(transcript) : undefined
}

function speechOfChunks(chunks: readonly SubtitleChunk[]): Speech {
  const spans: SpeechSpan[] = []
  const readings = chunks.map(({ words }) => {
    let chunkReading = ''
    for (const word of words) {
      // Collects the word's key, its token keys and the ids of its learning words, so that a match
      // on any of them lights up the whole word.
      const ids = [word.key]
      let moras = 0
      for (const { key, literal, reading, learningWords } of word.tokens) {
        if (isSpoken(literal)) {
          const said = (reading || literal).trim()
          moras += morasOfWord(said, literal)
          ids.push(key, ...learningWords.map(({ tokenId }) => tokenId))
          chunkReading += said
        } else if (/[、。？！?!,，]/.test(literal)) {
          chunkReading += literal
        }
      }
      // A spoken token has at least one beat, so only a word made up of silent tokens gets no
      // span.
      if (moras > 0) spans.push({ ids, moras })
    }
    return chunkReading
  })
  return { spans, readings: readings.filter(Boolean) }
}

function speechOfTokens({ tokens }: ClipTranscript): Speech {
  const spoken = tokens
    .filter(({ surface }) => isSpoken(surface))
    .map(({ tokenId, surface, ruby }) => {
      // A ruby part without a reading is said as written: 食 with た, then べる, gives たべる.
      const said = ruby?.length
        ? ruby.map(({ base, reading }) => reading || base).join('')
        : surface
      return { ids: [tokenId], moras: morasOfWord(said, surface), said }
    })
  return {
    spans: spoken.map(({ ids, moras }) => ({ ids, moras })),
    readings: spoken.map(({ said }) => said),
  }
}

/** A word that isn't given in kana takes about one beat for each character. */
function morasOfWord(said: string, written: string): number {
  // The fallback counts the written form, not the reading. The minimum of 1 keeps a spoken word
  // from getting an empty span.
  return Math.max(1, moraCount(said) ?? written.length)
}

function morasOfText(text: string): number {
  return moraCount(text) ?? withoutPunctuation(text).length
}

function totalMoras(spans: readonly SpeechSpan[]): number {
  return spans.reduce((total, { moras }) => total + moras, 0)
}
