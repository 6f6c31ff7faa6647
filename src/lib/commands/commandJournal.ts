import { isStateKey } from '@/lib/state/stateNames'
import type { StateLease, StateRuntime } from '@/lib/state/stateRuntime'
import type { CommandApplyContext, StateCommandStore } from './commandStore'
import { commandRejection } from './rejectionCodec'
import type { StateCommand } from './stateCommand'

/** How the commands of one key and version are applied. Payloads are JSON texts. */
export type StateCommandHandler = {
  readonly key: string
  readonly version: number
  /** Throws when the payload isn't one of this command. */
  validate(payload: string): void
  /** Runs inside the write transaction that also marks the command as applied. */
  apply(context: CommandApplyContext, payload: string, lease: StateLease): unknown
  /** Hears of the command after it was applied. */
  committed(payload: string, lease: StateLease, result: unknown): unknown
}

/** Lets the next evaluation of a module replace what its last one registered. */
export type CommandRegistrationSource = { readonly owner: string; readonly evaluation: unknown }

/** A handler failed, as opposed to the journal around it. */
export class CommandApplicationFailure extends Error {
  readonly command: StateCommand
  readonly reason: unknown

  constructor(command: StateCommand, reason: unknown) {
    super(String(reason))
    this.name = 'CommandApplicationFailure'
    this.command = command
    this.reason = reason
  }
}

export function isOrderingKey(value: unknown): value is string {
  return typeof value === 'string' && value.length >= 1 && value.length <= 256
}

/**
 * The durable, ordered log of what the learner did. A command is written down before anything else
 * happens, and applied later, one at a time.
 */
export class StateCommandJournal {
  readonly handlers = new Map<
    string,
    { handler: StateCommandHandler; source?: CommandRegistrationSource }
  >()
  readonly runtime: StateRuntime
  readonly store: StateCommandStore
  /** The end of the chain of drains. */
  tail: Promise<unknown> = Promise.resolve()

  constructor(runtime: StateRuntime, store: StateCommandStore) {
    this.runtime = runtime
    this.store = store
  }

  register(handler: StateCommandHandler, source?: CommandRegistrationSource): void {
    const { key, version } = handler
    if (!isStateKey(key) || !Number.isSafeInteger(version) || version < 1) {
      throw new Error('Invalid state command registration.')
    }
    const name = nameOf(handler)
    const known = this.handlers.get(name)
    if (known?.handler === handler) return
    const replaces =
      source &&
      known?.source?.owner === source.owner &&
      known.source.evaluation !== source.evaluation
    if (known && !replaces) throw new Error(`Duplicate state command registration: ${name}`)
    this.handlers.set(name, { handler, source })
  }

  handler(command: Pick<StateCommand, 'key' | 'version'>): StateCommandHandler {
    const known = this.handlers.get(nameOf(command))
    if (!known) throw new Error(`Unregistered state command: ${nameOf(command)}`)
    return known.handler
  }

  async append(lease: StateLease, command: StateCommand): Promise<void> {
    if (!isOrderingKey(command.orderingKey)) throw new Error('Invalid state command ordering key.')
    this.handler(command).validate(command.payload)
    await this.runtime.run(lease, () => this.store.append(lease, command))
  }

  /**
   * Applies the account's waiting commands in order, all of them or up to the given one. A command
   * that fails for a passing reason holds back those of its ordering key, and no others.
   */
  async drain(lease: StateLease, until?: string): Promise<void> {
    lease.assertCurrent()
    const work = () => this.#applyWaiting(lease, until)
    const drained = this.tail.then(work, work)
    this.tail = drained
    await this.runtime.run(lease, () => drained)
  }

  async #applyWaiting(lease: StateLease, until: string | undefined): Promise<void> {
    lease.assertCurrent()
    const blocked = new Map<string, unknown>()
    for (;;) {
      try {
        const outcome = await this.store.consume(
          lease,
          (context, command) => this.#apply(lease, context, command),
          { until, excluded: [...blocked.keys()] },
        )
        lease.assertCurrent()
        if (outcome.status === 'applied') {
          this.#notifyCommitted(lease, outcome.command, outcome.result)
          if (outcome.command.id === until) return
          continue
        }
        if (outcome.status === 'blocked') {
          if (blocked.has(outcome.orderingKey)) throw blocked.get(outcome.orderingKey)
          throw new Error('State command store returned an unknown blocked partition.')
        }
        if (until === undefined && blocked.size > 0) throw remainingFailure([...blocked.values()])
        return
      } catch (error) {
        lease.assertCurrent()
        if (!(error instanceof CommandApplicationFailure)) throw error
        const { command, reason } = error
        if (blocked.has(command.orderingKey)) {
          throw new Error('State command store selected an excluded partition.', { cause: reason })
        }
        const refusal = commandRejection(reason)
        if (refusal) await this.runtime.run(lease, () => this.store.reject(lease, command, refusal))
        else blocked.set(command.orderingKey, reason)
      }
    }
  }

  async #apply(
    lease: StateLease,
    context: CommandApplyContext,
    command: StateCommand,
  ): Promise<unknown> {
    try {
      const handler = this.handler(command)
      handler.validate(command.payload)
      const guarded = this.runtime.guard(lease, context)
      const result: unknown = await this.runtime.run(lease, () =>
        handler.apply(guarded, command.payload, lease),
      )
      lease.assertCurrent()
      return result
    } catch (error) {
      lease.assertCurrent() // an ended session is no failure of the command
      throw new CommandApplicationFailure(command, error)
    }
  }

  #notifyCommitted(lease: StateLease, command: StateCommand, result: unknown): void {
    const notice = Promise.resolve(this.handler(command).committed(command.payload, lease, result))
    notice.catch(() => {}) // the command is applied, whoever fails to hear of it
    lease.assertCurrent()
  }
}

function nameOf({ key, version }: Pick<StateCommand, 'key' | 'version'>): string {
  return `${key}:${version}`
}

function remainingFailure(failures: readonly unknown[]): unknown {
  if (failures.length === 1) return failures[0]
  const reasons = failures.map(String).join('; ')
  return new AggregateError(failures, `State commands remain pending: ${reasons}`)
}
