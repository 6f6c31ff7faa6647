import type { LocalSetting } from '@/lib/device/localSetting'
import { currentAccountId } from '@/lib/http/accessTokens'
import type { Stop } from '@/lib/state/stateScope'
import { crypto } from '@/platform/crypto'
import { deferredQueue, type DeferredActionEntry } from './deferredQueue'
import { DeferredSender, type DeferredSending } from './deferredSender'

export type DeferredAccountActionDefinition<Input> = DeferredSending<Input> & {
  /**
   * Checks and normalises an input. It also reads what earlier versions have stored, and has to go
   * on doing so: one entry that it refuses holds up the whole queue.
   */
  decode(input: unknown): Input
  /** The same input then makes only one entry. */
  idFor?(input: Input): string
  /** Whether the learner hears of its refusal together with the account's other failed changes. */
  reportsRefusal?(input: Input): boolean
}

export type DeferredAccountAction<Input> = Readonly<{
  /** Writes the action down. It is sent later, and survives until then. */
  save(input: Input): Promise<{ status: 'queued'; operationId: string }>
  /** Sends what the account has saved, for as long as it is signed in. */
  observe(accountId: string): Stop
  /** What is still to be sent, in order. */
  pending(accountId: string): Promise<readonly DeferredActionEntry<Input>[]>
  /** Sends refused entries once more. */
  retryRejected(accountId: string, predicate: (input: Input) => boolean): Promise<void>
  /** The whole queue, for screens. */
  read(accountId: string): LocalSetting<readonly DeferredActionEntry<Input>[]>
}>

const refusalReads: ((accountId: string) => Promise<readonly DeferredActionEntry[]>)[] = []

/** The refused entries, of all actions, that the learner is to hear of. */
export async function reportedRefusals(accountId: string): Promise<readonly DeferredActionEntry[]> {
  return (await Promise.all(refusalReads.map((read) => read(accountId)))).flat()
}

/** A server call that the learner doesn't wait for, and that isn't lost without a connection. */
export function deferredAccountAction<Input>(
  definition: DeferredAccountActionDefinition<Input>,
): DeferredAccountAction<Input> {
  const wakers = new Map<string, () => void>()
  const queueOf = (accountId: string) => deferredQueue(accountId, definition)
  const { reportsRefusal } = definition
  if (reportsRefusal) {
    refusalReads.push(async (accountId) => {
      const entries = await queueOf(accountId).read()
      return entries.filter(({ rejected, input }) => rejected && reportsRefusal(input))
    })
  }

  return Object.freeze({
    async save(given: Input) {
      const accountId = currentAccountId()
      if (!accountId) throw new Error('An account is required to save this action.')
      const input = definition.decode(given)
      const id = definition.idFor?.(input) ?? crypto.randomUuid()
      const now = Date.now()
      const entry = { id, input, queuedAt: now, availableAt: now, attempts: 0 }
      await queueOf(accountId).change({ kind: 'add', entry })
      wakers.get(accountId)?.()
      return { status: 'queued' as const, operationId: id }
    },
    observe(accountId: string) {
      const sender = new DeferredSender(accountId, queueOf(accountId), definition)
      wakers.set(accountId, sender.wake)
      return () => {
        sender.stop()
        if (wakers.get(accountId) === sender.wake) wakers.delete(accountId)
      }
    },
    async pending(accountId: string) {
      return (await queueOf(accountId).read()).filter(({ rejected }) => !rejected)
    },
    async retryRejected(accountId: string, predicate: (input: Input) => boolean) {
      const queue = queueOf(accountId)
      for (const { id, input, attempts, rejected } of await queue.read()) {
        if (!rejected || !predicate(input)) continue
        await queue.change({ kind: 'retry', id, attempts, at: Date.now() })
      }
      wakers.get(accountId)?.()
    },
    read: (accountId: string) => queueOf(accountId).setting,
  })
}
