import type { ClipTranscript } from '@/learning/content/ClipTranscript'

/** Works something out of a transcript once, and forgets it together with the transcript. */
export function perTranscript<Value>(
  workOut: (transcript: ClipTranscript) => Value,
): (transcript: ClipTranscript) => Value {
  const known = new WeakMap<ClipTranscript, { value: Value }>()
  return (transcript) => {
    const found = known.get(transcript) ?? { value: workOut(transcript) }
    known.set(transcript, found)
    return found.value
  }
}
