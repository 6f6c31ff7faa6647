import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { clipSavesRefreshQuery } from '@/learning/saves/clipSaves'
import { WorkOwner } from '@/lib/work/workScheduler'
import { profileClipsQuery, type ProfileClipItem } from './profileClipsQuery'

const NO_CLIPS: readonly ProfileClipItem[] = []

/** The saved clips as the profile page takes them. They are read only while it is visible. */
export function useProfileClips(spaceId: string | null, visible: boolean) {
  const when = { enabled: spaceId !== null && visible, subscribed: visible }
  const list = useQuery({ ...profileClipsQuery(spaceId ?? ''), ...when })
  const refresh = useQuery({ ...clipSavesRefreshQuery(spaceId ?? ''), ...when })
  const saved = list.data ?? NO_CLIPS
  return {
    saved,
    savedLoading: list.isPending || (saved.length === 0 && refresh.isLoading),
    savedError: list.isError || refresh.isError || refresh.isPaused,
    savedRevision: list.dataUpdatedAt,
    onRefreshSaved: () => void refresh.refetch({ cancelRefetch: false }).then(() => list.refetch()),
  }
}

/** Reads the list when nothing else is to be done, so that the page opens with it. */
export function useProfileClipsPrefetch(spaceId: string | null): void {
  const client = useQueryClient()
  useEffect(() => {
    if (!spaceId) return
    const work = new WorkOwner()
    work.defer('profile-clips', () => client.prefetchQuery(profileClipsQuery(spaceId)))
    return () => work.dispose()
  }, [client, spaceId])
}
