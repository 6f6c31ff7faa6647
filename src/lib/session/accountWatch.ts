import { focusManager, onlineManager, type QueryClient } from '@tanstack/react-query'
import { setAccountSyncActive } from '@/lib/account-sync/accountSync'
import { observeAccountCommands } from '@/lib/commands/commandRecovery'
import {
  deviceEnvironment,
  setDeviceForeground,
  setDeviceNetwork,
  subscribeDeviceEnvironment,
} from '@/lib/device/deviceEnvironment'
import { errorText } from '@/lib/errors/errorText'
import { currentAccountId } from '@/lib/http/accessTokens'
import { queryGuard } from '@/lib/query/accountSession'
import { observeQueryClock } from '@/lib/query/queryClock'
import { observeReplicaQueries } from '@/lib/replica/replicaQueryObservation'
import { initializeUserData } from '@/lib/replica/userData'
import type { Stop } from '@/lib/state/stateScope'
import { debugFail, debugLog } from '@/lib/telemetry/debugLog'
import { appState } from '@/platform/app-state'
import { network } from '@/platform/network'

/**
 * Keeps one owner's queries in step with their replica, and the replica with the server for as long
 * as the application is in the foreground and can reach it.
 */
export function watchAccount(client: QueryClient): Stop {
  const accountId = currentAccountId()
  const stopClock = observeQueryClock(client)
  const stopReplica = accountId ? watchReplica(client) : () => {}
  const stopSync = watchSync(Boolean(accountId))
  return () => {
    stopReplica()
    stopClock()
    stopSync()
  }
}

function watchReplica(client: QueryClient): Stop {
  const assertCurrent = queryGuard()
  const stops: Stop[] = []
  let stopped = false
  const start = async (): Promise<void> => {
    await initializeUserData()
    if (stopped) return
    assertCurrent()
    stops.push(observeReplicaQueries(client))
    stops.push(observeAccountCommands(client))
    // What was read before the replica was open can't have been right.
    await client.invalidateQueries({ predicate: ({ meta }) => Array.isArray(meta?.tables) })
  }
  start().catch((error: unknown) => {
    debugFail('state', 'replica observation failed', { reason: errorText(error) })
  })
  return () => {
    stopped = true
    stops.forEach((stop) => stop())
  }
}

/** Asks for the sync connection, and keeps the flags that the whole process reads. */
function watchSync(hasAccount: boolean): Stop {
  let foreground = appState.current() === 'active'
  let networkUsable = deviceEnvironment().connected !== false && onlineManager.isOnline()
  let { servicesAvailable } = deviceEnvironment()
  let requestsAllowed = networkUsable && servicesAvailable
  let requested: boolean | undefined

  const requestSync = (): void => {
    const wanted = hasAccount && foreground && requestsAllowed
    if (wanted === requested) return
    requested = wanted
    setAccountSyncActive(wanted).catch((error: unknown) => {
      debugLog('sync', 'account_sync_deferred', { reason: errorText(error) })
    })
  }
  const publishForeground = (): void => {
    setDeviceForeground(foreground)
    focusManager.setFocused(foreground)
  }
  const allowRequests = (): void => {
    requestsAllowed = networkUsable && servicesAvailable
    requestSync()
    onlineManager.setOnline(requestsAllowed)
  }

  requestSync()
  publishForeground()
  const stops = [
    appState.subscribe((state) => {
      foreground = state === 'active'
      requestSync()
      publishForeground()
    }),
    subscribeDeviceEnvironment(() => {
      if (deviceEnvironment().servicesAvailable === servicesAvailable) return
      servicesAvailable = !servicesAvailable
      if (requestsAllowed !== (networkUsable && servicesAvailable)) allowRequests()
    }),
    network.subscribe(({ type, isConnected, isInternetReachable }) => {
      networkUsable = isConnected !== false
      setDeviceNetwork(type, isConnected ?? null)
      allowRequests()
      debugLog('network', 'path_changed', {
        type,
        connected: isConnected,
        internetReachable: isInternetReachable,
        servicesAvailable,
        requestsAllowed,
      })
    }),
  ]
  return () => {
    setAccountSyncActive(false).catch((error: unknown) => {
      debugFail('sync', 'account_sync_release_failed', { reason: errorText(error) })
    })
    stops.forEach((stop) => stop())
  }
}
