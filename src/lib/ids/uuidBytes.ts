const HEX_PAIRS = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'))

/** Two lower-case hexadecimal digits a byte. */
export function bytesToHex(bytes: Uint8Array): string {
  let hex = ''
  for (const byte of bytes) hex += HEX_PAIRS[byte]
  return hex
}

export function uuidBytesToHyphenated(bytes: Uint8Array): string {
  return bytesToHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
}

/** Reads a UUID with or without hyphens, wherever they stand. */
export function uuidStringToBytes(text: string): Uint8Array {
  const digits = text.replaceAll('-', '')
  if (!/^[0-9a-f]{32}$/i.test(digits)) throw new Error('UUID payload is invalid')
  const bytes = new Uint8Array(16)
  for (let at = 0; at < 16; at += 1) bytes[at] = parseInt(digits.slice(2 * at, 2 * at + 2), 16)
  return bytes
}
