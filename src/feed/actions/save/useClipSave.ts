import { useQuery, useQueryClient } from '@tanstack/react-query'
import { readClipSaved, setClipSaved } from '@/learning/saves/clipSaves'
import { CLIP_SAVES_TABLE } from '@/learning/saves/clipSavesSnapshot'
import { clipProductContext } from '@/learning/session/feedObservation'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { queryGuard } from '@/lib/query/accountSession'
import { replicaQuery } from '@/lib/query/reads'
import { serialWrites, useLatestPending } from '@/lib/query/serialWrites'
import { decodePublicUuid } from '@/lib/replica/decodePublicUuid'
import { captureProduct } from '@/lib/reporting/productEvents'

export type ClipSave = ReturnType<typeof useClipSave>

type SaveRequest = { saved: boolean; context: object; guard: () => void }

/** Whether a clip is saved. Of several changes in a row, only the last one is carried out. */
export function useClipSave(spaceId: string, clipId: string, initiallySaved = false) {
  const client = useQueryClient()
  const ids = [decodePublicUuid(spaceId, 'spc_'), decodePublicUuid(clipId, 'clp_')]
  const enabled = !ids.includes(null)
  const options = replicaQuery(['clip-save', ...ids], [CLIP_SAVES_TABLE], (signal) =>
    readClipSaved(spaceId, clipId, signal),
  )
  const { queryKey } = options
  const read = useQuery({
    ...options,
    enabled,
    staleTime: 0,
    notifyOnChangeProps: ['data', 'status'],
  })
  const writes = serialWrites<SaveRequest>(client, ['clip-save-write', ...queryKey])
  const pending = useLatestPending(writes)

  async function write(request: SaveRequest): Promise<boolean> {
    const { saved, context, guard } = request
    const isLatest = () => {
      guard()
      return writes.pending().at(-1) === request
    }
    if (!isLatest()) return false
    const before = client.getQueryData<boolean>(queryKey) ?? initiallySaved
    try {
      const written = enabled && (await setClipSaved(spaceId, clipId, saved)) === saved
      guard()
      if (!written) throw new LocalizedError('无法收藏这条 Clip。')
      if (saved !== before) captureProduct('clip_save_changed', { ...context, saved })
    } catch (error) {
      if (isLatest()) throw error
      return false
    }
    await client.cancelQueries({ queryKey })
    client.setQueryData(queryKey, saved)
    void client.invalidateQueries({
      predicate: ({ meta }) =>
        Array.isArray(meta?.tables) && meta.tables.includes(CLIP_SAVES_TABLE),
    })
    return isLatest()
  }

  return {
    scope: writes.scope,
    // The query tells its observers a moment after the write has ended: the star would flicker.
    saved: pending?.saved ?? client.getQueryData<boolean>(queryKey) ?? initiallySaved,
    loading: enabled && read.isPending,
    error: read.isError,
    saving: pending !== undefined,
    retry: () => read.refetch({ throwOnError: true }),
    /** False when a newer change took over. Nothing at all when this one is already on its way. */
    setSaved(saved: boolean): Promise<boolean> | undefined {
      if (writes.pending().at(-1)?.saved === saved) return undefined
      const request = { saved, context: clipProductContext(clipId), guard: queryGuard() }
      return writes.run(request, () => write(request))
    },
  }
}
