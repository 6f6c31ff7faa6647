/*
 * Builds the setting that screens use: a cached read over the local replica, the operations `set`
 * and `reset`, and the edits still on their way. Reads go through `readAccountSetting`; writes
 * become `resourceWrites` commands, which cancel and refresh the cached read through the callbacks
 * given to them. All parts share the lease, the query client and the guard taken when the setting
 * is made, so a setting must be made anew after signing in again.
 */
import type { QueryClient } from '@tanstack/react-query'
import type { CommandOperation } from '@/lib/commands/commandOperation'
import type { PendingCommand } from '@/lib/commands/pendingCommands'
import type { SettingDefinition } from '@/lib/device/localSetting'
import { contractError, ContractError } from '@/lib/errors/contractFault'
import { errorText } from '@/lib/errors/errorText'
import { currentAccountId, currentSessionId } from '@/lib/http/accessTokens'
import { getSessionQueryClient, queryGuard, accountState } from '@/lib/query/accountSession'
import { AccountStateUnavailableError } from '@/lib/query/accountState'
import { createQueryRead, replicaQuery } from '@/lib/query/reads'
import {
  resourceView,
  StateResource,
  type ResourceContract,
  type ResourceValue,
} from '@/lib/state/stateResource'
import { commandIdOf, commandMutations } from '@/lib/sync/sessionCommands'
import { debugFail } from '@/lib/telemetry/debugLog'
import { readAccountSetting, type AccountSettingSource } from './accountSettingRead'
import type { LegacyKey } from './legacyCopy'
import { resourceWrites } from './resourceCommands'
import { bindResourceEdits } from './resourceEdits'
import type { ResourceWrite } from './settingRows'
import { settingWrite, type SettingWriteOperation } from './settingWrite'

export type AccountSetting<T> = ResourceContract<T, SettingWriteOperation>

/** An edit that a screen shows while its write is still on its way. */
export type SettingEdit<T> = Readonly<{ value: T; operation: CommandOperation<undefined> }>

/** A setting that follows the signed-in account to each of its devices. It ends with the session. */
export const accountSetting = <T>(
  definition: SettingDefinition<T>,
  legacyKey?: LegacyKey,
): AccountSetting<T> => createAccountSetting({ definition, legacyKey })

/**
 * Requires a signed-in account and throws otherwise. Everything that ties the setting to its
 * session is captured here, once, and checked again at each later use.
 */
export function createAccountSetting<T>(source: AccountSettingSource<T>): AccountSetting<T> {
  if (!currentAccountId() || !currentSessionId()) throw new AccountStateUnavailableError()
  const { definition } = source
  const { key } = definition
  const lease = accountState.capture()
  const client = getSessionQueryClient()
  const guard = queryGuard()

  const resource = new StateResource(definition, accountState, {
    read: (context) => readAccountSetting(source, context),
    prepare(context, _key, payload): SettingWriteOperation {
      context.assertCurrent()
      guard()
      const recordedAt = new Date().toISOString()
      // `onlyAbsent: false` makes this a real change that replaces an existing row, unlike the
      // seeds of an import.
      const write: ResourceWrite = { key, payload, onlyAbsent: false, recordedAt }
      return settingWrite(resourceWrites.prepare(write, client), {
        // Lets the write find out later, too, whether the session in which it was prepared still
        // lasts.
        check() {
          lease.assertCurrent()
          guard()
        },
        cancelReads,
        refresh,
      })
    },
  })

  const query = replicaQuery(['state-resource', key], ['account_settings'], async () => {
    try {
      const { data, origin } = await resource.read(lease)
      // No data means that the value isn't known yet. Throwing keeps this apart from a setting
      // that has its default.
      if (!data) throw awaitingLocalState()
      return { value: data.value, origin } satisfies ResourceValue<T>
    } catch (error) {
      throw contractError(error, READ_FAILED)
    }
  })
  // A failed read is reported at once and not repeated by the query client. The mark in `meta`
  // lets the value survive a change of the interface language.
  const read = createQueryRead<ResourceValue<T>>(
    { ...query, retry: false, meta: { ...query.meta, languageIndependent: true } },
    'local',
  )
  // `exact` keeps cancelling and invalidating to this one setting, whatever else begins with the
  // same key.
  const filters = { queryKey: query.queryKey, exact: true }

  // A read that began before a write would put the old value back.
  const cancelReads = async () => {
    // Failures are logged and not passed on: the value may be written already, and a cache problem
    // must not look like a failed write.
    try {
      await client.cancelQueries(filters)
    } catch (error) {
      logFailure('resource read cancellation failed', error)
    }
  }
  const refresh = async () => {
    try {
      await cancelReads()
      // 'none' only marks the value as stale. The read on the next line then fetches it, without a
      // second fetch beside it.
      await client.invalidateQueries({ ...filters, refetchType: 'none' })
      await read.refresh()
    } catch (error) {
      logFailure('resource projection refresh failed', error)
    }
  }
  const prepare = (write: () => SettingWriteOperation) => {
    // Stands outside the `try`, so that an ended session isn't reported as an invalid value.
    guard()
    try {
      return write()
    } catch (error) {
      throw contractError(error, INVALID_VALUE)
    }
  }

  const view = resourceView(read, {
    set: (value: T) => prepare(() => resource.set(value, lease)),
    reset: () => prepare(() => resource.reset(lease)),
  })
  return bindResourceEdits(view, {
    source: resourceWrites.pending({ subject: key }),
    select(pending: readonly PendingWrite[]): SettingEdit<T> | undefined {
      guard()
      // The given list may hold several writes of this key. After 2 and then 3, the edit shown is
      // 3.
      const chosen = newestEdit(client, key, pending)
      if (!chosen) return undefined
      const { payload } = chosen.input
      // A null payload is a reset, which the screen has to show as the default. Anything else is
      // decoded, so '3' becomes 3.
      const value =
        payload === null ? resource.defaultValue : definition.decode(JSON.parse(payload))
      return { value, operation: chosen.operation }
    },
  })
}

type PendingWrite = PendingCommand<ResourceWrite, undefined>

/** The session knows which write was made last; after a restart the order of the list does. */
function newestEdit(
  client: QueryClient,
  key: string,
  pending: readonly PendingWrite[],
): PendingWrite | undefined {
  // Searches from the end, as the session's mutations stand in the order in which they were made.
  const newest = commandMutations(client).findLast(({ meta }) => meta?.stateResourceKey === key)
  // Nothing was written in this session, so the list alone decides. Seeds are left out, since
  // nobody edited anything there.
  if (!newest) return pending.findLast(({ input }) => !input.onlyAbsent)
  // If the newest write is no longer pending the result is undefined, and no older one takes its
  // place: with 3 done and 2 still listed, 2 must not reappear.
  return pending.find(({ operation }) => operation.id === commandIdOf(newest))
}

const READ_FAILED = {
  code: 'account-resource-read-failed',
  category: 'storage',
  recovery: 'retry',
} as const
const INVALID_VALUE = {
  code: 'invalid-account-resource',
  category: 'validation',
  recovery: 'change-input',
} as const

const awaitingLocalState = () =>
  new ContractError({
    code: 'resource-awaiting-local-state',
    category: 'dependency',
    recovery: 'wait',
    message: 'The resource has no committed value while restoration is pending.',
  })

const logFailure = (event: string, error: unknown): void =>
  debugFail('state', event, { reason: errorText(error) })
