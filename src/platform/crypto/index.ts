import { CryptoDigestAlgorithm, digestStringAsync, getRandomBytes, randomUUID } from 'expo-crypto'
import type { Crypto } from './contract'

export const crypto: Crypto = {
  randomUuid: randomUUID,
  randomBytes: getRandomBytes,
  sha256: (text) => digestStringAsync(CryptoDigestAlgorithm.SHA256, text),
}
