import type { ClipTranscript } from '@/learning/content/ClipTranscript'

/** More than there are pages around the learner. A feed holds hundreds of transcripts. */
const KEPT = 50

/** Works something out of a transcript once, and keeps it for those that were asked for last. */
export function perTranscript<Value>(
  workOut: (transcript: ClipTranscript) => Value,
): (transcript: ClipTranscript) => Value {
  const known = new Map<ClipTranscript, { value: Value }>()
  return (transcript) => {
    const found = known.get(transcript) ?? { value: workOut(transcript) }
    known.delete(transcript) // so that the oldest comes first
    known.set(transcript, found)
    if (known.size > KEPT) known.delete(known.keys().next().value!)
    return found.value
  }
}
