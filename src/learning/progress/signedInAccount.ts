import { currentAccountId } from '@/lib/http/accessTokens'
import { AccountStateUnavailableError } from '@/lib/state/accountState'

/** The id of who is signed in. Throws when nobody is. */
export function signedInAccount(): string {
  const accountId = currentAccountId()
  if (!accountId) throw new AccountStateUnavailableError()
  return accountId
}
