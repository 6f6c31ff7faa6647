/*
 * Shows notices when a clip stalls or fails, and hands a playback failure to the network recovery
 * for another try. The hook returns callbacks through which the player reports buffering, intent
 * and failure. Timer, watched clip and current notice live in one object outside React's state, so
 * reports cause no render here. Effects tell that object which clip is watched; changing the clip,
 * turning inactive or unmounting ends the watch and withdraws the notice.
 */
import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { t } from '@/i18n/translator'
import { networkFeedbackPolicy } from '@/lib/connectivity/networkFeedbackPolicy'
import { useNetworkReadRecovery } from '@/lib/connectivity/useNetworkReadRecovery'
import { deviceEnvironment } from '@/lib/device/deviceEnvironment'
import { PlaybackFailureError } from '@/lib/errors/requestErrors'
import { appState } from '@/platform/app-state'
import type { PresentNotice } from '@/ui/toasts/statusNotice'
import { usePresentNotice } from '@/ui/toasts/statusToasts'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { bufferingDurationMs, failureDurationMs } = nativeVisualTokens.networkNotice
const BUFFERING_PATIENCE_MS = 5000

type PlaybackFeedbackInputs = {
  clipId: string
  active: boolean
  failure?: unknown
  retry?: () => unknown
}

/** Tells the learner of a clip that stalls or fails, and tries it again when the network is back. */
export function usePlaybackFeedback({ clipId, active, failure, retry }: PlaybackFeedbackInputs) {
  const present = usePresentNotice()
  // The initialiser runs once per mount, so the timer and the notice outlast later renders.
  const [notices] = useState(createPlaybackNotices)
  // A ref, so that canRetry reads the latest intent when it is called. It starts as false: no
  // retry before the player has reported an intent to play.
  const meantToPlay = useRef(false)
  const cancelRecovery = useNetworkReadRecovery({
    identity: clipId,
    active,
    failure: failure instanceof PlaybackFailureError ? failure : undefined,
    retry,
    canRetry: () => meantToPlay.current,
  })
  // Placed before the effect that starts the watch, so a presenter is set by the time a clip is
  // watched.
  useLayoutEffect(() => notices.presentWith(present), [notices, present])
  useLayoutEffect(() => (active ? notices.start(clipId) : undefined), [notices, clipId, active])

  // Keeps the callbacks the same between renders as long as cancelRecovery stays the same.
  return useMemo(() => {
    const stop = () => {
      notices.onBufferingChange(false)
      cancelRecovery()
    }
    return {
      onBufferingChange: notices.onBufferingChange,
      onPlaybackIntentChange(intent: boolean): void {
        meantToPlay.current = intent
        if (!intent) stop()
      },
      /** No notice for a page that shows the failure by itself. */
      onPlaybackFailure(showNotice = true): void {
        // Ends the wait for buffering first, so that a stall notice can't follow the failure.
        stop()
        if (showNotice) notices.onFailure()
      },
    }
  }, [notices, cancelRecovery])
}

function createPlaybackNotices() {
  let present: PresentNotice | undefined
  let watchedClip: string | undefined
  let bufferingTimer: ReturnType<typeof setTimeout> | undefined
  let release: (() => void) | undefined

  // Nothing is shown without a watched clip or while the app isn't active.
  const isSeen = () => watchedClip !== undefined && appState.current() === 'active'
  const warn = (label: string, duration: number) => {
    release = present?.({ label, duration, kind: 'warning' })
  }

  function onBufferingChange(buffering: boolean): void {
    const clipId = watchedClip
    if (!buffering) {
      clearTimeout(bufferingTimer)
      bufferingTimer = undefined
    } else if (clipId !== undefined) {
      // ??= keeps a timer that is already running, so repeated reports of buffering don't prolong
      // the wait.
      bufferingTimer ??= setTimeout(() => onStalled(clipId), BUFFERING_PATIENCE_MS)
    }
  }

  function onStalled(clipId: string): void {
    // Cleared even if no notice follows, so that the next report of buffering can start a new
    // wait.
    bufferingTimer = undefined
    if (!isSeen()) return
    const { connected } = deviceEnvironment()
    // A null connection state is passed on as unknown, not as offline. The policy then decides
    // whether the stall deserves a notice, and which.
    const network = connected === null ? 'unknown' : connected ? 'available' : 'offline'
    const trouble = networkFeedbackPolicy.buffering(clipId, network, Date.now())
    if (trouble === 'offline') warn(t('无法连接网络，请检查网络后重试。'), bufferingDurationMs)
    if (trouble === 'unstable') warn(t('当前网络不稳定。'), bufferingDurationMs)
  }

  // Stops the pending wait as well as the notice on show; without that, a stall warning could
  // still appear later.
  function withdraw(): void {
    onBufferingChange(false)
    release?.()
    release = undefined
  }

  return {
    onBufferingChange,
    onFailure(): void {
      const label = t('无法播放视频。')
      // The order matters: the policy is asked only when the notice could be seen.
      if (isSeen() && networkFeedbackPolicy.failure(label, Date.now()))
        warn(label, failureDurationMs)
    },
    presentWith: (presenter: PresentNotice): void => void (present = presenter),
    start(clipId: string): () => void {
      watchedClip = clipId
      // Leaving the foreground withdraws the notice but keeps the clip watched, so later stalls
      // are still reported on return.
      const unsubscribe = appState.subscribe((state) => state !== 'active' && withdraw())
      return () => {
        // Cleared first, so that a late report of buffering starts no new timer.
        watchedClip = undefined
        unsubscribe()
        withdraw()
      }
    },
  }
}
