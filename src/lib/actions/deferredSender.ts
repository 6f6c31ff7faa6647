import { deviceEnvironment, subscribeDeviceEnvironment } from '@/lib/device/deviceEnvironment'
import { currentAccountId } from '@/lib/http/accessTokens'
import { isRecoverableNetworkError } from '@/lib/http/errors'
import { runAccountOperation } from '@/lib/state/accountState'
import { ContractError } from '@/lib/state/contractFault'
import type { Stop } from '@/lib/state/stateRuntime'
import { debugFail } from '@/lib/telemetry/debugLog'
import { WorkOwner } from '@/lib/work/workScheduler'
import type { DeferredActionEntry, DeferredQueue } from './deferredQueue'

export type SendPolicy = {
  /** How long an entry may wait for a quiet moment. */
  maxWaitMs: number
  /**
   * With it an entry is given up after so many sends, or after one refusal, and the others don't
   * wait for it. Without it the entries arrive in order, and a refused one is kept.
   */
  maxAttempts?: number
}

export type DeferredSending<Input> = {
  key: string
  send: SendPolicy
  submit(input: Input, id: string, signal: AbortSignal): Promise<unknown>
  onConfirmed?(input: Input): void
}

const FIRST_RETRY_MS = 1_000
const LONGEST_RETRY_MS = 64_000

/** Sends what an account has queued whenever the application is in the foreground and connected. */
export function startSending<Input>(
  accountId: string,
  queue: DeferredQueue<Input>,
  { key, send, submit, onConfirmed }: DeferredSending<Input>,
): { wake: () => void; stop: Stop } {
  const { maxWaitMs, maxAttempts = Infinity } = send
  const limited = send.maxAttempts !== undefined
  const work = new WorkOwner()
  let timer: ReturnType<typeof setTimeout> | undefined
  let stopped = false
  let draining = false
  let wanted = false

  const isActive = () => {
    const { foreground, connected } = deviceEnvironment()
    return !stopped && currentAccountId() === accountId && foreground && connected !== false
  }
  const wakeAfter = (delayMs: number) => {
    clearTimeout(timer)
    timer = setTimeout(wake, delayMs)
  }
  const wake = () => {
    clearTimeout(timer)
    if (draining) wanted = true
    else if (isActive()) timer = setTimeout(drain, 0)
  }

  const drain = async () => {
    if (draining || !isActive()) return
    draining = true
    wanted = false
    try {
      while ((await sendNext()) && isActive());
    } catch (error) {
      if (isActive()) {
        debugFail('state', 'deferred_drain_failed', { key, reason: String(error) })
        wakeAfter(maxWaitMs || FIRST_RETRY_MS)
      }
    }
    draining = false
    if (wanted) wake()
  }

  /** Whether there was something to do. */
  const sendNext = async (): Promise<boolean> => {
    const waiting = (await queue.read()).filter(({ rejected }) => !rejected)
    if (!isActive() || waiting.length === 0) return false
    const now = Date.now()
    const candidates = limited ? mostUrgentFirst(waiting, now - maxWaitMs) : waiting.slice(0, 1)
    const entry = candidates.find(({ availableAt }) => availableAt <= now)
    if (!entry) {
      const nextAt = Math.min(...candidates.map(({ availableAt }) => availableAt))
      // Once the clock was set back, the next time may seem to be far away.
      wakeAfter(Math.min(Math.max(nextAt - now, 1), LONGEST_RETRY_MS))
      return false
    }
    const { id, attempts, queuedAt } = entry
    if (attempts >= maxAttempts) {
      await queue.change({ kind: 'remove', id, attempts, at: now })
      return true
    }
    const patienceMs = queuedAt + maxWaitMs - now
    const promotion =
      patienceMs > 0 ? setTimeout(() => work.promote(id, 'refresh'), patienceMs) : undefined
    try {
      const priority = patienceMs > 0 ? 'maintenance' : 'refresh'
      await work.run(id, priority, (signal) => attempt(entry, signal))
    } finally {
      clearTimeout(promotion)
    }
    return true
  }

  const attempt = async (
    { id, input, attempts }: DeferredActionEntry<Input>,
    signal: AbortSignal,
  ): Promise<void> => {
    if (!isActive()) return
    if (!(await queue.change({ kind: 'claim', id, attempts, at: Date.now() }))) return
    let outcome: 'remove' | 'retry' | 'reject' = 'remove'
    let confirmed = true
    try {
      await runAccountOperation((lease) => submit(input, id, lease.signal), signal)
    } catch (error) {
      if (signal.aborted) return
      const mayRetry =
        attempts + 1 < maxAttempts &&
        (isRecoverableNetworkError(error) || (!limited && isSignInMissing(error)))
      debugFail('state', 'deferred_send_failed', { key, retry: mayRetry })
      confirmed = false
      if (mayRetry) outcome = 'retry'
      else if (!limited) outcome = 'reject'
    }
    if (stopped || signal.aborted) return
    const pauseMs = Math.min(FIRST_RETRY_MS * 2 ** attempts, LONGEST_RETRY_MS)
    const at = Date.now() + pauseMs
    await queue.change({ kind: outcome, id, attempts: attempts + 1, at })
    if (confirmed) onConfirmed?.(input)
  }

  const unsubscribe = subscribeDeviceEnvironment(wake)
  wake()
  return {
    wake,
    stop() {
      stopped = true
      work.dispose()
      clearTimeout(timer)
      unsubscribe()
    },
  }
}

/** First what has waited since `since` or longer, then what could have been sent the earliest. */
function mostUrgentFirst<Input>(
  entries: readonly DeferredActionEntry<Input>[],
  since: number,
): DeferredActionEntry<Input>[] {
  const rank = ({ queuedAt }: DeferredActionEntry) => (queuedAt <= since ? 0 : 1)
  return [...entries].sort(
    (left, right) => rank(left) - rank(right) || left.availableAt - right.availableAt,
  )
}

/** The server refused the token, or there was none to send: no fault of the entry. */
function isSignInMissing(error: unknown): boolean {
  return error instanceof ContractError && error.fault.recovery === 'reauthenticate'
}
