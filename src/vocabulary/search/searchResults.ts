import { asRecord, isFilled, isRecord } from '@/lib/valueChecks'

// Part of this is written by a model. What has the wrong shape is left out, so the rest can show.

export type DictionarySuggestHit = {
  /** Empty for a word that has no identity yet. */
  id: string
  authorityKey: string
  headword: string
  reading: string
  primaryGloss: string
  pos: readonly string[]
}

export type DictionarySuggestResult = {
  hits: readonly DictionarySuggestHit[]
  total: number
  /** What the text seems to be, such as "word", "sentence" or "question". */
  intent: string
  deepSearchRecommended: boolean
  canDeepSearch: boolean
  deepSearchLabel?: string
  /** The text was read as another form. */
  queryBanner?: { from: string; to: string }
}

/** A word in an answer that can be looked up. */
export type AiLinkedToken = {
  surface: string
  headword?: string
  lemma?: string
  reading?: string
  primaryGloss?: string
  identityId?: string
  pos?: string
  isContentWord: boolean
}

type AiCard = { reading?: string; coreTerms: readonly AiLinkedToken[] }
export type AiTerm = AiCard & { headword: string; pitchAccent?: string }
export type AiExpression = AiCard & { expression: string }

export type AiResult = {
  sourceLabel?: string
  terms: readonly AiTerm[]
  expressions: readonly AiExpression[]
  answerMarkdown: string
  linkedTokens: readonly AiLinkedToken[]
}

export type DeepSearchEvent =
  | { event: 'lexicon'; data: DictionarySuggestResult }
  | { event: 'stage'; data: { label: string } }
  | { event: 'semantic'; data: { related: readonly DictionarySuggestHit[] } }
  | { event: 'ai_done'; data: AiResult }
  | { event: 'ai_gated'; data: { reason: string } }
  | { event: 'stage_error'; data: { stage: string; message: string } }
  | { event: 'done'; data: object }

type Fields = Record<string, unknown>

export function decodeSuggestResult(answer: unknown): DictionarySuggestResult {
  const fields = asRecord(answer)
  const hits = listOf(fields.hits, hitOf)
  const { from, to } = asRecord(fields.queryBanner)
  return {
    hits,
    total: Number.isSafeInteger(fields.total) ? (fields.total as number) : hits.length,
    intent: textOf(fields.intent) ?? '',
    deepSearchRecommended: fields.deepSearchRecommended === true,
    canDeepSearch: fields.canDeepSearch === true,
    deepSearchLabel: textOf(fields.deepSearchLabel),
    queryBanner: isFilled(from) && isFilled(to) ? { from, to } : undefined,
  }
}

/** Undefined for an event that this version doesn't know. */
export function decodeDeepSearchEvent(
  event: string | undefined,
  value: unknown,
): DeepSearchEvent | undefined {
  const data = asRecord(value)
  const text = (name: string) => textOf(data[name]) ?? ''
  switch (event) {
    case 'lexicon':
      return { event, data: decodeSuggestResult(data) }
    case 'stage':
      return { event, data: { label: text('label') } }
    case 'semantic':
      return { event, data: { related: listOf(data.related, hitOf) } }
    case 'ai_done':
      return { event, data: aiResultOf(data) }
    case 'ai_gated':
      return { event, data: { reason: text('reason') } }
    case 'stage_error':
      return { event, data: { stage: text('stage'), message: text('message') } }
    case 'done':
      return { event, data }
    default:
      return undefined
  }
}

function aiResultOf(fields: Fields): AiResult {
  return {
    sourceLabel: textOf(fields.sourceLabel),
    terms: listOf(fields.terms, ({ headword, pitchAccent, ...card }) =>
      isFilled(headword)
        ? { headword, pitchAccent: textOf(pitchAccent), ...cardOf(card) }
        : undefined,
    ),
    expressions: listOf(fields.expressions, ({ expression, ...card }) =>
      isFilled(expression) ? { expression, ...cardOf(card) } : undefined,
    ),
    answerMarkdown: textOf(fields.answerMarkdown) ?? '',
    linkedTokens: listOf(fields.linkedTokens, tokenOf),
  }
}

function cardOf({ reading, coreTerms }: Fields): AiCard {
  return { reading: textOf(reading), coreTerms: listOf(coreTerms, tokenOf) }
}

function hitOf(fields: Fields): DictionarySuggestHit | undefined {
  if (!isFilled(fields.headword)) return undefined
  return {
    id: textOf(fields.id) ?? '',
    authorityKey: textOf(fields.authorityKey) ?? '',
    headword: fields.headword,
    reading: textOf(fields.reading) ?? '',
    primaryGloss: textOf(fields.primaryGloss) ?? '',
    pos: Array.isArray(fields.pos) ? fields.pos.filter(isFilled) : [],
  }
}

function tokenOf(fields: Fields): AiLinkedToken | undefined {
  if (!isFilled(fields.surface)) return undefined
  return {
    surface: fields.surface,
    headword: textOf(fields.headword),
    lemma: textOf(fields.lemma),
    reading: textOf(fields.reading),
    primaryGloss: textOf(fields.primaryGloss),
    identityId: textOf(fields.identityId),
    pos: textOf(fields.pos),
    isContentWord: fields.isContentWord === true,
  }
}

function listOf<T>(value: unknown, decode: (fields: Fields) => T | undefined): T[] {
  return Array.isArray(value) ? value.filter(isRecord).flatMap((item) => decode(item) ?? []) : []
}

function textOf(value: unknown): string | undefined {
  return isFilled(value) ? value : undefined
}
