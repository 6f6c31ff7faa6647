import { onlineManager } from '@tanstack/react-query'
import { appEnvironment, browserApp } from '@/config/appEnvironment'
import {
  deviceEnvironment,
  setDeviceNetwork,
  setDeviceServicesAvailable,
} from '@/lib/device/deviceEnvironment'
import { registerTransportFailureObserver } from '@/lib/http/httpFetch'
import { createListeners } from '@/lib/state/listeners'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { debugLog } from '@/lib/telemetry/debugLog'
import { appState } from '@/platform/app-state'
import { fetch } from '@/platform/fetch'
import { network } from '@/platform/network'
import type { NetworkReport } from '@/platform/network/contract'
import {
  buildServiceProbeTargets,
  evaluateServiceConnectivity,
  runSingleProbe,
  type ServiceProbeResult,
  type ServiceProbeTarget,
} from './serviceProbes'

export const SERVICE_PROBE_TIMEOUT_MS = 5000
export const SERVICE_PROBE_MANUAL_TIMEOUT_MS = 6000
export const SERVICE_PROBE_RETRY_DELAY_MS = 350
/** An answer that is only late must not bring up the blocking screen. */
const SERVICE_PROBE_RETRY_TIMEOUT_MS = 15_000
/** Returning to the application within this time of the last check starts no other. */
export const SERVICE_CONNECTIVITY_FOREGROUND_MIN_GAP_MS = 15_000
/** Failing requests start a check at most this often. */
export const SERVICE_CONNECTIVITY_FAILURE_RECHECK_MIN_GAP_MS = 10_000
/** On a slow line an answer comes late, behind all that is being downloaded. It still tells the truth. */
const LONGEST_ANSWER_MS = 30_000
const FIRST_RECOVERY_WAIT_MS = 1000
/** The longest that a learner looks at the blocking screen after the services are back. */
const LONGEST_RECOVERY_WAIT_MS = 8000

export type ServiceConnectivitySnapshot = Readonly<{
  status: 'available' | 'unavailable'
  checking: boolean
  checkedOnce: boolean
  lastCheckedAtMs: number
  probes: readonly ServiceProbeResult[]
}>

const store = createSnapshotStore<ServiceConnectivitySnapshot>({
  status: 'available',
  checking: false,
  checkedOnce: false,
  lastCheckedAtMs: 0,
  probes: [],
})
export const getServiceConnectivitySnapshot = store.getSnapshot
export const subscribeServiceConnectivity = store.subscribe

/** Whether the device has a connection at all, as far as it has said. */
let deviceConnected: boolean | undefined
/** Raised whenever something makes the results of a running check outdated. */
let generation = 0
let running: Promise<ServiceConnectivitySnapshot> | undefined
let failureCheckAt = 0

const probeTargets = () =>
  buildServiceProbeTargets(
    appEnvironment.apiBaseUrl,
    appEnvironment.mediaWorkerBaseUrl,
    appEnvironment.clerkPublishableKey,
    browserApp,
  )

/** Asks all services. Joins a check that is running, unless it is forced to begin anew. */
export function checkServiceConnectivity({
  manual = false,
  force = false,
} = {}): Promise<ServiceConnectivitySnapshot> {
  const targets = probeTargets()
  if (targets.length === 0) {
    if (!store.getSnapshot().checkedOnce) store.update({ checkedOnce: true, checking: false })
    return Promise.resolve(store.getSnapshot())
  }
  if (running && !force) return running
  generation += 1
  const check = runCheck(targets, { manual, own: generation }).finally(() => {
    if (running === check) running = undefined
  })
  running = check
  store.update({ checking: true })
  return check
}

/** What the learner asks for, and what is done for them while they are blocked. */
export function recheckServiceConnectivity(): Promise<ServiceConnectivitySnapshot> {
  return checkServiceConnectivity({ manual: true, force: true })
}

/** Keeps the snapshot true while the application is shown. Gives the function that ends it. */
export function startServiceConnectivityObserver(): () => void {
  if (probeTargets().length === 0) return () => {}
  let previous: NetworkReport | undefined

  registerTransportFailureObserver(() => {
    // A phone may cut off an application that was left. That says nothing about the services.
    if (appState.current() === 'background') return
    if (Date.now() - failureCheckAt < SERVICE_CONNECTIVITY_FAILURE_RECHECK_MIN_GAP_MS) return
    failureCheckAt = Date.now()
    void checkServiceConnectivity()
  })
  const stopNetwork = network.subscribe((report) => {
    adoptNetworkReport(report)
    const reconnected = previous?.isConnected === false
    const moved = previous !== undefined && previous.type !== report.type
    previous = report
    if (report.isConnected === false) {
      generation += 1
      running = undefined
      publishDisconnected()
    } else if (reconnected || moved || store.getSnapshot().status === 'unavailable') {
      void checkServiceConnectivity({ force: true })
    }
  })
  const stopAppState = appState.subscribe((state) => {
    if (state !== 'active') return
    const { status, lastCheckedAtMs } = store.getSnapshot()
    // What was being asked when the learner left has been cut off since.
    if (status === 'unavailable' || running) void checkServiceConnectivity({ force: true })
    else if (Date.now() - lastCheckedAtMs >= SERVICE_CONNECTIVITY_FOREGROUND_MIN_GAP_MS) {
      void checkServiceConnectivity()
    }
  })
  const stopRecovery = startRecovery()
  void checkServiceConnectivity()

  return () => {
    stopNetwork()
    stopAppState()
    stopRecovery()
    registerTransportFailureObserver(undefined)
  }
}

