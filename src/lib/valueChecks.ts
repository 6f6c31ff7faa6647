// For values that came from outside: from a server, from storage, from a page of another maker.

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** Anything but a JSON object becomes an empty record, whose fields are all undefined. */
export const asRecord = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})

/** `String` and `Number` throw for a JSON object that has a field named "toString". These don't. */
export const asText = (value: unknown): string =>
  typeof value === 'object' ? '' : String(value ?? '')
export const asNumber = (value: unknown): number =>
  typeof value === 'object' && value !== null ? NaN : Number(value)

/** A text that isn't empty. It may be blank. */
export const isFilled = (value: unknown): value is string =>
  typeof value === 'string' && value !== ''

/** A text with more than blanks in it. */
export const isWritten = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== ''

/** A text that names a moment. */
export const isTime = (value: unknown): value is string =>
  typeof value === 'string' && !Number.isNaN(Date.parse(value))

/** A SHA-256 digest, as it names a file: 64 lower-case hexadecimal digits. */
export const isDigest = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)

export const isTextList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((item) => typeof item === 'string')
