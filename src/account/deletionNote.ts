import { appEnvironment } from '@/config/appEnvironment'
import { clearUserData } from '@/lib/account-sync/accountSync'
import { keyValue } from '@/platform/key-value'

// The answer to a deletion may be lost. Nobody can sign in to such an account again to clear this
// device, so the request is noted first.
const KEY = `${appEnvironment.storageNamespace}:account-deletion`

/** Tells whether an earlier request has left its note. */
export async function noteDeletion(accountId: string): Promise<boolean> {
  const isNoted = (await keyValue.getItem(KEY)) === accountId
  if (!isNoted) await keyValue.setItem(KEY, accountId)
  return isNoted
}

/** The account is alive, or its data has been cleared. */
export const forgetDeletion = (): Promise<void> => keyValue.removeItem(KEY)

/** For when its session has ended, or its deletion was accepted: removes the account's data here. */
export async function clearDeletedAccount(): Promise<void> {
  const accountId = await keyValue.getItem(KEY)
  if (!accountId) return
  await clearUserData(accountId)
  await forgetDeletion()
}
