const encoder = new TextEncoder()

/** The bytes that a text takes when it is stored or sent. */
export function utf8Length(text: string): number {
  return encoder.encode(text).length
}
