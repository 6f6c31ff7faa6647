import type { Mutation, MutationStatus, QueryClient } from '@tanstack/react-query'
import { errorText } from '@/lib/errors/errorText'
import { createListeners } from '@/lib/state/listeners'
import { queryGuard, queryOwner } from '@/lib/query/accountSession'
import { passes, type Stop } from '@/lib/state/stateScope'
import { debugFail, debugLog, debugOperation } from '@/lib/telemetry/debugLog'
import type { StudyWriteReceipt } from '../commands/studyWriteReceipt'
import { selectStudyBooks } from '../studyBooks'
import { studyIdentity } from '../studyIdentity'
import {
  areRelated,
  prepareStudyWrite,
  resourceOf,
  type StudyWriteCommand,
  type StudyWriteTask,
} from './StudyWriteCommand'

export type StudyWriteIntent<Command = StudyWriteCommand> = {
  command: Command
  resource: string
  view: StudyWriteView
  assertCurrent: () => void
  task?: StudyWriteTask
  /** Why the command couldn't even be prepared. The write fails with it. */
  refusal?: unknown
}

export type StudyWriteOperation<Command = StudyWriteCommand> = {
  /** Rises with each write. */
  id: number
  intent: StudyWriteIntent<Command>
  status: MutationStatus
  receipt: StudyWriteReceipt | undefined
  error: unknown
}

export type StudyWritesSnapshot = {
  /** The writes of all views of the space, the oldest first. */
  operations: readonly StudyWriteOperation[]
  /** What the last failed write of this view failed with, unless it is dismissed or superseded. */
  failure: unknown
}

type Write = Mutation<StudyWriteReceipt, Error, StudyWriteIntent>
type Place = { client: QueryClient; spaceId: string; key: string; enabled: boolean }

/** One open screen's part in the study writes of a space, which all live in the mutation cache. */
export class StudyWriteView {
  readonly #place: Place
  readonly #mutationKey: readonly unknown[]
  readonly #dismissed = new Set<number>()
  readonly #dismissals = createListeners()
  /** Another object each time the view opens, and none while it is closed. */
  #lease: object | undefined
  #last: { from: readonly unknown[]; snapshot: StudyWritesSnapshot } | undefined

  constructor(place: Place) {
    this.#place = place
    this.#mutationKey = ['study-write', ...queryOwner(), studyIdentity(place.spaceId)]
  }

  get key(): string {
    return this.#place.key
  }

