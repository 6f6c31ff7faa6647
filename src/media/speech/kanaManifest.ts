import { asRecord, isDigest, isRecord } from '@/lib/valueChecks'
import { isSpeechRecording, type SpeechRecording } from './speechRecording'

export const KANA_AUDIO_MAX_BYTES = 262_144

/** One release of the recordings of all kana. */
export type KanaManifest = {
  schemaVersion: 1
  releaseId: string
  recordings: Readonly<Record<string, SpeechRecording>>
}

/** Whether it lists exactly these kana, no more and no fewer. */
export function isKanaManifest(value: unknown, keys: readonly string[]): value is KanaManifest {
  const { schemaVersion, releaseId, recordings } = asRecord(value)
  return (
    schemaVersion === 1 &&
    isDigest(releaseId) &&
    isRecord(recordings) &&
    Object.keys(recordings).length === keys.length &&
    keys.every((key) => {
      const recording = recordings[key]
      return isSpeechRecording(recording) && recording.bytes <= KANA_AUDIO_MAX_BYTES
    })
  )
}
