import type { Crypto } from './contract'
import { hexOf } from './hexOf'

export const crypto: Crypto = {
  randomUuid: () => globalThis.crypto.randomUUID(),
  randomBytes: (count) => globalThis.crypto.getRandomValues(new Uint8Array(count)),
  async sha256(text) {
    const digest = await globalThis.crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))
    return hexOf(digest)
  },
}
