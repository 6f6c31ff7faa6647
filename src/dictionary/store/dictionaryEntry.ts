import { captureFault } from '@/lib/telemetry/monitoring'
import { asRecord, isFilled, isRecord } from '@/lib/valueChecks'

/** A Japanese word, explained in one support language. */
export type DictionaryEntry = {
  /** The word's identity, as a hyphenated UUID. */
  id: string
  word: string
  reading: string
  gloss: string | null
  senses: readonly DictionarySense[]
  forms?: readonly DictionaryForm[]
  authorityKey: string
  definitionSource: string
  pitchAccent?: string | null
  extensions?: DictionaryExtensions | null
}

export type DictionarySense = {
  parts_of_speech: readonly string[]
  gloss: readonly string[]
  explanation?: string | null
  examples: readonly DictionaryExample[] | null
  annotations?: SenseAnnotations | null
}

export type DictionaryExample = { target_text: string; support_text: string }
export type DictionaryForm = { layer: 'writing' | 'reading'; surface: string }

const ANNOTATIONS = ['japanese', 'chinese', 'reading', 'pitchAccent'] as const
export type SenseAnnotations = { [Name in (typeof ANNOTATIONS)[number]]?: string }

export type DictionaryExtensions = {
  related: readonly RelatedWordGroup[]
  phrases: readonly DictionaryPhrase[]
  inflections: readonly InflectionTable[]
}

export type RelatedWordGroup = {
  kind: 'antonym' | 'synonym' | 'related'
  words: readonly DictionaryTerm[]
}

export type DictionaryPhrase = {
  text: string
  words: readonly DictionaryTerm[]
  translation: string
}

export type InflectionTable = {
  kind: 'verb' | 'i_adjective' | 'na_adjective'
  rows: readonly InflectionRow[]
}

export type InflectionRow = { label: string; plain?: DictionaryTerm; polite?: DictionaryTerm }

export type DictionaryTerm = {
  text: string
  reading?: string
  meaning?: string
  identityId?: string
}

/** Refuses the whole list for one invalid entry. */
export function validateEntries(entries: unknown): asserts entries is DictionaryEntry[] {
  if (!Array.isArray(entries)) throw new Error('Invalid dictionary membership.')
  const records = entries.map(asRecord)
  if (new Set(records.map(({ id }) => id)).size < records.length) {
    throw new Error('Invalid dictionary membership.')
  }
  for (const entry of records) {
    validateDictionaryExtensions(entry.extensions)
    validateStoredSenses(entry.senses)
    if (!isEntry(entry)) throw new Error('Invalid dictionary entry.')
  }
}

/** The entries that can be stored. One that can't mustn't take the others along, nor their clips. */
export function soundEntries(entries: readonly unknown[]): DictionaryEntry[] {
  const byId = new Map<unknown, DictionaryEntry>()
  for (const entry of entries) {
    const { id } = asRecord(entry)
    const alone: unknown = [entry]
    try {
      validateEntries(alone)
      if (!byId.has(id)) byId.set(id, alone[0]!)
    } catch (error) {
      captureFault({ domain: 'content', code: 'entry_refused', error, extra: { id } })
    }
  }
  return [...byId.values()]
}

/** The same for the dictionary that comes with clips. */
export function withSoundEntries<Answer extends { dictionary?: { entries: unknown } | null }>(
  answer: Answer,
): Answer {
  const { dictionary } = answer
  if (!Array.isArray(dictionary?.entries)) return answer
  return { ...answer, dictionary: { ...dictionary, entries: soundEntries(dictionary.entries) } }
}

export function validateDictionaryExtensions(
  value: unknown,
): asserts value is DictionaryExtensions | null | undefined {
  if (!isAbsent(value) && !isExtensions(value)) throw new Error('Invalid dictionary extensions.')
}

export function validateStoredSenses(value: unknown): asserts value is DictionarySense[] {
  if (!areSenses(value)) throw new Error('Invalid dictionary senses.')
}

export function projectDictionaryExtensions(value: unknown): DictionaryExtensions | undefined {
  validateDictionaryExtensions(value)
  return value ?? undefined
}

/** What can be shown of stored annotations, however they look. */
export function projectSenseAnnotations(value: unknown): SenseAnnotations | undefined {
  if (!isRecord(value)) return undefined
  const texts = ANNOTATIONS.filter((name) => isText(value[name])).map((name) => [name, value[name]])
  return texts.length > 0 ? Object.fromEntries(texts) : undefined
}

type Check = (value: unknown) => boolean

const isText: Check = (value) => typeof value === 'string'
const isUuid: Check = (value) =>
  typeof value === 'string' && /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/.test(value)
const isAbsent: Check = (value) => value === undefined || value === null

const textUpTo =
  (length: number): Check =>
  (value) =>
    typeof value === 'string' && value !== '' && value.length <= length
const oneOf =
  (...texts: string[]): Check =>
  (value) =>
    texts.some((text) => text === value)
const optional =
  (check: Check): Check =>
  (value) =>
    value === undefined || check(value)
const nullable =
  (check: Check): Check =>
  (value) =>
    value === null || check(value)
const listOf =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(check)
const filledListOf =
  (check: Check): Check =>
  (value) =>
    listOf(check)(value) && (value as unknown[]).length > 0
const recordWith =
  (fields: Record<string, Check>): Check =>
  (value) =>
    isRecord(value) && Object.entries(fields).every(([name, check]) => check(value[name]))
const recordOfOnly =
  (fields: Record<string, Check>): Check =>
  (value) =>
    recordWith(fields)(value) &&
    Object.keys(value as object).every((name) => Object.hasOwn(fields, name))

const isTerm = recordOfOnly({
  text: isFilled,
  reading: optional(isText),
  meaning: optional(isText),
  identityId: optional(isUuid),
})

const isExtensions = recordOfOnly({
  related: listOf(
    recordOfOnly({ kind: oneOf('antonym', 'synonym', 'related'), words: listOf(isTerm) }),
  ),
  phrases: listOf(recordOfOnly({ text: isFilled, words: listOf(isTerm), translation: isText })),
  inflections: listOf(
    recordOfOnly({
      kind: oneOf('verb', 'i_adjective', 'na_adjective'),
      rows: listOf(
        recordOfOnly({ label: isFilled, plain: optional(isTerm), polite: optional(isTerm) }),
      ),
    }),
  ),
})

const areSenses = listOf(
  recordOfOnly({
    parts_of_speech: filledListOf(isFilled),
    gloss: filledListOf(isFilled),
    explanation: optional(nullable(isFilled)),
    examples: nullable(listOf(recordWith({ target_text: isFilled, support_text: isFilled }))),
    annotations: optional(
      nullable(
        recordOfOnly(Object.fromEntries(ANNOTATIONS.map((name) => [name, optional(isText)]))),
      ),
    ),
  }),
)

const isEntry = recordWith({
  id: isUuid,
  word: isFilled,
  reading: isText,
  gloss: nullable(isText),
  forms: optional(
    listOf(recordOfOnly({ layer: oneOf('writing', 'reading'), surface: textUpTo(200) })),
  ),
  authorityKey: isFilled,
  definitionSource: isFilled,
  pitchAccent: optional(nullable(textUpTo(32))),
})
