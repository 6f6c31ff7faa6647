import { invalid } from '../http/errors.ts'

const UUID = /^[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}$/

/** Ids travel as UUIDs or in their public form: a prefix and 32 digits. */
export function readId(prefix: string, value: unknown): string {
  const text = typeof value === 'string' ? value.toLowerCase() : ''
  if (UUID.test(text)) return text
  const digits = text.startsWith(prefix) ? text.slice(prefix.length) : ''
  const id = digits.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
  if (!UUID.test(id)) throw invalid(`This is no id of the kind ${prefix}.`)
  return id
}

export const publicId = (prefix: string, id: string) => prefix + id.replaceAll('-', '')
