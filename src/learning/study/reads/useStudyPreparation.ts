import { useCallback, useMemo } from 'react'
import { useRead } from '@/lib/state/screenBindings'
import { studyPreparationRead } from './studySnapshotSource'

type Options = { active: boolean; bookId?: string | null; forDictionary?: boolean }

/** Loads the snapshot that a screen's lists are made from. `prepareAgain` never fails. */
export function useStudyPreparation(
  spaceId: string | null,
  { active, bookId, forDictionary }: Options,
) {
  const read = useMemo(
    () => (spaceId ? studyPreparationRead(spaceId, { bookId, forDictionary }) : null),
    [spaceId, bookId, forDictionary],
  )
  const prepareAgain = useCallback(async () => {
    if (!spaceId || !read) return
    try {
      await studyPreparationRead(spaceId, { bookId, forDictionary, fresh: true }).refresh()
      // The read on the screen keeps its fault until it has succeeded itself.
      if (read.snapshot().error) await read.refresh()
    } catch {
      // The fault that is shown stays.
    }
  }, [read, spaceId, bookId, forDictionary])
  return { preparation: useRead(read, { active }), prepareAgain }
}
