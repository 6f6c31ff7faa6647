import type { HapticKind, HapticScope } from '@/ui/haptics'

type Feedback = { haptics: HapticScope; channel: string; success?: HapticKind }

/** Vibrates for the outcome of a write, and tells whether it succeeded. A refused one is silent. */
export async function feelOutcome(
  write: Promise<unknown> | null,
  { haptics, channel, success = 'action' }: Feedback,
): Promise<boolean> {
  if (!write) return false
  const emitter = haptics.capture()
  // A failure reaches the screen as the error of its writes.
  const succeeded = await write.then(
    () => true,
    () => false,
  )
  emitter.emit(succeeded ? success : 'reject', channel)
  return succeeded
}
