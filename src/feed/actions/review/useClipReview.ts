import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { rememberPlaybackWindow } from '@/learning/content/confirmedPlaybackWindow'
import type { ClipReview } from '@/learning/reports/ClipReview'
import { clipQualificationAction } from '@/lib/actions/accountCloudActions'
import type { ClipQualityReason } from '@/lib/actions/clipQualityReasons'
import { validatePlaybackWindow } from '@/lib/actions/playbackWindow'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { appApi } from '@/lib/app-api/appApi'
import { queryGuard, queryOwner } from '@/lib/query/accountSession'
import { ContractError } from '@/lib/errors/contractFault'

type Verdict = { qualified: boolean; reason?: ClipQualityReason }

/** A clip's moderation record, read anew each time it is enabled, and the manager's verdict on it. */
export function useClipReview(clip: string | null | undefined, wanted: boolean) {
  const client = useQueryClient()
  const enabled = wanted && Boolean(clip)
  const queryKey = ['clip-review', ...queryOwner(), clip]
  const read = useQuery({
    queryKey,
    queryFn: ({ signal }) => loadReview(clip, signal),
    enabled,
    staleTime: 0,
    networkMode: 'always',
    retry: false,
  })
  const verdict = useMutation({
    mutationKey: ['clip-qualification', ...queryOwner(), clip],
    networkMode: 'always',
    retry: false,
    async mutationFn({ guard, ...judgement }: Verdict & { guard: () => void }) {
      guard()
      const seen = client.getQueryState<ClipReview>(queryKey)
      const isSettled = enabled && seen?.status === 'success' && seen.fetchStatus === 'idle'
      if (!clip || !isSettled || !seen.data) throw new LocalizedError('暂时无法确认，请重试。')
      const readAgain = async () => {
        guard()
        await read.refetch()
        guard()
      }
      try {
        await clipQualificationAction
          .prepare({ clip, expectedQualified: seen.data.qualified, ...judgement })
          .confirm()
      } catch (error) {
        if (error instanceof ContractError && error.fault.category === 'conflict') await readAgain()
        throw error
      }
      await readAgain()
    },
  })
  return {
    // What is being read again may be out of date, and nobody should judge by it.
    review: enabled && read.isSuccess && !read.isFetching ? read.data : undefined,
    error: read.error ?? verdict.error,
    checking: enabled && (read.isPending || read.isFetching),
    busy: verdict.isPending,
    retry(): void {
      if (!enabled) return
      verdict.reset()
      void read.refetch()
    },
    revise: (qualified: boolean, reason?: ClipQualityReason) =>
      verdict.mutateAsync({ qualified, reason, guard: queryGuard() }),
  }
}

async function loadReview(clip: string | null | undefined, signal: AbortSignal) {
  const guard = queryGuard(signal)
  guard()
  if (!clip) throw new Error('A clip is required for review.')
  const review = (await appApi.getClipReview(clip, signal)) as ClipReview
  guard()
  const window = review.playbackWindow
  if (window) {
    validatePlaybackWindow(window, clip, window.startMs, window.endMs)
    await rememberPlaybackWindow(window, guard)
  }
  return review
}
