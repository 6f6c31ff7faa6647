import { currentAccountId } from '@/lib/http/accessTokens'
import { keyValue } from '@/platform/key-value'

/** Where an older version kept the value of an account, if it did. */
export type LegacyKey = (accountId: string) => string | null | undefined

export type LegacyCopy = { itemKey: string; item: string }

export async function findLegacyCopy(legacyKey: LegacyKey | undefined): Promise<LegacyCopy | null> {
  const accountId = currentAccountId()
  const itemKey = accountId && legacyKey?.(accountId)
  const item = itemKey ? await keyValue.getItem(itemKey) : null
  return itemKey && item !== null ? { itemKey, item } : null
}

/** Leaves a copy that was written again since it was read. */
export async function removeLegacyCopy(
  { itemKey, item }: LegacyCopy,
  assertCurrent: () => void,
): Promise<void> {
  assertCurrent()
  const held = await keyValue.getItem(itemKey)
  assertCurrent()
  if (held === item) await keyValue.removeItem(itemKey)
}