/**
 * An outage ends without an event, and a device can report a connection before it works. So while the
 * learner is blocked, this looks again after growing waits.
 */
function startRecovery(): () => void {
  let waitMs = FIRST_RECOVERY_WAIT_MS
  let timer: ReturnType<typeof setTimeout> | undefined
  const lookAgain = () => {
    // Coming back to the application starts a check of its own.
    if (appState.current() === 'active') void recheckServiceConnectivity()
  }
  const unsubscribe = store.subscribe(() => {
    clearTimeout(timer)
    const { status, checking } = store.getSnapshot()
    if (status === 'available') {
      waitMs = FIRST_RECOVERY_WAIT_MS
    } else if (!checking) {
      timer = setTimeout(lookAgain, waitMs)
      waitMs = Math.min(waitMs * 2, LONGEST_RECOVERY_WAIT_MS)
    }
  })
  return () => {
    clearTimeout(timer)
    unsubscribe()
  }
}

async function runCheck(
  targets: ServiceProbeTarget[],
  { manual, own }: { manual: boolean; own: number },
): Promise<ServiceConnectivitySnapshot> {
  const isOvertaken = () => own !== generation
  // The caller still has to note that this check runs.
  await Promise.resolve()
  if (manual && deviceConnected === false) {
    const report = await network.current().catch(() => undefined)
    if (report && !isOvertaken()) adoptNetworkReport(report)
  }
  if (isOvertaken()) return store.getSnapshot()
  if (deviceConnected === false) return publishDisconnected()

  const budgetMs = manual ? SERVICE_PROBE_MANUAL_TIMEOUT_MS : SERVICE_PROBE_TIMEOUT_MS
  let probes = await Promise.all(targets.map((target) => ask(target, budgetMs)))
  if (isOvertaken()) return store.getSnapshot()
  if (!manual && evaluateServiceConnectivity(probes) === 'unavailable') {
    // One lost packet must not bring up the blocking screen.
    await new Promise((resolve) => setTimeout(resolve, SERVICE_PROBE_RETRY_DELAY_MS))
    if (isOvertaken()) return store.getSnapshot()
    // While the screen is up, the next check finds out sooner.
    const isBlocked = store.getSnapshot().status === 'unavailable'
    const retryMs = isBlocked ? budgetMs : SERVICE_PROBE_RETRY_TIMEOUT_MS
    probes = await Promise.all(
      probes.map((result, index) => (result.ok ? result : ask(targets[index]!, retryMs))),
    )
    if (isOvertaken()) return store.getSnapshot()
  }
  const status = evaluateServiceConnectivity(probes)
  debugLog('connectivity', 'checked', { status, manual, probes })
  return publish(status, probes)
}

const goodAnswers = createListeners<[ServiceProbeResult]>()

/** Waits so long for a service. A late answer to an earlier probe will do, too. */
function ask(target: ServiceProbeTarget, budgetMs: number): Promise<ServiceProbeResult> {
  const { id, expectedHost: host } = target
  return new Promise((resolve) => {
    const end = (result: ServiceProbeResult) => {
      clearTimeout(timer)
      unsubscribe()
      resolve(result)
    }
    const timer = setTimeout(end, budgetMs, { id, host, ok: false, latencyMs: budgetMs })
    const unsubscribe = goodAnswers.subscribe((good) => {
      if (good.id === id) end(good)
    })
    void runSingleProbe(target, LONGEST_ANSWER_MS, fetch).then((own) =>
      own.ok ? goodAnswers.notify(own) : end(own),
    )
  })
}

function adoptNetworkReport({ type, isConnected }: NetworkReport): void {
  deviceConnected = isConnected
  // The blocking screen takes away the screens that would report this. Without it, requests would
  // still be refused after the network is back.
  setDeviceNetwork(type, isConnected ?? null)
}

function publishDisconnected(): ServiceConnectivitySnapshot {
  return publish(
    'unavailable',
    probeTargets().map(({ id, expectedHost }) => ({ id, host: expectedHost, ok: false })),
  )
}

function publish(
  status: ServiceConnectivitySnapshot['status'],
  probes: readonly ServiceProbeResult[],
): ServiceConnectivitySnapshot {
  const available = status === 'available'
  setDeviceServicesAvailable(available)
  const connected = deviceConnected !== false && deviceEnvironment().connected !== false
  onlineManager.setOnline(available && connected)
  store.update({ status, checking: false, checkedOnce: true, lastCheckedAtMs: Date.now(), probes })
  return store.getSnapshot()
}
