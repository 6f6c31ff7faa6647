import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { StudyBook } from '@/learning/study/reads/StudySnapshot'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { debugLog } from '@/lib/telemetry/debugLog'
import { InteractionScope } from '@/lib/work/workScheduler'
import type { PageEvent, PageSize } from '@/platform/page-stack/contract'

type StudyDestination =
  | { kind: 'preview'; book: StudyBook }
  | { kind: 'manage'; studiedIds?: readonly string[]; forWordId?: string }

export type StudyStackEntry = StudyDestination & { key: string }

export const HOME_KEY = 'home'
const LEASE = 'study-stack'
/** Android doesn't report a page whose tab was left while it came, or that came without an animation. */
const LONGEST_TRANSITION_MS = 2000

/**
 * The pages above the study home. One transition runs at a time, until its page has appeared or should
 * have.
 */
export function useStudyStack() {
  const [entries, setEntries] = useUnfinished<readonly StudyStackEntry[]>('study-stack', () => [])
  const [transitioning, setTransitioning] = useState(false)
  const [interactions] = useState(() => new InteractionScope())
  // Not state: the second of two presses in one frame has to see it.
  const awaitedKey = useRef<string | null>(null)
  const pushes = useRef(Number(entries.at(-1)?.key ?? 0))

  useEffect(() => {
    debugLog('study_navigation', 'mounted', {})
    return () => {
      debugLog('study_navigation', 'unmounted', {})
      interactions.dispose()
    }
  }, [interactions])

  const moveTo = (next: readonly StudyStackEntry[]) => {
    awaitedKey.current = next.at(-1)?.key ?? HOME_KEY
    interactions.begin(LEASE)
    setTransitioning(true)
    setEntries(next)
  }
  const endTransition = () => {
    awaitedKey.current = null
    setTransitioning(false)
  }
  const giveUpWaiting = useEffectEvent(endTransition)
  useEffect(() => {
    if (!transitioning) return
    const timer = setTimeout(() => giveUpWaiting(), LONGEST_TRANSITION_MS)
    return () => clearTimeout(timer)
  }, [transitioning, entries])

  return {
    entries,
    transitioning,

    push(destination: StudyDestination): boolean {
      if (awaitedKey.current !== null) return false
      pushes.current += 1
      const key = String(pushes.current)
      debugLog('study_navigation', 'push', {
        key,
        kind: destination.kind,
        depth: entries.length + 1,
      })
      moveTo([...entries, { ...destination, key }])
      return true
    },

    pop(): void {
      if (awaitedKey.current === null && entries.length > 0) moveTo(entries.slice(0, -1))
    },

    dismiss(key: string): void {
      const index = entries.findIndex((entry) => entry.key === key)
      if (index < 0) return
      setEntries(entries.slice(0, index))
      // A page that is gone never appears, and the tab would wait for it for good.
      if (entries.slice(index).some((entry) => entry.key === awaitedKey.current)) {
        interactions.end(LEASE)
        endTransition()
      }
    },

    onScreenEvent(key: string, event: PageEvent, size?: PageSize): void {
      debugLog('study_navigation', event, { key, ...size })
      if (event === 'will_appear') interactions.begin(LEASE)
      if (event !== 'appear') return
      interactions.end(LEASE, 'native_appear')
      if (key === awaitedKey.current) endTransition()
    },
  }
}
