import { useLayoutEffect, useMemo, useSyncExternalStore } from 'react'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { studyOverlay } from './studyOverlay'
import { StudyWriteView } from './StudyWriteView'

export type StudyWrites = ReturnType<typeof useStudyWrites>

/**
 * The one way in which a screen changes study data, and shows the change at once. With another
 * `viewKey` the screen counts as a new one: errors and receipts of the old one are dropped.
 */
export function useStudyWrites(
  spaceId: string,
  viewKey: string,
  enabled = true,
  keepReceipts = false,
) {
  const client = getSessionQueryClient()
  const view = useMemo(
    () => new StudyWriteView({ client, spaceId, key: viewKey, enabled }),
    [client, spaceId, viewKey, enabled],
  )
  useLayoutEffect(() => view.open(), [view])
  const { operations, failure } = useSyncExternalStore(view.subscribe, view.snapshot)
  const error = optionalErrorMessage(failure, '无法保存学习记录，请重试。')

  return useMemo(() => {
    const { write, isBusy, clearError, captureView } = view
    const busy = operations.some(
      ({ status, intent }) => status === 'pending' && intent.view === view,
    )
    const overlay = studyOverlay(operations, { view, keepReceipts })
    return { ...overlay, write, error, clearError, busy, isBusy, operations, captureView }
  }, [view, operations, error, keepReceipts])
}