  /** Closing drops the view's finished writes. Those under way go when they are over. */
  open(): Stop {
    if (this.#place.enabled) this.#lease = {}
    return () => {
      this.#lease = undefined
      this.#remove(this.#ownWrites().filter((write) => !isPending(write)))
    }
  }

  readonly subscribe = (listener: () => void): Stop => {
    const cache = this.#place.client.getMutationCache()
    const stops = [cache.subscribe(listener), this.#dismissals.subscribe(listener)]
    return () => stops.forEach((stop) => stop())
  }

  readonly snapshot = (): StudyWritesSnapshot => {
    const writes = this.#writes()
    const from = [this.#dismissed.size, ...writes.map(({ state }) => state)]
    const last = this.#last
    if (last?.from.length === from.length && last.from.every((part, at) => part === from[at])) {
      return last.snapshot
    }
    const operations = writes.map(operationOf)
    this.#last = { from, snapshot: { operations, failure: this.#failureAmong(operations) } }
    return this.#last.snapshot
  }

  /** Null when the view is closed, or a write of the same resource is still under way. */
  readonly write = (given: StudyWriteCommand): Promise<StudyWriteReceipt> | null => {
    const resource = resourceOf(given)
    const isTaken = (write: Write) => isPending(write) && intentOf(write).resource === resource
    if (!this.#lease || this.#writes().some(isTaken)) {
      debugLog('study_flow', 'write_ignored', {
        reason: this.#lease ? 'pending_word' : 'inactive_view',
      })
      return null
    }
    const intent = { resource, view: this, assertCurrent: queryGuard(), ...this.#prepare(given) }
    const running = this.#run(intent)
    // A caller that doesn't wait learns of a failure through the snapshot.
    running.catch((error) =>
      debugFail('study_flow', 'mutation_failed', { reason: errorText(error) }),
    )
    return running
  }

  readonly isBusy = (): boolean => this.#ownWrites().some(isPending)

  readonly clearError = (): void => {
    for (const { mutationId, state } of this.#ownWrites()) {
      if (state.status === 'error') this.#dismissed.add(mutationId)
    }
    this.#dismissals.notify()
  }

  /** Gives a check for what follows a write: is this view still open, as it was? */
  readonly captureView = (): (() => boolean) => {
    const lease = this.#lease
    const guard = queryGuard()
    return () => lease !== undefined && lease === this.#lease && passes(guard)
  }

  #prepare(given: StudyWriteCommand): Pick<StudyWriteIntent, 'command' | 'task' | 'refusal'> {
    // A failed command may still be waiting in the journal: trying again must not make a second one.
    const last = this.#writes().findLast((write) => areRelated(intentOf(write).command, given))
    const failed = last?.state.status === 'error' ? intentOf(last) : undefined
    const command = traced(given, failed?.command)
    if (failed?.task && JSON.stringify(failed.command) === JSON.stringify(command)) {
      return { command, task: failed.task }
    }
    try {
      return { command, task: prepareStudyWrite(this.#place.spaceId, command, this.#place.client) }
    } catch (refusal) {
      return { command, refusal }
    }
  }

  async #run(intent: StudyWriteIntent): Promise<StudyWriteReceipt> {
    const { client, spaceId } = this.#place
    const write: Write = client.getMutationCache().build(client, {
      mutationKey: this.#mutationKey,
      mutationFn: () => carryOut(spaceId, intent),
      gcTime: Infinity,
      networkMode: 'always',
      retry: false,
    })
    try {
      const receipt = await write.execute(intent)
      const isReplaced = (other: Write) =>
        other !== write &&
        other.state.status === 'success' &&
        intentOf(other).resource === intent.resource
      this.#remove(this.#ownWrites().filter(isReplaced))
      return receipt
    } finally {
      if (!this.#lease) this.#remove([write])
    }
  }

  #failureAmong(operations: readonly StudyWriteOperation[]): unknown {
    const own = operations.filter(({ intent }) => intent.view === this)
    const isLatest = ({ id, intent }: StudyWriteOperation) =>
      !own.some((other) => other.id > id && other.intent.resource === intent.resource)
    const isShown = (operation: StudyWriteOperation) =>
      operation.status === 'error' && !this.#dismissed.has(operation.id) && isLatest(operation)
    return own.findLast(isShown)?.error ?? null
  }

  #writes(): Write[] {
    const cache = this.#place.client.getMutationCache()
    const writes = cache.findAll({ mutationKey: this.#mutationKey }) as unknown[] as Write[]
    // The cache announces a write a moment before it has its intent.
    return writes.filter(({ state }) => state.variables)
  }

  #ownWrites(): Write[] {
    return this.#writes().filter((write) => intentOf(write).view === this)
  }

  #remove(writes: readonly Write[]): void {
    for (const write of writes) this.#place.client.getMutationCache().remove(write)
  }
}

async function carryOut(spaceId: string, intent: StudyWriteIntent): Promise<StudyWriteReceipt> {
  const { command, task, refusal, assertCurrent } = intent
  assertCurrent()
  if (task) {
    const { result } = await task.commit()
    assertCurrent()
    const baseline = command.kind === 'progress' && command.baseline
    return baseline ? { ...result, previous: baseline } : result
  }
  if (command.kind !== 'selection') {
    throw refusal ?? new Error('Durable study writes require a prepared account command.')
  }
  await selectStudyBooks(spaceId, command.ids)
  assertCurrent()
  return { committedAt: Date.now() }
}

/** A change of progress is followed through the log by an id, which a second attempt keeps. */
function traced(command: StudyWriteCommand, failed?: StudyWriteCommand): StudyWriteCommand {
  if (command.kind !== 'progress') return command
  const earlier = failed?.kind === 'progress' ? failed.traceId : undefined
  const traceId = command.traceId ?? earlier ?? debugOperation()().operationId
  debugLog('study_flow', 'write_accepted', { traceId, target: command.target })
  return { ...command, traceId }
}

function operationOf(write: Write): StudyWriteOperation {
  const { status, data: receipt, error } = write.state
  return { id: write.mutationId, intent: intentOf(write), status, receipt, error }
}

const intentOf = ({ state }: Write): StudyWriteIntent => state.variables!
const isPending = ({ state }: Write): boolean => state.status === 'pending'
