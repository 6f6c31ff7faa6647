import { useSyncExternalStore } from 'react'
import { localization } from '@/platform/localization'
import {
  AVAILABLE_INTERFACE_LANGUAGES,
  DEFAULT_UI_LANGUAGE,
  resolveInterfaceLanguage,
  supportedUiLanguage,
} from './languages'
import { en } from './texts/en'
import { zhCN } from './texts/zhCN'
import { zhHant } from './texts/zhHant'

export type TextVariables = Readonly<Record<string, string | number>>

/** Interface texts that the server publishes for one language, by their source text. */
export type PublishedMessages = Readonly<Record<string, string>>

/** The Simplified Chinese by which the tables know a text. Give it to `t` where it is drawn. */
export type SourceText = keyof typeof zhHant

export type Translator = { readonly language: string }

// Maps, because published texts come from outside: a source text may be called "constructor".
const tables = new Map([
  ['en', new Map(Object.entries(en))],
  ['zh-CN', new Map(Object.entries(zhCN))],
  ['zh-Hant', new Map(Object.entries(zhHant))],
])
const published = new Map<string, PublishedMessages>()
const dateFormats = new Map<string, Intl.DateTimeFormat>()
const numberFormats = new Map<string, Intl.NumberFormat>()
const pluralRules = new Map<string, Pick<Intl.PluralRules, 'select'>>()
const subscribers = new Set<() => void>()

let translator: Translator = Object.freeze({ language: deviceInterfaceLanguage() })
let pendingChange: { observed?: string } | null = null

/** The text to show for a Simplified Chinese source text. Call it when the text is drawn, not before. */
export function t(key: SourceText, variables?: TextVariables): string {
  const chain = lookupChain(translator.language)
  const count = variables?.count
  const text = findText(chain, key, typeof count === 'number' ? count : undefined)
  if (text === undefined) return key
  if (!variables) return text
  return text.replace(/\{\{(\w+)\}\}/g, (placeholder, name: string) => {
    const value = Object.hasOwn(variables, name) ? variables[name] : undefined
    if (value === undefined) return placeholder
    return typeof value === 'number' ? formatNumber(value) : value
  })
}

/** For texts that arrive as data: translated when they are ours, and as they came otherwise. */
export function translateKnown(key: string, language?: string): string {
  const shown = language === undefined ? translator.language : resolveInterfaceLanguage(language)
  return findText(lookupChain(shown), key) ?? key
}

export function interfaceLanguage(): string {
  return resolveInterfaceLanguage(translator.language)
}

/** Draws the calling screen again when the interface language changes. */
export function useInterfaceLanguage(): string {
  return useSyncExternalStore(subscribeTranslator, interfaceLanguage, interfaceLanguage)
}

/** Draws the calling screen again when the language changes, and when new texts for it arrive. */
export function useTranslation(): Translator {
  return useSyncExternalStore(subscribeTranslator, currentTranslator, currentTranslator)
}

/** Follows a language that the account or the onboarding reports. */
export function setInterfaceLanguage(tag: string): void {
  if (pendingChange) pendingChange.observed = tag
  else applyLanguage(tag)
}

/**
 * Switches to the language that the learner chose, once the choice is saved. What is reported
 * meanwhile counts only if saving fails: it may be the very preference that is being saved.
 */
export async function changeInterfaceLanguage(
  tag: string,
  persist: () => Promise<unknown>,
): Promise<void> {
  if (pendingChange) throw new Error(t('正在保存…'))
  const change: { observed?: string } = {}
  pendingChange = change
  try {
    await persist()
  } catch (error) {
    pendingChange = null
    if (change.observed !== undefined) applyLanguage(change.observed)
    throw error
  }
  pendingChange = null
  applyLanguage(tag)
}

export function joinGlosses(glosses: readonly string[], language?: string): string {
  const shown = language === undefined ? interfaceLanguage() : resolveInterfaceLanguage(language)
  return glosses.join(shown.startsWith('zh') ? '；' : '; ')
}

