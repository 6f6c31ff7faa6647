import { deviceEnvironment, subscribeDeviceEnvironment } from '@/lib/device/deviceEnvironment'
import { ContractError } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { AppApiError, isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { currentAccountId } from '@/lib/http/accessTokens'
import { runAccountOperation } from '@/lib/query/accountState'
import type { Stop } from '@/lib/state/stateScope'
import { isFromGateway } from '@/lib/sync/uploadErrors'
import { debugFail } from '@/lib/telemetry/debugLog'
import { type Work, WorkOwner } from '@/lib/work/workScheduler'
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
  /** The entry is refused for good. */
  onRefused?(input: Input): void
  /** Whether a confirmed entry makes up for a refused one, which is then forgotten. */
  replaces?(input: Input, refused: Input): boolean
}

const FIRST_RETRY_MS = 1_000
const LONGEST_RETRY_MS = 64_000

/** Sends what an account has queued whenever the application is in the foreground and connected. */
export class DeferredSender<Input> {
  readonly #accountId: string
  readonly #queue: DeferredQueue<Input>
  readonly #sending: DeferredSending<Input>
  readonly #work = new WorkOwner()
  readonly #unsubscribe: Stop
  #timer: ReturnType<typeof setTimeout> | undefined
  #stopped = false
  #draining = false
  #wanted = false

  constructor(accountId: string, queue: DeferredQueue<Input>, sending: DeferredSending<Input>) {
    this.#accountId = accountId
    this.#queue = queue
    this.#sending = sending
    this.#unsubscribe = subscribeDeviceEnvironment(this.wake)
    this.wake()
  }

  /** Something may have become possible to send. */
  readonly wake = (): void => {
    if (this.#draining) this.#wanted = true
    else this.#drainAfter(0)
  }

  stop(): void {
    this.#stopped = true
    this.#work.dispose()
    clearTimeout(this.#timer)
    this.#unsubscribe()
  }

  get #active(): boolean {
    const { foreground, connected } = deviceEnvironment()
    const isCurrent = !this.#stopped && currentAccountId() === this.#accountId
    return isCurrent && foreground && connected !== false
  }

  #drainAfter(delayMs: number): void {
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => void this.#drain(), delayMs)
  }

  async #drain(): Promise<void> {
    if (this.#draining || !this.#active) return
    this.#draining = true
    this.#wanted = false
    try {
      while ((await this.#sendNext()) && this.#active);
    } catch (error) {
      if (this.#active) {
        const { key, send } = this.#sending
        debugFail('state', 'deferred_drain_failed', { key, reason: errorText(error) })
        this.#drainAfter(send.maxWaitMs || FIRST_RETRY_MS)
      }
    }
    this.#draining = false
    if (this.#wanted) this.wake()
  }

  /** Whether there was something to do. */
  async #sendNext(): Promise<boolean> {
    const { maxWaitMs, maxAttempts } = this.#sending.send
    const waiting = (await this.#queue.read()).filter(({ rejected }) => !rejected)
    if (!this.#active || waiting.length === 0) return false
    const now = Date.now()
    const candidates =
      maxAttempts === undefined ? waiting.slice(0, 1) : mostUrgentFirst(waiting, now - maxWaitMs)
    // No pause is longer, so the clock was ahead when this entry was written and has been set back.
    const isFromTheFuture = ({ availableAt }: DeferredActionEntry) =>
      availableAt > now + LONGEST_RETRY_MS
    const entry = candidates.find((one) => one.availableAt <= now || isFromTheFuture(one))
    if (!entry) {
      this.#drainAfter(Math.min(...candidates.map(({ availableAt }) => availableAt)) - now)
      return false
    }
    const { id, attempts, queuedAt } = entry
    if (isFromTheFuture(entry)) await this.#queue.change({ kind: 'retry', id, attempts, at: now })
    if (maxAttempts !== undefined && attempts >= maxAttempts) {
      await this.#queue.change({ kind: 'remove', id, attempts, at: now })
      return true
    }
    const send: Work<void> = (signal, leaveLane) => this.#send(entry, signal, leaveLane)
    const patienceMs = queuedAt + maxWaitMs - now
    if (patienceMs <= 0) {
      await this.#work.run(id, 'refresh', send)
      return true
    }
    const promotion = setTimeout(() => this.#work.promote(id, 'refresh'), patienceMs)
    try {
      await this.#work.run(id, 'maintenance', send)
    } finally {
      clearTimeout(promotion)
    }
    return true
  }

  async #send(
    entry: DeferredActionEntry<Input>,
    signal: AbortSignal,
    leaveLane: () => void,
  ): Promise<void> {
    const { id, input, attempts } = entry
    const { submit, onConfirmed, onRefused } = this.#sending
    if (!this.#active) return
    if (!(await this.#queue.change({ kind: 'claim', id, attempts, at: Date.now() }))) return
    const answer = runAccountOperation((lease) => submit(input, id, lease.signal), signal)
    leaveLane() // a slow server must not keep the screen from being renewed
    const failure = await answer.then(
      () => undefined,
      (error: unknown) => ({ error }),
    )
    // An interrupted entry stays claimed, and is sent again once the claim has run out.
    if (this.#stopped || signal.aborted) return
    const kind = failure ? this.#afterFailure(failure.error, attempts + 1) : 'remove'
    const backoffMs = kind === 'postpone' ? Infinity : FIRST_RETRY_MS * 2 ** attempts
    const at = Date.now() + Math.min(backoffMs, LONGEST_RETRY_MS)
    await this.#queue.change({ kind, id, attempts: attempts + 1, at })
    if (kind === 'reject') onRefused?.(input)
    if (failure) return
    await this.#forgetReplaced(input)
    onConfirmed?.(input)
  }

  async #forgetReplaced(confirmed: Input): Promise<void> {
    const { replaces } = this.#sending
    if (!replaces) return
    for (const { id, input, attempts, rejected } of await this.#queue.read()) {
      if (!rejected || !replaces(confirmed, input)) continue
      await this.#queue.change({ kind: 'remove', id, attempts, at: Date.now() })
    }
  }

  #afterFailure(error: unknown, attempts: number): 'retry' | 'postpone' | 'reject' | 'remove' {
    const { key, send } = this.#sending
    const limited = send.maxAttempts !== undefined
    if (isNotNow(error, { limited })) return 'postpone'
    const retry =
      (isRecoverableNetworkError(error) ||
        isFromGateway(error) ||
        (!limited && isSignInMissing(error))) &&
      attempts < (send.maxAttempts ?? Infinity)
    debugFail('state', 'deferred_send_failed', { key, retry })
    if (retry) return 'retry'
    return limited ? 'remove' : 'reject'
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

/**
 * The server wants a newer build first, or something on the way sends us elsewhere. An entry that
 * must not be lost also waits while the server refuses the account (403) or this early a request (425).
 */
function isNotNow(error: unknown, { limited }: { limited: boolean }): boolean {
  if (!(error instanceof AppApiError)) return false
  const { status } = error
  return Math.trunc(status / 100) === 3 || (limited ? [426] : [403, 425, 426]).includes(status)
}
