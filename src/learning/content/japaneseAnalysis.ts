import { isFilled, isRecord, isWritten } from '@/lib/valueChecks'

/** A subtitle taken apart. Ids are decimal texts, since they may exceed what a number holds. */
export type JapaneseAnalysis = { paragraphs: readonly AnalysisParagraph[] }

export type AnalysisParagraph = {
  paragraphID: number
  sentenceID: number
  chunks: readonly AnalysisChunk[]
}

export type AnalysisChunk = {
  id: string
  link?: string | null
  linkLevel?: string | null
  text?: string | null
  words: readonly AnalysisWord[]
}

export type AnalysisWord = {
  id: string
  literal: string
  explanations?: readonly AnalysisExplanation[]
  learningTokenIds?: readonly string[]
  pos?: string | null
  lemma?: string | null
  reading?: string | null
  transcription?: string | null
  tokens: readonly AnalysisToken[]
}

export type AnalysisToken = {
  id: string
  literal: string
  explanations?: readonly AnalysisExplanation[]
  timing?: { startMs: number; endMs: number }
  pos?: string | null
  /** What kind of its part of speech, "*" for no special one. */
  pos2?: string | null
  lemma?: string | null
  inflectionType?: string | null
  inflectionForm?: string | null
  romanization?: string | null
  reading?: string | null
}

export type AnalysisExplanation = {
  text: string
  source: string
  supportLanguage: string
  baseForm?: string
  reading?: string
}

/** The analysis itself when it is well formed and spells exactly this subtitle. */
export function japaneseAnalysisOf(
  analysis: unknown,
  targetText: string,
): JapaneseAnalysis | undefined {
  if (!isRecord(analysis)) return undefined
  const text = joinedText(analysis.paragraphs, paragraphKey, paragraphText)
  return text === targetText ? (analysis as JapaneseAnalysis) : undefined
}

type Json = Record<string, unknown>
type Reader = (item: Json) => string | undefined

/** What the items of a list spell together, or nothing when one is malformed or comes twice. */
function joinedText(items: unknown, keyOf: Reader, textOf: Reader): string | undefined {
  if (!Array.isArray(items) || items.length === 0) return undefined
  const keys = new Set<string>()
  let joined = ''
  for (const item of items) {
    if (!isRecord(item)) return undefined
    const key = keyOf(item)
    const text = textOf(item)
    if (key === undefined || keys.has(key) || text === undefined) return undefined
    keys.add(key)
    joined += text
  }
  return joined
}

function paragraphKey({ paragraphID, sentenceID }: Json): string | undefined {
  return isInt32(paragraphID) && isInt32(sentenceID) ? `${paragraphID} ${sentenceID}` : undefined
}

function paragraphText({ chunks }: Json): string | undefined {
  return joinedText(chunks, decimalId, chunkText)
}

function chunkText({ link, linkLevel, text, words }: Json): string | undefined {
  if (![link, linkLevel].every((id) => isMissing(id) || isDecimalId(id))) return undefined
  const spelled = joinedText(words, decimalId, wordText)
  return isMissing(text) || text === '' || text === spelled ? spelled : undefined
}

function wordText(word: Json): string | undefined {
  const { literal, explanations, learningTokenIds, pos, lemma, reading, transcription } = word
  const wellFormed =
    areExplanations(explanations) &&
    (learningTokenIds === undefined || areDistinctTexts(learningTokenIds)) &&
    [pos, lemma, reading, transcription].every(isOptionalText)
  const spelled = wellFormed ? joinedText(word.tokens, decimalId, tokenText) : undefined
  return spelled === literal ? spelled : undefined
}

function tokenText(token: Json): string | undefined {
  const { literal, explanations, timing, pos, lemma, reading } = token
  const { inflectionType, inflectionForm, romanization } = token
  const wellFormed =
    areExplanations(explanations) &&
    (timing === undefined || isTiming(timing)) &&
    [pos, lemma, inflectionType, inflectionForm, romanization, reading].every(isOptionalText)
  return wellFormed && isFilled(literal) ? literal : undefined
}

function areExplanations(value: unknown): boolean {
  if (value === undefined) return true
  return (
    Array.isArray(value) &&
    value.every(isExplanation) &&
    areDistinctTexts(value.map(({ supportLanguage }) => supportLanguage))
  )
}

function isExplanation(value: unknown): boolean {
  if (!isRecord(value)) return false
  const { text, source, supportLanguage, baseForm, reading } = value
  return (
    [text, source, supportLanguage].every(isWritten) &&
    [baseForm, reading].every((each) => each === undefined || isWritten(each))
  )
}

function isTiming(value: unknown): boolean {
  if (!isRecord(value)) return false
  const { startMs, endMs } = value
  return (
    Number.isInteger(startMs) &&
    Number.isInteger(endMs) &&
    0 <= (startMs as number) &&
    (startMs as number) <= (endMs as number)
  )
}

function areDistinctTexts(value: unknown): boolean {
  return Array.isArray(value) && value.every(isFilled) && new Set(value).size === value.length
}

const decimalId: Reader = ({ id }) => (isDecimalId(id) ? id : undefined)

function isDecimalId(value: unknown): value is string {
  if (typeof value !== 'string' || !/^(0|-?[1-9]\d{0,18})$/.test(value)) return false
  return BigInt.asIntN(64, BigInt(value)) === BigInt(value)
}

const isInt32 = (value: unknown): value is number =>
  Number.isInteger(value) && value === ~~(value as number)
const isMissing = (value: unknown) => value === undefined || value === null
const isOptionalText = (value: unknown) => isMissing(value) || typeof value === 'string'
