import { asRecord, isDigest, isFilled } from '@/lib/valueChecks'

/** An MP3 file at the media worker, named by the SHA-256 digest of its bytes. */
export type SpeechRecording = { digest: string; bytes: number }

/** A recording as the pronunciation indexes and the server deliver it. */
export type PronunciationRecording = SpeechRecording & { voice: string; approved: boolean }

export const PRONUNCIATION_AUDIO_BYTES = 10 * 1024 * 1024

export function isSpeechRecording(value: unknown): value is SpeechRecording {
  const { digest, bytes } = asRecord(value)
  const isWhole = typeof bytes === 'number' && Number.isInteger(bytes)
  return isDigest(digest) && isWhole && 1 <= bytes && bytes <= PRONUNCIATION_AUDIO_BYTES
}

export function isPronunciationRecording(value: unknown): value is PronunciationRecording {
  const { voice, approved } = asRecord(value)
  return isSpeechRecording(value) && isFilled(voice) && typeof approved === 'boolean'
}
