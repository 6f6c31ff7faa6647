import { runNextTask } from '@/platform/next-task'
import { abortError } from '@/lib/errors/abortError'
import { debugLog } from '@/lib/telemetry/debugLog'

/** What the learner waits for, what makes the screen current, what may be needed, and housekeeping. */
export type WorkPriority = 'current' | 'refresh' | 'prepare' | 'maintenance'
/**
 * Work that only waits from now on, such as for the server, calls `leaveLane`: the next in line then
 * starts, and the work still counts as running for its owner.
 */
export type Work<T> = (signal: AbortSignal, leaveLane: () => void) => T | Promise<T>
export type InteractionOutcome =
  'finished' | 'superseded' | 'deadline' | 'unmounted' | (string & {})

const RANK: Record<WorkPriority, number> = { current: 0, refresh: 1, prepare: 2, maintenance: 3 }
const LANE = {
  current: 'current',
  refresh: 'refresh',
  prepare: 'speculative',
  maintenance: 'speculative',
} as const
const LANE_LIMIT = { current: 2, refresh: 1, speculative: 1 }
/** Work that has waited this long no longer waits for the learner to stop touching the screen. */
const AGED_MS = 5000
const LEASE_DEADLINE_MS = 2000
const LEASED_PUMP_MS = 50

type Job = {
  priority: WorkPriority
  readonly signal: AbortSignal
  readonly queuedAt: number
  /** Runs the job to its end. Never fails. */
  readonly start: (leaveLane: () => void) => Promise<void>
}
type OwnedJob = { job: Job; controller: AbortController; promise: Promise<unknown> }

// One queue for the whole process: it is the one script thread that everyone competes for. Each
// priority has its jobs in the order in which they came, so only the first of each can be next.
const queue: Record<WorkPriority, Job[]> = {
  current: [],
  refresh: [],
  prepare: [],
  maintenance: [],
}
const leases = new Set<object>()
const running = { current: 0, refresh: 0, speculative: 0 }
let pumpRequested = false
let leasedPump: ReturnType<typeof setTimeout> | undefined

function enqueue(job: Job): void {
  const jobs = queue[job.priority]
  // Nearly always the last place; a promoted job may have come before others.
  jobs.splice(jobs.findLastIndex(({ queuedAt }) => queuedAt <= job.queuedAt) + 1, 0, job)
}

function dequeue(job: Job): boolean {
  const jobs = queue[job.priority]
  const index = jobs.indexOf(job)
  if (index >= 0) jobs.splice(index, 1)
  return index >= 0
}

/** Starts what may start, in a turn of its own: several changes within this one are handled together. */
function requestPump(): void {
  if (pumpRequested) return
  pumpRequested = true
  runNextTask(pump)
}

function pump(): void {
  pumpRequested = false
  clearTimeout(leasedPump)
  const now = Date.now()
  for (let job = nextJob(now); job; job = nextJob(now)) start(job)
  const held = leases.size > 0 && Object.values(queue).some((jobs) => jobs.length > 0)
  if (held) leasedPump = setTimeout(pump, LEASED_PUMP_MS)
}

/** The most urgent job that may start now, from the heads of the queues. */
function nextJob(now: number): Job | undefined {
  const isAged = (job: Job) => now - job.queuedAt >= AGED_MS
  const mayStart = (job: Job) => {
    const lane = LANE[job.priority]
    const held = leases.size > 0 && lane !== 'current' && !isAged(job)
    return !held && running[lane] < LANE_LIMIT[lane]
  }
  // A job that has waited too long comes right after current work.
  const rank = (job: Job) => (isAged(job) ? Math.min(RANK[job.priority], 0.5) : RANK[job.priority])
  return Object.values(queue)
    .flatMap((jobs) => jobs.slice(0, 1))
    .filter(mayStart)
    .sort((left, right) => rank(left) - rank(right) || left.queuedAt - right.queuedAt)[0]
}

function start(job: Job): void {
  const lane = LANE[job.priority]
  dequeue(job)
  running[lane] += 1
  let isInLane = true
  const leaveLane = () => {
    if (!isInLane) return
    isInLane = false
    running[lane] -= 1
    requestPump()
  }
  void job.start(leaveLane).then(leaveLane)
}

