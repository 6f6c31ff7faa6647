import { LANGUAGES, type Language } from '../content/Content.ts'
import { invalid } from '../http/errors.ts'
import { readId } from './ids.ts'

export const isLanguage = (value: unknown): value is Language =>
  LANGUAGES.some((language) => language === value)

export function readLanguage(value: unknown): Language {
  if (!isLanguage(value)) throw invalid(`The support language is one of ${LANGUAGES.join(', ')}.`)
  return value
}

export function readInteger(
  name: string,
  value: unknown,
  [least, most]: readonly [number, number],
): number {
  if (typeof value === 'number' && Number.isInteger(value) && least <= value && value <= most) {
    return value
  }
  throw invalid(`"${name}" is a whole number from ${least} to ${most}.`)
}

export function readList(name: string, value: unknown, most: number): unknown[] {
  if (Array.isArray(value) && value.length <= most) return value
  throw invalid(`"${name}" is a list of at most ${most}.`)
}

/** Each id once, in the order given. */
export const readIds = (prefix: string, list: readonly unknown[]): string[] => [
  ...new Set(list.map((value) => readId(prefix, value))),
]

/** In the one form in which times can be compared as texts. */
export function readTime(name: string, value: unknown): string {
  const time = typeof value === 'string' ? new Date(value) : undefined
  const year = time?.getUTCFullYear() ?? NaN
  if (time && year >= 1970 && year < 9000) return time.toISOString()
  throw invalid(`"${name}" is a time.`)
}

export function isTimeZone(value: unknown): value is string {
  if (typeof value !== 'string' || value === '') return false
  try {
    new Intl.DateTimeFormat('en', { timeZone: value })
    return true
  } catch {
    return false
  }
}

/** Devices send each setting as JSON text. One that isn't must not hide all the others. */
export function parseSetting(value: unknown): unknown {
  try {
    return JSON.parse(String(value))
  } catch {
    return null
  }
}
