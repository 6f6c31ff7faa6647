import { useEffect, useLayoutEffect } from 'react'
import { feeds } from '@/learning/session/feedObservation'
import type { StreamEntry } from '@/learning/session/sessionState'
import type { VideoWaitOutcome, VideoWaitPhase } from '@/learning/session/videoWait'
import type { LearningPagerInputs } from './LearningPagerInputs'
import type { LearnView } from './useLearnView'

/** Tells the session, the feed's observation and the first-frame waits what the learner sees. */
export function useLearnReports(
  inputs: LearningPagerInputs,
  view: LearnView,
  { moving }: { moving: boolean },
): void {
  const { onVisualReady, onVideoStage, onVideoResult } = inputs
  const { setMediaVisible, setEndVisible, endIfOlderThan } = inputs.flow
  const { clipsVisible, selectedEntry, selectedGroup, swipeWait } = view
  const { selectedId: page, emptyMessage } = view.snapshot
  const group = selectedGroup?.id
  const clip = selectedEntry?.step.clip.clipId
  const alternatives = selectedGroup?.ids.length ?? 0

  useEffect(() => {
    setMediaVisible(clipsVisible)
    return () => setMediaVisible(false)
  }, [setMediaVisible, clipsVisible])

  const isAtEnd = view.boundaryShown && inputs.visible && inputs.recallRequest === null
  // After the clips have shown again: in between, the session would drop the words it is fetching.
  useEffect(() => setEndVisible(isAtEnd), [setEndVisible, isAtEnd])
  useEffect(() => () => setEndVisible(false), [setEndVisible])

  // Left open overnight, the closing page would say that today's goal is reached. A clip is never
  // interrupted for this.
  const today = inputs.dailyProgress?.day
  useEffect(() => {
    if (isAtEnd && today) endIfOlderThan(today)
  }, [isAtEnd, today, endIfOlderThan])

  useLayoutEffect(() => {
    feeds.member.select(
      clipsVisible && group && clip ? { page, group, clip, alternatives } : undefined,
    )
  }, [clipsVisible, page, group, clip, alternatives])
  useLayoutEffect(() => () => feeds.member.select(), [])

  // No frame will come, and start-up must not wait for one. Every page is unavailable for the moment
  // before its first binding, which doesn't count.
  const lacksClip =
    selectedEntry?.contentUnavailable &&
    (selectedEntry.contentPending || selectedEntry.contentError)
  const isAllThereIs = Boolean(view.boundaryShown || lacksClip)
  useEffect(() => {
    if (isAllThereIs) onVisualReady()
  }, [isAllThereIs, onVisualReady])

  const phase = selectedEntry && phaseOf(selectedEntry)
  const outcome = outcomeOf(view, { moving })
  const { opening } = view
  useEffect(() => {
    if (!clipsVisible) return
    const scope = { group, page }
    if (phase) {
      onVideoStage?.(phase, scope)
      swipeWait.stage(phase, scope)
    }
    if (!outcome) return
    if (outcome === 'unavailable' && !opening) {
      feeds.member.unavailable(emptyMessage ? 'empty_feed' : 'media_unavailable')
    }
    onVideoResult?.(outcome)
    swipeWait.finish(outcome, scope)
  }, [
    clipsVisible,
    group,
    page,
    phase,
    outcome,
    opening,
    emptyMessage,
    onVideoStage,
    onVideoResult,
    swipeWait,
  ])
}

function phaseOf({ contentPending, contentUnavailable, playerReady }: StreamEntry): VideoWaitPhase {
  if (contentPending || contentUnavailable) return 'clip_content'
  return playerReady ? 'first_frame' : 'player_prepare'
}

function outcomeOf(view: LearnView, { moving }: { moving: boolean }): VideoWaitOutcome | undefined {
  const { opening, openingError, selectedEntry: entry, snapshot } = view
  if (opening) return openingError && 'unavailable'
  if (moving) return undefined
  if (entry?.firstFrameReady) return 'ready'
  const hasFailed = entry?.contentUnavailable
    ? entry.contentError || entry.contentWithdrawn
    : entry?.mediaStatus === 'error'
  return hasFailed || snapshot.emptyMessage ? 'unavailable' : undefined
}
