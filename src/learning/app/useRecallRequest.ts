import { useCallback, useMemo } from 'react'
import { clearRecallCheckpoint } from '@/learning/recall/recallCheckpointStore'
import type { RecallRequest } from '@/learning/recall/recallSession'
import { useSessionState } from '@/lib/session/sessionMemory'
import { crypto } from '@/platform/crypto'

export type RecallState = {
  /** While there is one, the home feed shows a review. */
  request: RecallRequest | null
  /** Leaves the review, and forgets how far it had come. */
  end: () => void
  /** The request stays, so that its results can be shown. */
  markCompleted: (requestId: string) => void
}

type HeldRequest = { request: RecallRequest; completed: boolean }

export function useRecallRequest(spaceId: string | null) {
  const [held, setHeld] = useSessionState<HeldRequest | null>(`recall:${spaceId}`, () => null)

  /** A review that is under way goes on as it is. */
  const beginRecall = useCallback(
    (limit: number | null) => {
      const fresh = { request: { id: crypto.randomUuid(), limit }, completed: false }
      setHeld((before) => (before && !before.completed ? before : fresh))
    },
    [setHeld],
  )
  const end = useCallback(() => {
    setHeld(null)
    if (spaceId) void clearRecallCheckpoint(spaceId)
  }, [spaceId, setHeld])
  const markCompleted = useCallback(
    (requestId: string) => {
      setHeld((before) =>
        before?.request.id === requestId ? { ...before, completed: true } : before,
      )
    },
    [setHeld],
  )

  const request = held?.request ?? null
  const recall = useMemo<RecallState>(
    () => ({ request, end, markCompleted }),
    [request, end, markCompleted],
  )
  return { recall, beginRecall }
}
