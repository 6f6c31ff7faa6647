import { randomBytes } from 'node:crypto'

const LETTERS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz'

/** An id nobody can guess: the kind, an underscore, then letters and digits only. */
export function newId(kind: string): string {
  // 256 is no multiple of 62, so some letters come a little more often. 27 of them are plenty.
  const letters = [...randomBytes(27)].map((byte) => LETTERS[byte % LETTERS.length])
  return `${kind}_${letters.join('')}`
}
