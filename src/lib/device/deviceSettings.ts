import { currentAccountId, currentSessionId } from '@/lib/http/accessTokens'
import {
  getSessionQueryClient,
  queryGuard,
  queryOwner,
  subscribeSessionQueryClient,
  accountState,
} from '@/lib/query/accountSession'
import { AccountStateUnavailableError } from '@/lib/query/accountState'
import { getDeviceQueryClient } from '@/lib/query/client'
import { deleteDamagedFiles } from '@/lib/replica/damagedFile'
import { StateOperationEndedError, StateRuntime, type StateLease } from '@/lib/state/stateRuntime'
import { readUnderLease, writeUnderLease } from '@/lib/sync/leasedTransactions'
import { installationStorage, type DeviceStorage } from './deviceStorage'
import {
  createLocalSetting,
  decodeStored,
  type LocalSetting,
  type SettingDefinition,
} from './localSetting'
import { DEVICE_FILE_OWNER, getDeviceDatabase } from './openDeviceDatabase'
import { readStoredValue } from './readStoredValue'

const deviceRuntime = new StateRuntime(() => 'device')
const deviceOwner = Object.freeze({ kind: 'device', identity: 'device' } as const)

/**
 * A setting of this device, whoever is signed in. With a legacy key, the value that an older
 * version kept there is taken over; `decodeLegacy` reads its text when that wasn't JSON.
 */
export function deviceSetting<T>(
  definition: SettingDefinition<T>,
  legacyKey: string | null = null,
  decodeLegacy?: (item: string) => unknown,
): LocalSetting<T> {
  return createLocalSetting(definition, {
    runtime: deviceRuntime,
    context: deviceRuntime.capture(),
    client: getDeviceQueryClient(),
    queryKey: ['device-resource', definition.key],
    resource: definition.key,
    legacyKey,
    owner: deviceOwner,
    storage: { ...installationStorage, legacy: legacyConversion(definition, decodeLegacy) },
  })
}

/**
 * A setting of the account that is signed in, on this device only. It ends with the session; make a
 * new one for the next. Its value stays until the account's data is cleared.
 */
export function accountDeviceSetting<T>(
  accountId: string,
  definition: SettingDefinition<T>,
  legacy?: { key: string; decode: (item: string) => unknown },
): LocalSetting<T> {
  if (!accountId || accountId !== currentAccountId() || !currentSessionId()) {
    throw new AccountStateUnavailableError()
  }
  const context = accountContext()
  return createLocalSetting(definition, {
    runtime: accountState,
    context,
    client: getSessionQueryClient(),
    queryKey: ['account-device-resource', ...queryOwner(), definition.key],
    resource: JSON.stringify(['account-device', accountId, definition.key]),
    legacyKey: legacy?.key ?? null,
    owner: { kind: 'account-device', identity: accountId, device: 'installation' },
    subscribeOwner: subscribeSessionQueryClient,
    storage: accountStorage(context, legacyConversion(definition, legacy?.decode)),
  })
}

/** Deletes everything that an account's settings have stored on this device. */
export async function clearAccountDeviceData(accountId: string): Promise<void> {
  const database = await getDeviceDatabase()
  // Compared character by character: to LIKE, the "_" of an account id matches anything.
  const prefix = `${JSON.stringify(['account-device', accountId]).slice(0, -1)},`
  const startsWith = (column: string) => `substr(${column}, 1, length(?)) = ?`
  await database.writeTransaction(async (transaction) => {
    await transaction.execute(
      `DELETE FROM local_device_receipts WHERE ${startsWith('resource_id')}`,
      [prefix, prefix],
    )
    await transaction.execute(`DELETE FROM local_device_values WHERE ${startsWith('id')}`, [
      prefix,
      prefix,
    ])
  })
  await deleteDamagedFiles(DEVICE_FILE_OWNER)
}

function legacyConversion<T>(
  definition: SettingDefinition<T>,
  decode: ((item: string) => unknown) | undefined,
): DeviceStorage['legacy'] {
  if (!decode) return undefined
  return (item) => decodeStored(() => JSON.stringify(definition.decode(decode(item))))
}

/** A lease that also ends with the session's query client. */
function accountContext(): StateLease {
  const lease = accountState.capture()
  const guard = queryGuard()
  return {
    ...lease,
    assertCurrent() {
      lease.assertCurrent()
      try {
        guard()
      } catch {
        throw new StateOperationEndedError()
      }
    },
  }
}

/** The device database with every statement under the account's lease. */
function accountStorage(context: StateLease, legacy: DeviceStorage['legacy']): DeviceStorage {
  return {
    assertCurrent: context.assertCurrent,
    legacy,
    async database() {
      context.assertCurrent()
      const database = await getDeviceDatabase()
      context.assertCurrent()
      return {
        readValue: (resource) =>
          accountState.run(context, () => readStoredValue(database, resource)),
        readTransaction: (body) => readUnderLease(context, database, body),
        writeTransaction: (body) => writeUnderLease(context, database, body),
      }
    },
  }
}
