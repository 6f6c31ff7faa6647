import { appEnvironment } from '@/config/appEnvironment'
import { clearUserData } from '@/lib/account-sync/accountSync'
import { keyValue } from '@/platform/key-value'

// The answer to a deletion may be lost. Nobody can sign in to such an account again to clear this
// device, so the request is noted first.
const KEY = `${appEnvironment.storageNamespace}:account-deletion`

export const noteDeletion = (accountId: string): Promise<void> => keyValue.setItem(KEY, accountId)

/** The account is alive, or its data has been cleared. */
export const forgetDeletion = (): Promise<void> => keyValue.removeItem(KEY)

/** For when a session has ended by itself: removes the data of an account that was to be deleted. */
export async function clearDeletedAccount(): Promise<void> {
  const accountId = await keyValue.getItem(KEY)
  if (!accountId) return
  await clearUserData(accountId)
  await forgetDeletion()
}
