/*
 * Holds the rules for the kana chart's preferences, without any storage. Restoring is lenient and
 * repairs a stored record field by field, while decoding an edit is strict and throws. Both use
 * isKanaKey, so the same keys are accepted in either. Edits return new objects and leave their
 * input as it was.
 */
import type { KanaGroupId } from '@/course/syllabary/hiraganaTable'
import { asRecord, isRecord } from '@/lib/valueChecks'

export type KanaPreferences = Readonly<{
  showKatakana: boolean
  showStrokes: boolean
  /** How often each hiragana was tapped. */
  clicks: Readonly<Record<string, number>>
}>

export type KanaChartEdit =
  { kind: 'katakana' | 'strokes'; value: boolean } | { kind: 'click'; kana: string }

/**
 * Frozen, inner record included, because restoreKanaPreferences hands out this very object.
 */
export const DEFAULT_KANA_PREFERENCES: KanaPreferences = Object.freeze({
  showKatakana: false,
  showStrokes: true,
  clicks: Object.freeze({}),
})

/** Drops every field and count that makes no sense, and fails only on what is no record at all. */
export function restoreKanaPreferences(text?: string | null): KanaPreferences {
  // Missing or empty text means the defaults; text that isn't JSON makes the parser throw.
  if (!text) return DEFAULT_KANA_PREFERENCES
  const stored: unknown = JSON.parse(text)
  if (!isRecord(stored)) throw new Error('Invalid kana preferences')
  // Each switch yields to just one exact value, so anything odd gives the default: a stored 1
  // leaves katakana off, and a stored null leaves strokes on.
  return {
    showKatakana: stored.showKatakana === true,
    showStrokes: stored.showStrokes !== false,
    clicks: Object.fromEntries(Object.entries(asRecord(stored.clicks)).filter(isTapCount)),
  }
}

export function decodeKanaChartEdit(input: unknown): KanaChartEdit {
  const { kind, value, kana } = asRecord(input)
  if ((kind === 'katakana' || kind === 'strokes') && typeof value === 'boolean')
    return { kind, value }
  if (kind === 'click' && isKanaKey(kana)) return { kind, kana }
  throw new Error('Invalid kana chart edit.')
}

export function editKanaPreferences(
  preferences: KanaPreferences,
  edit: KanaChartEdit,
): KanaPreferences {
  if (edit.kind !== 'click') {
    return {
      ...preferences,
      [edit.kind === 'katakana' ? 'showKatakana' : 'showStrokes']: edit.value,
    }
  }
  // A key that isn't kana gives back the same object, with nothing counted.
  if (!isKanaKey(edit.kana)) return preferences
  const { clicks } = preferences
  // A first tap has no count yet and starts from 0, so it is stored as 1.
  return { ...preferences, clicks: { ...clicks, [edit.kana]: (clicks[edit.kana] ?? 0) + 1 } }
}

/** A contracted sound is two kana, and each of them has its strokes on another page. */
export function opensKanaStrokes(
  group: KanaGroupId,
  { showStrokes }: Pick<KanaPreferences, 'showStrokes'>,
): boolean {
  return group !== 'contracted' && showStrokes
}

/**
 * One or two hiragana, small ones included: `きゃ` passes, `ア` and `あいう` don't.
 */
const isKanaKey = (value: unknown): value is string =>
  typeof value === 'string' && /^[ぁ-ゖ]{1,2}$/.test(value)

function isTapCount(entry: [string, unknown]): entry is [string, number] {
  const [kana, count] = entry
  return isKanaKey(kana) && typeof count === 'number' && Number.isSafeInteger(count) && count >= 0
}
