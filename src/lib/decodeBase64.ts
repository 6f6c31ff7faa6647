const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/'

/**
 * One character a byte, or undefined when the text is no base64. Reads the form for URLs too.
 * Not every script engine of the phones has `atob`.
 */
export function decodeBase64(text: string): string | undefined {
  if (text.length % 4 === 1) return undefined
  let decoded = ''
  let buffer = 0
  let bits = 0
  for (const digit of text.replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '')) {
    const value = ALPHABET.indexOf(digit)
    if (value < 0) return undefined
    buffer = ((buffer << 6) | value) & 0xffff
    bits += 6
    if (bits < 8) continue
    bits -= 8
    decoded += String.fromCharCode((buffer >> bits) & 0xff)
  }
  return decoded
}
