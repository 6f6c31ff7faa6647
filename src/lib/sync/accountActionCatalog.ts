import { errorText } from '@/lib/errors/errorText'
import { createListeners } from '@/lib/state/listeners'
import { debugFail } from '@/lib/telemetry/debugLog'

/** The value of one column as the command would have written it, from its stored payload. */
export type UploadField = (payload: string, row: { rowId: string; owner: string }) => unknown

/** What the uploads and the backup notice need to know of an account command type. */
export type ManagedAccountAction<PendingRead = unknown> = {
  readonly key: string
  readonly version: number
  /** Reads the commands of this type that the server has not confirmed, refused ones included. */
  readonly bind: () => PendingRead
  readonly uploadFields?: Readonly<Record<string, Readonly<Record<string, UploadField>>>>
}

const actions = new Map<string, ManagedAccountAction>()
const { subscribe, notify } = createListeners()

/** Adds a command type, or replaces the one of the same key in its place. */
export function registerManagedAccountAction(action: ManagedAccountAction): void {
  actions.set(action.key, action)
  notify()
}

export function managedAccountActions(): ManagedAccountAction[] {
  return [...actions.values()]
}

/** Each registration is told to the listener later, in a turn of its own. */
export function observeManagedAccountActions(listener: () => void): () => void {
  let stopped = false
  const unsubscribe = subscribe(() =>
    queueMicrotask(() => {
      if (stopped) return
      try {
        listener()
      } catch (error) {
        debugFail('state', 'account action catalog observer failed', { reason: errorText(error) })
      }
    }),
  )
  return () => {
    stopped = true
    unsubscribe()
  }
}
