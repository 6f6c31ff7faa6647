import { useSyncExternalStore } from 'react'
import { createListeners } from '@/lib/state/listeners'
import { debugLog } from '@/lib/telemetry/debugLog'

/** The first frame may never come: nobody is signed in, or the network is slow. */
const SETTLE_FALLBACK_MS = 8000

const launchedAt = Date.now()
const recorded = new Set<string>()
const waiters = createListeners()
let settled = false

const fallback: unknown = setTimeout(() => settle('fallback'), SETTLE_FALLBACK_MS)
// Node.js would wait for it before it ends.
;(fallback as { unref?: () => void }).unref?.()

/** Notes when a part of the start-up was ready. What comes after start-up is no part of it. */
export function markStartup(milestone: string): void {
  if (settled || recorded.has(milestone)) return
  recorded.add(milestone)
  debugLog('startup', milestone, { sinceLaunchMs: Date.now() - launchedAt })
}

/** The learner sees something: work that would have competed with it may begin. */
export function markFirstFrame(): void {
  markStartup('first_frame')
  settle('first_frame')
}

export const isStartupSettled = (): boolean => settled

export function whenStartupSettled(): Promise<void> {
  if (settled) return Promise.resolve()
  return new Promise((resolve) => {
    const unsubscribe = waiters.subscribe(() => {
      unsubscribe()
      resolve()
    })
  })
}

export function useStartupSettled(): boolean {
  return useSyncExternalStore(waiters.subscribe, isStartupSettled, isStartupSettled)
}

function settle(reason: 'first_frame' | 'fallback'): void {
  if (settled) return
  settled = true
  debugLog('startup', 'settled', { reason, sinceLaunchMs: Date.now() - launchedAt })
  waiters.notify()
}
