import { appEnvironment } from '@/config/appEnvironment'
import { clearUserData } from '@/lib/account-sync/accountSync'
import { keyValue } from '@/platform/key-value'

// The answer to a deletion may be lost. Nobody can sign in to such an account again to clear this
// device, so the request is noted first.
const KEY = `${appEnvironment.storageNamespace}:account-deletion`

let notes = 0

/** Tells whether an earlier request has left its note. */
export async function noteDeletion(accountId: string): Promise<boolean> {
  notes += 1
  const isNoted = (await keyValue.getItem(KEY)) === accountId
  if (!isNoted) await keyValue.setItem(KEY, accountId)
  return isNoted
}

/** The account is alive, or its data has been cleared. */
export const forgetDeletion = (): Promise<void> => keyValue.removeItem(KEY)

/**
 * Makes a request that only a living account is answered, and forgets an earlier deletion then. An
 * answer that was asked for before the deletion says nothing.
 */
export async function proveAlive<Answer>(request: () => Promise<Answer>): Promise<Answer> {
  const notesBefore = notes
  const answer = await request()
  if (notes === notesBefore) await forgetDeletion()
  return answer
}

/**
 * Removes an account's data here, once its deletion was accepted. Without an id, of the account that
 * was noted: its session has ended.
 */
export async function clearDeletedAccount(deletedId?: string): Promise<void> {
  const accountId = deletedId ?? (await keyValue.getItem(KEY))
  if (!accountId) return
  await clearUserData(accountId)
  await forgetDeletion()
}
