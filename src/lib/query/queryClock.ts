/*
 * Keeps one timer for the earliest deadline among the active queries of a client. Cache events and
 * focus changes run schedule, which arms it; ring collects what is due, hands it to renew and
 * schedules again. The refetch puts new data in the cache, whose events bring the next deadline.
 */
import { focusManager, type Query, type QueryClient } from '@tanstack/react-query'
import { LONGEST_TIMER_MS } from '@/lib/longestTimer'

/** Renews the queries on the screen at the time that their own data names. */
export function observeQueryClock(client: QueryClient): () => void {
  const cache = client.getQueryCache()
  /** A deadline fires once: the same one again would renew the query for ever. */
  const fired = new WeakMap<Query, number>()
  let armedFor: number | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let stopped = false

  const deadlineOf = (query: Query): number => {
    const refreshAt: unknown = query.meta?.refreshAt
    if (typeof refreshAt !== 'function' || query.state.data === undefined || !query.isActive()) {
      return Infinity
    }
    const deadline: unknown = refreshAt(query.state.data)
    const isNew = Number.isFinite(deadline) && deadline !== fired.get(query)
    return isNew ? (deadline as number) : Infinity
  }

  const schedule = (): void => {
    if (stopped) return
    const deadlines = focusManager.isFocused() ? cache.getAll().map(deadlineOf) : []
    const earliest = deadlines.reduce((left, right) => Math.min(left, right), Infinity)
    const next = earliest === Infinity ? undefined : earliest
    // Many cache events leave the earliest deadline as it was, and then the running timer stays.
    if (next === armedFor) return
    armedFor = next
    clearTimeout(timer)
    if (next !== undefined) {
      timer = setTimeout(ring, Math.min(Math.max(next - Date.now(), 0), LONGEST_TIMER_MS))
    }
  }

  const ring = (): void => {
    // A wait longer than LONGEST_TIMER_MS rings early with nothing due. Unless this is cleared,
    // schedule would find the same deadline armed and set no timer for the rest.
    armedFor = undefined
    if (stopped || !focusManager.isFocused()) return
    const now = Date.now()
    const due = new Map(cache.getAll().map((query) => [query, deadlineOf(query)]))
    for (const [query, deadline] of due) {
      // Marked before renewing, since cache events of the refetch run schedule while the old data
      // is still there.
      if (deadline <= now) fired.set(query, deadline)
      else due.delete(query)
    }
    if (due.size > 0) void renew(due)
    schedule()
  }

  const renew = async (due: ReadonlyMap<Query, number>): Promise<void> => {
    const predicate = (query: Query) => due.has(query)
    await client.cancelQueries({ predicate })
    if (!stopped) await client.invalidateQueries({ predicate })
  }

  const stops = [cache.subscribe(schedule), focusManager.subscribe(schedule)]
  schedule()
  return () => {
    stopped = true
    clearTimeout(timer)
    stops.forEach((stop) => stop())
  }
}
