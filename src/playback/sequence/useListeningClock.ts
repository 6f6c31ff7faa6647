/*
 * Counts the time spent on a page in ticks of a second and emits it as listening events, about one
 * a minute. An effect runs one clock for each combination of account, space and owner while
 * counting is on, and its cleanup records the rest. Time counts only in the foreground.
 */
import { useEffect, useSyncExternalStore } from 'react'
import { recordListening } from '@/learning/progress/learningEvents'
import { subscribeAccessTokenOwner } from '@/lib/http/accessTokens'
import { accountOwner } from '@/lib/query/accountSession'
import { appState } from '@/platform/app-state'
import { listeningIncrement } from './listeningIncrement'

const TICK_MS = 1000
const RECORD_EVERY_MS = 60_000

/** Records the time that the learner spends on a clip page, while `counting`. */
export function useListeningClock(
  accountId: string | null | undefined,
  spaceId: string | null | undefined,
  counting: boolean,
): void {
  // Subscribing to the owner restarts the clock when the session changes, even if accountId stays
  // the same.
  const owner = useSyncExternalStore(subscribeAccessTokenOwner, accountOwner)
  useEffect(() => {
    if (counting && accountId && spaceId && owner) return startListeningClock(spaceId, owner)
  }, [accountId, spaceId, owner, counting])
}

function startListeningClock(spaceId: string, owner: string): () => void {
  let lastTick = Date.now()
  let inForeground = appState.current() === 'active'
  let elapsedMs = 0

  const tick = (leastRecordedMs: number) => {
    const now = Date.now()
    if (inForeground) elapsedMs += listeningIncrement(now - lastTick)
    // Moves on in the background too, so that the time away isn't counted on return.
    lastTick = now
    // The account has changed: this time belongs to the previous learner.
    if (accountOwner() !== owner) elapsedMs = 0
    if (elapsedMs < leastRecordedMs) return
    recordListening.emit({ spaceId, elapsedMs, recordedAt: new Date(now).toISOString() })
    elapsedMs = 0
  }
  // A least amount of 1 ms records whatever was counted, but emits no event for zero.
  const flush = () => tick(1)

  const timer = setInterval(() => tick(RECORD_EVERY_MS), TICK_MS)
  const unsubscribe = appState.subscribe((state) => {
    // Must come before the state changes, as the time since the last tick belongs to the old
    // state.
    flush()
    inForeground = state === 'active'
  })
  return () => {
    clearInterval(timer)
    unsubscribe()
    // Records the part of a minute that is left, unless the owner has changed by now.
    flush()
  }
}