/** Keeps background work under names, so that it is done once and ends with whoever wanted it. */
export class WorkOwner {
  #ended = false
  readonly #jobs = new Map<string, OwnedJob>()

  /** Joins work that is waiting or running under this key; `work` is then not used. */
  run<T>(key: string, priority: WorkPriority, work: Work<T>): Promise<T> {
    if (this.#ended) return Promise.reject(workEnded())
    const same = this.#jobs.get(key)
    if (same && !same.controller.signal.aborted) {
      this.promote(key, priority)
      return same.promise as Promise<T>
    }

    const controller = new AbortController()
    const { signal } = controller
    const forget = () => {
      if (this.#jobs.get(key)?.job === job) this.#jobs.delete(key)
    }
    let job!: Job
    const promise = new Promise<T>((resolve, reject) => {
      job = {
        priority,
        signal,
        queuedAt: Date.now(),
        async start(leaveLane) {
          await Promise.resolve()
          try {
            signal.throwIfAborted()
            const value = await work(signal, leaveLane)
            signal.throwIfAborted()
            resolve(value)
          } catch (error) {
            reject(signal.aborted ? signal.reason : error)
          }
          forget()
        },
      }
      const leaveQueue = () => {
        if (!dequeue(job)) return // it runs, and ends when its work does
        forget()
        reject(signal.reason)
      }
      signal.addEventListener('abort', leaveQueue, { once: true })
    })
    this.#jobs.set(key, { job, controller, promise })
    enqueue(job)
    requestPump()
    return promise
  }

  /** Runs work whose result nobody waits for. */
  defer(key: string, work: Work<unknown>, priority: WorkPriority = 'prepare'): void {
    this.run(key, priority, work).catch((error: unknown) => {
      const reason = error instanceof Error ? error.name : 'unknown'
      if (reason !== 'AbortError') {
        debugLog('performance', 'deferred work failed', { key, reason })
      }
    })
  }

  promote(key: string, priority: WorkPriority): void {
    const owned = this.#jobs.get(key)
    if (!owned || owned.controller.signal.aborted) return
    if (RANK[priority] >= RANK[owned.job.priority]) return
    const waiting = dequeue(owned.job)
    owned.job.priority = priority
    if (waiting) enqueue(owned.job)
    requestPump()
  }

  promoteAll(priority: WorkPriority): void {
    for (const key of this.#jobs.keys()) this.promote(key, priority)
  }

  cancel(key: string): void {
    this.#jobs.get(key)?.controller.abort(workEnded())
  }

  /** Ends all work of this owner, now and later. */
  dispose(): void {
    this.#ended = true
    for (const key of [...this.#jobs.keys()]) this.cancel(key)
  }
}

/** Holds back everything but current work while the learner moves something on the screen. */
export class InteractionScope {
  readonly #leases = new Map<string, (outcome?: InteractionOutcome) => void>()

  /** Gives the function that ends the interaction. Forgotten ones end by themselves. */
  begin(key: string): (outcome?: InteractionOutcome) => void {
    this.end(key, 'superseded')
    const lease = {}
    const startedAt = performance.now()
    const finish = (outcome: InteractionOutcome = 'finished') => {
      if (!leases.delete(lease)) return
      clearTimeout(deadline)
      if (this.#leases.get(key) === finish) this.#leases.delete(key)
      const elapsedMs = Math.round(performance.now() - startedAt)
      debugLog('performance', 'interaction', { key, outcome, elapsedMs })
      requestPump()
    }
    const deadline = setTimeout(() => finish('deadline'), LEASE_DEADLINE_MS)
    leases.add(lease)
    this.#leases.set(key, finish)
    return finish
  }

  end(key: string, outcome?: InteractionOutcome): void {
    this.#leases.get(key)?.(outcome)
  }

  dispose(): void {
    for (const finish of [...this.#leases.values()]) finish('unmounted')
  }
}

function workEnded(): Error {
  return abortError('Work owner ended or task cancelled.')
}
