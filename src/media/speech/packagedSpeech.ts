import type { SpeechRecording } from './speechRecording'
import { speechKey } from './speechKeys'
import type { SpeechRequest } from './speechRequest'
import { profile } from './voiceProfile'

/** Recordings of common words, known without asking anyone. */
export type PackagedSpeechTable = {
  /** The voice that speaks them. */
  profile: string
  /** From speech keys to digests. */
  bindings: Readonly<Record<string, string>>
  assets: Readonly<Record<string, SpeechRecording>>
}

export function packagedRecording(
  table: PackagedSpeechTable,
  request: SpeechRequest,
): SpeechRecording | undefined {
  if (table.profile !== profile.id) return undefined
  const digest = table.bindings[speechKey(request)]
  return digest === undefined ? undefined : table.assets[digest]
}
