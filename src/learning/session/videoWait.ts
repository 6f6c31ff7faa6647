import { createContext, useLayoutEffect, useMemo } from 'react'
import { beginUserWait, type UserWait } from '@/lib/telemetry/monitoring'
import { feeds, type FeedAudience } from './feedObservation'

const PHASES = ['feed_target', 'clip_content', 'player_prepare', 'first_frame'] as const

export type VideoWaitPhase = (typeof PHASES)[number]
export type VideoWaitDirection = 'entry' | 'vertical' | 'horizontal'
export type VideoWaitOutcome = 'ready' | 'unavailable' | 'superseded' | 'cancelled'
export type VideoWaitScope = { group?: string; page?: string }

/** Measures how long the learner waits for a clip's first frame. One wait runs at a time. */
export type VideoWaitHandle = {
  start(direction: VideoWaitDirection, scope?: VideoWaitScope): void
  stage(phase: VideoWaitPhase, scope?: VideoWaitScope): void
  finish(outcome: VideoWaitOutcome, scope?: VideoWaitScope): void
  cancel(): void
}

export const VideoEntryWaitContext = createContext<VideoWaitHandle | null>(null)

export function useVideoWait(
  active: boolean,
  audience: FeedAudience,
  startOnActivation = true,
): VideoWaitHandle {
  const handle = useMemo(() => createVideoWait(audience), [audience])
  // Before the effects of the feed below, which report its phases.
  useLayoutEffect(() => {
    if (!active) return
    if (startOnActivation) handle.start('entry')
    return handle.cancel
  }, [active, handle, startOnActivation])
  return handle
}

type RunningWait = VideoWaitScope & {
  direction: VideoWaitDirection
  measurement: UserWait
  phase: VideoWaitPhase
  endPhase: (() => void) | undefined
}

export function createVideoWait(audience: FeedAudience): VideoWaitHandle {
  let running: RunningWait | undefined
  const waitFor = ({ group, page }: VideoWaitScope) =>
    (running?.group ?? group) === group && (running?.page ?? page) === page ? running : undefined
  const end = (outcome: VideoWaitOutcome, page?: string) => {
    const view = page === undefined ? undefined : feeds[audience].correlation(page)
    running?.endPhase?.()
    running?.measurement.finish({ outcome, ...(view && { view_id: view }) })
    running = undefined
  }
  return {
    start(direction, scope) {
      if (direction === 'entry' && running?.direction === 'entry') return
      end('superseded')
      const measurement = beginUserWait('video.first_frame.wait', { audience, direction })
      const [phase] = PHASES
      running = { ...scope, direction, measurement, phase, endPhase: measurement.stage(phase) }
    },
    stage(phase, scope = {}) {
      const wait = waitFor(scope)
      if (!wait || PHASES.indexOf(phase) <= PHASES.indexOf(wait.phase)) return
      wait.endPhase?.()
      wait.phase = phase
      wait.endPhase = wait.measurement.stage(phase)
    },
    finish(outcome, scope = {}) {
      if (waitFor(scope)) end(outcome, scope.page)
    },
    cancel: () => end('cancelled'),
  }
}
