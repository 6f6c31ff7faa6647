import { appEnvironment } from '@/config/appEnvironment'
import { currentAccountId } from '@/lib/http/accessTokens'
import { parseJson } from '@/lib/ids/publicIds'
import { isRecord } from '@/lib/valueChecks'
import { earlyStorage } from '@/platform/early-storage'

// What the first screens of the signed-in account show, for the next start to draw while the databases
// are being opened. A copy may be out of date: nothing is saved or sent because of one, and whoever
// shows it reads the database as well.

/** The account's learning set-up, and the first page of its feed. */
type StartCopyName = 'learning' | 'feed'

const NAMES: readonly StartCopyName[] = ['learning', 'feed']
const keyOf = (name: StartCopyName) => `${appEnvironment.storageNamespace}:start-copy:${name}`

/** Nothing, when it is another account's or `isValid` doesn't know its form. */
export function readStartCopy<T>(
  name: StartCopyName,
  isValid: (value: unknown) => value is T,
): T | undefined {
  const copy = parseJson(earlyStorage.getItem(keyOf(name)))
  const isOurs = isRecord(copy) && copy.accountId === currentAccountId()
  return isOurs && isValid(copy.value) ? copy.value : undefined
}

/** Call it in the moment in which the value is known, so that the last of several tabs is right. */
export function writeStartCopy(name: StartCopyName, value: unknown): void {
  const accountId = currentAccountId()
  if (value === null) earlyStorage.removeItem(keyOf(name))
  else if (accountId) earlyStorage.setItem(keyOf(name), JSON.stringify({ accountId, value }))
}

export function removeStartCopies(): void {
  for (const name of NAMES) earlyStorage.removeItem(keyOf(name))
}
