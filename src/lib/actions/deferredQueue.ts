import { accountDeviceSetting } from '@/lib/device/deviceSettings'
import { deleteOldReceipts } from '@/lib/device/deviceValues'
import { type LocalSetting, decodeStored } from '@/lib/device/localSetting'
import { deviceResourceBinding } from '@/lib/state/deviceResourceBinding'
import { deviceAction } from './deviceActions'

export type DeferredActionEntry<Input = unknown> = {
  readonly id: string
  readonly input: Input
  /** Times are milliseconds since the epoch. */
  readonly queuedAt: number
  /** The earliest time at which it is sent. */
  readonly availableAt: number
  /** How often a sender has claimed it. */
  readonly attempts: number
  /** Refused for good: kept, but not sent again by itself. */
  readonly rejected?: boolean
}

/** A claimed entry can be changed only with its current count of attempts. */
export type OutboxTransition<Input = unknown> =
  | { kind: 'add'; entry: DeferredActionEntry<Input> }
  | {
      kind: 'claim' | 'retry' | 'postpone' | 'reject' | 'remove'
      id: string
      attempts: number
      at: number
    }

export type DeferredQueue<Input> = {
  /** For screens. */
  readonly setting: LocalSetting<readonly DeferredActionEntry<Input>[]>
  /** What is stored now. */
  read(): Promise<readonly DeferredActionEntry<Input>[]>
  /** Whether the transition applied. */
  change(transition: OutboxTransition<Input>): Promise<boolean>
}

/** How long a claim keeps others from sending the same entry. */
const CLAIM_MS = 60_000

/** What an account has queued of one kind of action, for as long as its session lasts. */
export function deferredQueue<Input>(
  accountId: string,
  { key, decode }: { key: string; decode: (input: unknown) => Input },
): DeferredQueue<Input> {
  const setting = accountDeviceSetting<readonly DeferredActionEntry<Input>[]>(accountId, {
    key: `outbox:${key}`,
    defaultValue: [],
    decode(stored) {
      if (!Array.isArray(stored)) throw new Error('Invalid outbox payload.')
      const entries = stored as DeferredActionEntry[]
      return entries.map((entry) => ({ ...entry, input: decode(entry.input) }))
    },
  })
  const storage = deviceResourceBinding(setting)
  const transition = deviceAction({
    key,
    version: 1,
    resource: setting,
    decode: (given) => given as OutboxTransition<Input>,
    reduce: changeQueue<Input>,
    result: (applied) => applied === true,
  })
  return {
    setting,
    // Not through the query cache, where a write that comes meanwhile would cancel the read.
    async read() {
      const payload = await storage.transitions.read(() => {})
      return decodeStored(() => storage.decode(payload))
    },
    async change(change) {
      const { result } = await transition.prepare(change).commit()
      // With several receipts for each entry, the database would only grow.
      if (change.kind === 'remove') await deleteOldReceipts(storage.resource).catch(() => {})
      return result
    },
  }
}

function changeQueue<Input>(
  entries: readonly DeferredActionEntry<Input>[],
  transition: OutboxTransition<Input>,
): { value: readonly DeferredActionEntry<Input>[]; result: boolean } {
  const replace = (
    old: DeferredActionEntry<Input>,
    change: Partial<DeferredActionEntry<Input>>,
  ) => ({
    value: entries.map((entry) => (entry === old ? { ...entry, ...change } : entry)),
    result: true,
  })

  if (transition.kind === 'add') {
    const { entry } = transition
    const same = entries.find(({ id }) => id === entry.id)
    if (!same) return { value: [...entries, entry], result: true }
    if (!same.rejected) return { value: entries, result: true }
    return replace(same, { rejected: false, availableAt: entry.availableAt })
  }

  const { kind, id, attempts, at } = transition
  const entry = entries.find((held) => held.id === id && held.attempts === attempts)
  if (!entry || (kind === 'claim' && entry.availableAt > at)) {
    return { value: entries, result: false }
  }
  switch (kind) {
    case 'claim':
      return replace(entry, { attempts: attempts + 1, availableAt: at + CLAIM_MS, rejected: false })
    case 'postpone': // nobody has looked at the entry, so the attempt doesn't count
      return replace(entry, { attempts: attempts - 1, availableAt: at })
    case 'remove':
      return { value: entries.filter((held) => held !== entry), result: true }
    default:
      return replace(entry, { availableAt: at, rejected: kind === 'reject' })
  }
}
