import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { japaneseAnalysisOf, type AnalysisToken } from '@/learning/content/japaneseAnalysis'

// A small kana is said in one beat with these, and has its own after any other: ねぇ takes two.
const JOINS_BEFORE =
  /[きしちにひみりぎじぢびぴふゔてでキシチニヒミリギジヂビピフヴテデ][ゃゅょャュョ]|[ふゔうてでとどすずつくぐしじちフヴウテデトドスズツクグシジチ][ぁぃぅぇぉゎァィゥェォヮ]/g
const KANA = /^[\u3041-\u3096\u30a1-\u30fa\u30fc]*$/
const PAUSE_WITHIN_SPEECH_MS = 250

/** The beats of a text in kana, or null when it holds anything else. */
export function moraCount(text: string): number | null {
  const kana = withoutPunctuation(text.normalize('NFKC'))
  return KANA.test(kana) ? kana.replace(JOINS_BEFORE, '.').length : null
}

export function withoutPunctuation(text: string): string {
  return text.replace(/[\p{P}\p{Z}\s]/gu, '')
}

/** Beats in a second between two points of a clip, or null when they can't be told exactly. */
export function estimateSpeechRate(
  transcript: ClipTranscript | undefined,
  startMs: number | undefined,
  endMs: number | undefined,
): number | null {
  if (!transcript || !isGiven(startMs) || !isGiven(endMs) || endMs <= startMs) return null
  const analysis = japaneseAnalysisOf(transcript.japaneseAnalysis, transcript.targetText)
  const tokens = analysis?.paragraphs
    .flatMap(({ chunks }) => chunks)
    .flatMap(({ words }) => words)
    .flatMap((word) => word.tokens)
    .filter(({ literal, timing }) => {
      const isOutside = timing && (timing.endMs <= startMs || timing.startMs >= endMs)
      return isSpoken(literal) && !isOutside
    })

  let moras = 0
  const spans: Span[] = []
  for (const { literal, reading, timing } of tokens ?? []) {
    const count = moraCount(reading || literal)
    if (count === null || !timing || timing.startMs < startMs || timing.endMs > endMs) return null
    moras += count
    spans.push(timing)
  }
  const voicedMs = voicedTime(spans)
  return moras > 0 && voicedMs > 0 ? (moras * 1000) / voicedMs : null
}

/** Whether there is something to say: punctuation is silent. */
export function isSpoken(literal: string): boolean {
  return /[\p{L}\p{N}]/u.test(literal)
}

type Span = NonNullable<AnalysisToken['timing']>

/** Overlapping spans count once, and short pauses count as speech. */
function voicedTime(spans: readonly Span[]): number {
  let voiced = 0
  let end = -Infinity
  for (const span of [...spans].sort((a, b) => a.startMs - b.startMs)) {
    const goesOn = span.startMs - end <= PAUSE_WITHIN_SPEECH_MS
    voiced += goesOn ? Math.max(0, span.endMs - end) : span.endMs - span.startMs
    end = Math.max(end, span.endMs)
  }
  return voiced
}

function isGiven(value: number | undefined): value is number {
  return Number.isFinite(value)
}
