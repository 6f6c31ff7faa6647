import { uuidBytesToHyphenated, uuidStringToBytes } from './uuidBytes'

// Part of the row ids: everyone who computes them, the server too, starts from this namespace.
const APPLICATION_NAMESPACE = '6f0e5d4c-3b2a-4190-8e7d-6c5b4a392817'

/**
 * The id of a row that several devices and the server write: the same name gives the same id
 * everywhere, so that they all write one row.
 */
export function stableUuid(name: string): string {
  return uuidV5(APPLICATION_NAMESPACE, name)
}

export function uuidV5(namespace: string, name: string): string {
  const digits = namespace.replaceAll('-', '')
  if (!/^[0-9a-f]{32}$/i.test(digits)) throw new Error('Invalid UUID namespace.')
  const nameBytes = new TextEncoder().encode(name)
  const input = new Uint8Array(16 + nameBytes.length)
  input.set(uuidStringToBytes(digits))
  input.set(nameBytes, 16)
  const bytes = sha1(input).subarray(0, 16)
  bytes[6] = (bytes[6]! & 0x0f) | 0x50
  bytes[8] = (bytes[8]! & 0x3f) | 0x80
  return uuidBytesToHyphenated(bytes)
}

const rotateLeft = (word: number, bits: number) => (word << bits) | (word >>> (32 - bits))

/** Our own, because ids are needed in the middle of synchronous code and platform digests are not. */
function sha1(input: Uint8Array): Uint8Array {
  // A marker bit, zeros, and the length in bits fill up the last block of 64 bytes.
  const padded = new DataView(new ArrayBuffer(Math.ceil((input.length + 9) / 64) * 64))
  new Uint8Array(padded.buffer).set(input)
  padded.setUint8(input.length, 0x80)
  padded.setUint32(padded.byteLength - 8, Math.floor(input.length / 2 ** 29))
  padded.setUint32(padded.byteLength - 4, input.length << 3)

  const hash = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0]
  const words = new Int32Array(80)
  for (let block = 0; block < padded.byteLength; block += 64) {
    for (let i = 0; i < 16; i += 1) words[i] = padded.getInt32(block + i * 4)
    for (let i = 16; i < 80; i += 1) {
      words[i] = rotateLeft(words[i - 3]! ^ words[i - 8]! ^ words[i - 14]! ^ words[i - 16]!, 1)
    }
    let [a, b, c, d, e] = hash as [number, number, number, number, number]
    for (let i = 0; i < 80; i += 1) {
      const next = (rotateLeft(a, 5) + mix(i, b, c, d) + e + words[i]!) | 0
      ;[a, b, c, d, e] = [next, a, rotateLeft(b, 30), c, d]
    }
    for (const [i, word] of [a, b, c, d, e].entries()) hash[i] = (hash[i]! + word) | 0
  }

  const digest = new DataView(new ArrayBuffer(20))
  for (const [i, word] of hash.entries()) digest.setInt32(i * 4, word)
  return new Uint8Array(digest.buffer)
}

function mix(round: number, b: number, c: number, d: number): number {
  if (round < 20) return ((b & c) | (~b & d)) + 0x5a827999
  if (round < 40) return (b ^ c ^ d) + 0x6ed9eba1
  if (round < 60) return ((b & c) | (b & d) | (c & d)) + 0x8f1bbcdc
  return (b ^ c ^ d) + 0xca62c1d6
}
