import { createSnapshotStore } from '@/lib/state/snapshotStore'

export type FailureDialogRequest = {
  /** Already translated, like every text here. */
  title: string
  description?: string
  retryLabel?: string
  /** Without it the learner can only acknowledge the failure. */
  onRetry?: () => unknown
}

const store = createSnapshotStore<{ request: FailureDialogRequest | null }>({ request: null })

export const currentFailure = (): FailureDialogRequest | null => store.getSnapshot().request
export const subscribeFailure = store.subscribe

/** For a failure that the learner has to know of, and that no screen can show in its place. */
export function showFailure(request: FailureDialogRequest): void {
  store.update({ request })
}

/** Closes the dialog, unless another failure has taken its place. */
export function dismissFailure(request: FailureDialogRequest): void {
  if (currentFailure() === request) store.update({ request: null })
}
