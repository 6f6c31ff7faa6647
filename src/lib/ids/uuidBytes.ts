/** Two lower-case hexadecimal digits a byte. */
export function bytesToHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

export function uuidBytesToHyphenated(bytes: Uint8Array): string {
  return bytesToHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
}

/** Reads a UUID with or without hyphens, wherever they stand. */
export function uuidStringToBytes(text: string): Uint8Array {
  const digits = text.replaceAll('-', '')
  if (!/^[0-9a-f]{32}$/i.test(digits)) throw new Error('UUID payload is invalid')
  return Uint8Array.from(digits.match(/../g)!, (pair) => parseInt(pair, 16))
}
