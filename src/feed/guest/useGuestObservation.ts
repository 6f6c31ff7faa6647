/*
 * Reports the selected clip as the guest's observation and moves the wait measurement along. The
 * target, the clip and the number of clips are first taken out of the state as plain values, so
 * the effects run again when one of these changes and not with every new state object. The wait is
 * handed back because its start belongs to the caller, who knows when the guest moves; the stages
 * and the unavailable end are set here.
 */
import { use, useEffect, useLayoutEffect } from 'react'
import { useFeedObservation } from '@/feed/pager/useFeedObservation'
import { feeds } from '@/learning/session/feedObservation'
import { useVideoWait, VideoEntryWaitContext } from '@/learning/session/videoWait'
import type { VideoWaitHandle } from '@/learning/session/videoWait'
import { debugLog } from '@/lib/telemetry/debugLog'
import { rowOf, selectedClipOf } from './guestFeedState'
import type { GuestFeedState, GuestRow } from './guestFeedState'
import { guestPageId } from './guestPages'

type Observed = {
  state?: GuestFeedState
  visible: boolean
  saveFailure?: Error
  failure: Error | null
}

/** Tells analytics what the guest sees, and measures how long they wait for it. */
export function useGuestObservation(observed: Observed): VideoWaitHandle {
  const { state, visible, saveFailure, failure } = observed
  const outerWait = use(VideoEntryWaitContext)
  // Called in every case, as hooks must be, but with false when an outer wait exists. The outer
  // one then takes all the calls.
  const ownWait = useVideoWait(visible && !outerWait, 'guest')
  const wait = outerWait ?? ownWait

  const row = state && rowOf(state, state.selectedId)
  const group = row?.targetId
  const clip = state && selectedClipOf(state, row)?.clipId
  const alternatives = row?.clips?.length ?? 0
  useLayoutEffect(() => {
    const shown = visible && group && clip
    feeds.guest.select(
      shown ? { page: guestPageId(group, clip), group, clip, alternatives } : undefined,
    )
  }, [visible, group, clip, alternatives])
  // Clears the selection on unmount only. The effect above has no cleanup of its own, so the last
  // clip would else stay selected after the feed is gone.
  useLayoutEffect(() => () => feeds.guest.select(), [])
  useFeedObservation('guest', visible)
  useEffect(() => {
    if (visible && saveFailure) feeds.guest.unavailable('feed_error')
  }, [visible, saveFailure])

  // Either the whole feed has failed or just the selected row; both end the wait in the same way.
  const isUnavailable = Boolean(failure ?? row?.error)
  useEffect(() => {
    if (!visible) return
    // A target whose clip isn't known yet has no page and is in the clip_content stage; once the
    // clip is there, the stage is player_prepare. With neither a target nor a failure, nothing is
    // told.
    const scope = { group, page: group && clip && guestPageId(group, clip) }
    if (isUnavailable) wait.finish('unavailable', scope)
    else if (group) wait.stage(clip ? 'player_prepare' : 'clip_content', scope)
  }, [wait, visible, isUnavailable, group, clip])

  const rows = state?.rows
  useEffect(() => rows && logTopology(rows), [rows])
  return wait
}

function logTopology(rows: readonly GuestRow[]): void {
  // Rows without loaded clips count as 0. Rows with 3, 1 and no clips give 4 clips and one
  // horizontal group.
  const counts = rows.map(({ clips }) => clips?.length ?? 0)
  debugLog('pager', 'feed topology', {
    source: 'guest',
    targets: rows.length,
    clips: counts.reduce((sum, count) => sum + count, 0),
    horizontalGroups: counts.filter((count) => count > 1).length,
    dataMode: 'target_clips',
  })
}
