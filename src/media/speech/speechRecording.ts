import { isRecord } from '@/lib/valueChecks'

/** An MP3 file at the media worker, named by the SHA-256 digest of its bytes. */
export type SpeechRecording = { digest: string; bytes: number }

/** A recording as the pronunciation indexes and the server deliver it. */
export type PronunciationRecording = SpeechRecording & { voice: string; approved: boolean }

export const PRONUNCIATION_AUDIO_BYTES = 10 * 1024 * 1024

export function isPronunciationRecording(value: unknown): value is PronunciationRecording {
  if (!isRecord(value)) return false
  const { digest, bytes, voice, approved } = value
  return (
    typeof digest === 'string' &&
    /^[0-9a-f]{64}$/.test(digest) &&
    Number.isInteger(bytes) &&
    1 <= (bytes as number) &&
    (bytes as number) <= PRONUNCIATION_AUDIO_BYTES &&
    typeof voice === 'string' &&
    voice !== '' &&
    typeof approved === 'boolean'
  )
}