export function formatDate(date: Date | number, options?: Intl.DateTimeFormatOptions): string {
  const create = (locale: string) => new Intl.DateTimeFormat(locale, options)
  // A format without a time zone stays in the device's first one, and its owner travels.
  if (!options?.timeZone) return forLocale(interfaceLanguage(), create).format(date)
  return keptFormat(dateFormats, options, create).format(date)
}

export function formatNumber(value: number, options?: Intl.NumberFormatOptions): string {
  return keptFormat(
    numberFormats,
    options,
    (locale) => new Intl.NumberFormat(locale, options),
  ).format(value)
}

export function installPublishedMessages(language: string, messages: PublishedMessages): void {
  if (JSON.stringify(messages) === JSON.stringify(published.get(language))) return
  published.set(language, messages)
  const table = tables.get(language) ?? new Map<string, string>()
  for (const [key, text] of Object.entries(messages)) table.set(key, text)
  tables.set(language, table)
  if (language === translator.language) announce(language)
}

export function publishedMessages(language: string): PublishedMessages | undefined {
  return published.get(language)
}

/** The first of the device's languages that the interface speaks. */
export function deviceInterfaceLanguage(): string {
  for (const locale of localization.preferredLocales()) {
    const language = supportedUiLanguage(locale)
    if (AVAILABLE_INTERFACE_LANGUAGES.some((option) => option.languageTag === language))
      return language!
  }
  return DEFAULT_UI_LANGUAGE
}

function subscribeTranslator(subscriber: () => void): () => void {
  subscribers.add(subscriber)
  return () => void subscribers.delete(subscriber)
}

function currentTranslator(): Translator {
  return translator
}

function applyLanguage(tag: string): void {
  const language = resolveInterfaceLanguage(tag)
  if (language !== translator.language) announce(language)
}

function announce(language: string): void {
  translator = Object.freeze({ language }) // a new record each time: new texts in the same language count too
  for (const subscriber of [...subscribers]) subscriber()
}

function findText(chain: readonly string[], key: string, count?: number): string | undefined {
  if (!chain.some((language) => tables.get(language)?.has(key))) return undefined
  for (const language of chain) {
    const table = tables.get(language)
    const plural =
      count === undefined ? undefined : table?.get(`${key}_${pluralCategory(language, count)}`)
    const text = plural ?? table?.get(key)
    if (text !== undefined) return text
  }
  return undefined
}

function lookupChain(language: string): readonly string[] {
  const fallback = fallbackLanguage(language)
  return language === fallback ? [language] : [language, fallback]
}

function fallbackLanguage(language: string): string {
  return language.startsWith('zh') ? 'zh-CN' : 'en'
}

// All are kept, because making one costs a phone far more than using it, and lists are full of numbers.

function pluralCategory(language: string, count: number): string {
  const rules = pluralRules.get(language) ?? createPluralRules(language)
  pluralRules.set(language, rules)
  return rules.select(count)
}

function keptFormat<Format>(
  kept: Map<string, Format>,
  options: object | undefined,
  create: (locale: string) => Format,
): Format {
  const language = interfaceLanguage()
  const key = JSON.stringify([language, options])
  const format = kept.get(key) ?? forLocale(language, create)
  kept.set(key, format)
  return format
}

function createPluralRules(language: string): Pick<Intl.PluralRules, 'select'> {
  try {
    return new Intl.PluralRules(language)
  } catch {
    // The phone's script engine may lack plural rules, and knows fewer tags than a server can register.
    const isChinese = language.startsWith('zh')
    return { select: (count) => (count === 1 && !isChinese ? 'one' : 'other') }
  }
}

/** Language tags from the server can be well-formed and still be refused by the formatters. */
function forLocale<Formatter>(language: string, create: (locale: string) => Formatter): Formatter {
  try {
    return create(language)
  } catch {
    return create(fallbackLanguage(language))
  }
}
