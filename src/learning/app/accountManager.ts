import { accessTokenOwner, subscribeAccessTokenOwner } from '@/lib/http/accessTokens'
import { createSnapshotStore } from '@/lib/state/snapshotStore'

const store = createSnapshotStore({ manager: false })
let grantedTo: string | undefined

/**
 * Whether the signed-in learner may revise the playback windows of clips. False until the server
 * says.
 */
export const accountManager = (): boolean => store.getSnapshot().manager
export const subscribeAccountManager = store.subscribe

export function setAccountManager(manager: boolean): void {
  grantedTo = accessTokenOwner()
  store.update({ manager })
}

// The right doesn't pass to the next account. A microtask later, for a new binding of the same owner
// passes through an unbound moment.
subscribeAccessTokenOwner(() =>
  queueMicrotask(() => {
    if (grantedTo !== accessTokenOwner()) store.update({ manager: false })
  }),
)
