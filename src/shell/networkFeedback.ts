import { t } from '@/i18n/translator'
import { networkFeedbackPolicy } from '@/lib/connectivity/networkFeedbackPolicy'
import { deviceEnvironment, subscribeDeviceEnvironment } from '@/lib/device/deviceEnvironment'
import { createListeners } from '@/lib/state/listeners'
import { appState } from '@/platform/app-state'
import { monotonicClock } from '@/platform/monotonic-clock'
import type { PresentNotice } from '@/ui/toasts/statusNotice'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

/** Tells that the network is back, and once more for the rest of its time after a pause. */
export function startNetworkFeedback(present: PresentNotice): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let release: (() => void) | undefined
  let wasForeground = deviceEnvironment().foreground
  let isReplay = false

  const clear = () => {
    clearTimeout(timer)
    release?.()
    release = undefined
  }
  const presentRemainder = ({ replay }: { replay: boolean }) => {
    clear()
    // The rest is shown once. It counts as shown when it goes, not when it comes: once the session is
    // known, everything here is built anew, and the notice has to survive that.
    if (replay && isReplay) networkFeedbackPolicy.consumeRestoration()
    isReplay = false
    const duration = networkFeedbackPolicy.restoredRemaining(monotonicClock.now().elapsedMs)
    if (duration <= 0) return
    if (deviceEnvironment().foreground && appState.current() === 'active') {
      release = present({ label: t('已连接网络'), kind: 'connection', duration, replay })
      isReplay = replay
    }
    timer = setTimeout(() => presentRemainder({ replay: true }), duration)
  }

  presentRemainder({ replay: true })
  const stopRestorations = subscribeNetworkRestoration(() => presentRemainder({ replay: false }))
  const stopEnvironment = subscribeDeviceEnvironment(() => {
    const { foreground } = deviceEnvironment()
    if (foreground === wasForeground) return
    wasForeground = foreground
    presentRemainder({ replay: true })
  })
  return () => {
    stopRestorations()
    stopEnvironment()
    clear()
  }
}

const restorations = createListeners()
let isWatching = false

/** Called when the network is back and the learner should hear of it. */
export function subscribeNetworkRestoration(listener: () => void): () => void {
  if (!isWatching) watchConnection()
  return restorations.subscribe(listener)
}

function watchConnection(): void {
  isWatching = true
  networkFeedbackPolicy.networkChanged(deviceEnvironment().connected)
  subscribeDeviceEnvironment(() => {
    const { connected } = deviceEnvironment()
    if (!networkFeedbackPolicy.networkChanged(connected) || !connected) return
    const { uptimeMs, elapsedMs } = monotonicClock.now()
    const { restoredDurationMs } = nativeVisualTokens.networkNotice
    if (networkFeedbackPolicy.restored(uptimeMs, elapsedMs, restoredDurationMs)) {
      restorations.notify()
    }
  })
}
