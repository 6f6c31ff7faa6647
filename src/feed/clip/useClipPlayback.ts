import { useEffect, useLayoutEffect } from 'react'
import type { FeedAudience } from '@/learning/session/feedObservation'
import type { ClipSurfaceEvents } from '@/platform/clip-surface/contract'
import { useHapticScope } from '@/ui/haptics'
import { useClipSurface } from './useClipSurface'
import type { ClipMedia } from './useClipSurface'
import { useUserPause } from './useUserPause'
import { useWatchObservation } from './useWatchObservation'

export type ClipPlaybackInputs = ClipMedia & {
  /** With `feedPage`: the feed whose observation hears how the clip is watched. */
  feedAudience?: FeedAudience
  feedPage?: string
  /** This is the page that the learner sees. */
  active?: boolean
  /** The pager is being dragged, or settles. */
  moving?: boolean
  /** The screen's pause. The learner's own is kept here. */
  paused?: boolean
  playbackRate?: number
  /** Within it the learner's pause outlives a new surface. */
  playbackScope?: string
  /** Counters: a change sets the learner's pause, or ends it. */
  pauseRequest?: number
  resumeRequest?: number
  /** The audio sequence holds the video: it doesn't look paused, and a tap doesn't toggle it. */
  hidePauseArtwork?: boolean
  onPlaybackEnded: () => void
  onPlaybackPosition?: (positionMs: number) => void
  onBufferingChange?: (buffering: boolean) => void
  /** Whether the clip is meant to be playing. */
  onPlaybackIntentChange?: (intent: boolean) => void
  onPauseTap?: () => void
}

/** Whether a page's clip plays, and who hears of it. */
export function useClipPlayback(inputs: ClipPlaybackInputs) {
  const { active = true, moving = false, paused = false, failed = false } = inputs
  const { playbackRate = 1, pauseRequest = 0, resumeRequest = 0 } = inputs
  const { onPlaybackIntentChange, onBufferingChange } = inputs
  const surface = useClipSurface(inputs)
  const { key, status, displayed } = surface
  const scope = inputs.playbackScope ?? key
  const [userPaused, setUserPaused] = useUserPause({
    scope,
    active,
    pauseRequest,
    resumeRequest,
  })

  const isWatched = active && !moving && !paused
  const intent = isWatched && !userPaused
  const buffering = intent && !failed && status === 'buffering'
  useLayoutEffect(() => {
    onPlaybackIntentChange?.(intent)
    return () => onPlaybackIntentChange?.(false)
  }, [key, intent, onPlaybackIntentChange])
  useEffect(() => {
    onBufferingChange?.(buffering)
    return () => onBufferingChange?.(false)
  }, [key, buffering, onBufferingChange])

  const observation = useWatchObservation({
    feedAudience: inputs.feedAudience,
    feedPage: inputs.feedPage,
    isSeen: displayed && isWatched,
    canPlay: intent && !failed && status === 'ready',
    displayed,
    rate: playbackRate,
  })
  const events: ClipSurfaceEvents = {
    ...surface.events,
    onPosition: surface.whileCurrent(({ positionMs }) => {
      if (!active) return
      observation.advance(positionMs)
      inputs.onPlaybackPosition?.(positionMs)
    }),
    onLoop: surface.whileCurrent(() => {
      if (!active) return
      observation.ended()
      inputs.onPlaybackEnded()
    }),
    // It looks like the learner's own pause, so that one tap ends it.
    onOutsidePause: surface.whileCurrent(({ paused: isNow }) => {
      if (active) setUserPaused(isNow)
    }),
  }

  const haptics = useHapticScope(active && !moving && !failed)
  const tap = () => {
    inputs.onPauseTap?.()
    if (!inputs.hidePauseArtwork) setUserPaused((now) => !now)
    haptics.capture().emit('action', 'playback')
  }
  return { surface, events, scope, userPaused, isWatched, tap }
}
