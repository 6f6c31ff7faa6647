import { currentAccountId } from '@/lib/http/accessTokens'
import { AccountStateUnavailableError } from '@/lib/query/accountState'

/** The id of the signed-in account. Throws when nobody is signed in. */
export function signedInAccount(): string {
  const accountId = currentAccountId()
  if (!accountId) throw new AccountStateUnavailableError()
  return accountId
}
