import { appApi } from '@/lib/app-api/appApi'
import { accountDeviceSetting } from '@/lib/device/deviceSettings'
import { accountEndpointContracts } from '@/lib/operationContracts'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { AccountStateUnavailableError } from '@/lib/query/accountState'
import { cachedReadQuery } from '@/lib/query/conditionalRead'

/** The account's settings as the server holds them. */
export type AccountSettingsSnapshot = Readonly<{
  accountId: string
  values: readonly unknown[]
  [field: string]: unknown
}>

type StoredSnapshot = { value: AccountSettingsSnapshot; etag?: string }

/** What the key of every snapshot query begins with, whoever it belongs to. */
export const accountSettingsKey = ['account-settings-snapshot'] as const

/** Shows the snapshot of the last run at once, and asks again after uploads that change it. */
export function accountSettingsSnapshotQuery() {
  const owner = queryOwner()
  const [accountId] = owner
  return {
    ...cachedReadQuery<StoredSnapshot, AccountSettingsSnapshot>({
      key: [...accountSettingsKey, ...owner],
      staleTime: accountEndpointContracts.getAccountSettings.resource.staleTime,
      cache: {
        get: async () => (accountId ? storedSnapshot(accountId).get() : null),
        set(entry) {
          if (!accountId) throw new AccountStateUnavailableError()
          return storedSnapshot(accountId).set(entry)
        },
      },
      select: ({ value }) => value,
      load,
    }),
    meta: {
      webAccountSnapshotTables: ['account_settings', 'learning_spaces', 'account_preferences'],
      webAccountSnapshotScope: null, // of whatever learning space
    },
  }
}

/** The snapshot that is known already, while a newer one is being asked for; else that one. */
export async function readAccountSettings(): Promise<AccountSettingsSnapshot> {
  const client = getSessionQueryClient()
  const query = accountSettingsSnapshotQuery()
  const [accountId] = queryOwner()
  if (!accountId) throw new AccountStateUnavailableError()
  const guard = queryGuard()
  const known =
    client.getQueryData<AccountSettingsSnapshot>(query.queryKey) ?? (await restore(accountId))
  guard()
  const latest = client.fetchQuery(query)
  if (!known) return latest.finally(guard) // after a sign-out it would only say that it was cancelled
  latest.catch(() => {})
  return known
}

const storedSnapshot = (accountId: string) =>
  accountDeviceSetting<StoredSnapshot | null>(accountId, {
    key: 'account-settings-snapshot',
    defaultValue: null,
    decode(stored) {
      if (stored === null) return null
      const { value } = stored as Partial<StoredSnapshot>
      if (!isSnapshot(value)) throw new Error('Invalid account settings snapshot.')
      return stored as StoredSnapshot
    },
  })

async function restore(accountId: string): Promise<AccountSettingsSnapshot | undefined> {
  try {
    return (await storedSnapshot(accountId).get())?.value
  } catch {
    return undefined // the server has it whole
  }
}

async function load(stored: StoredSnapshot | null, signal: AbortSignal): Promise<StoredSnapshot> {
  const guard = queryGuard(signal)
  const answer = await appApi.accountSettingsSnapshot(stored?.etag, signal)
  guard()
  if (answer) {
    if (!isSnapshot(answer.value)) throw new Error('Invalid account settings snapshot.')
    return { value: lasting(answer.value), etag: answer.etag }
  }
  if (!stored?.etag) throw new Error('Missing cached account settings.')
  return stored
}

/** How far uploads were confirmed is true only for the moment of the answer. */
function lasting({ confirmedThrough: _, ...snapshot }: AccountSettingsSnapshot) {
  return snapshot as AccountSettingsSnapshot
}

function isSnapshot(value: unknown): value is AccountSettingsSnapshot {
  const { accountId, values } = (value ?? {}) as Partial<AccountSettingsSnapshot>
  return typeof accountId === 'string' && Array.isArray(values)
}
