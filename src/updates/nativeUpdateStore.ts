import {
  androidDistribution,
  applicationId,
  clientDistribution,
  displayVersion,
  nativeBuild,
  nativeRuntimeVersion,
  otaReleaseNumber,
} from '@/config/buildIdentity'
import { isAppApiUrl } from '@/lib/http/appApiUrl'
import { registerClientUpdateTransportHooks } from '@/lib/http/httpFetch'
import { createListeners } from '@/lib/state/listeners'
import { debugFail } from '@/lib/telemetry/debugLog'
import { appState } from '@/platform/app-state'
import { fetchNativeUpdatePolicy } from './fetchUpdatePolicy'
import {
  evaluateNativeUpdate,
  evaluateOtaUpdate,
  hasNewerNativeVersion,
  type NativeUpdateDecision,
  type NativeUpdateDismissal,
  type OtaUpdateDecision,
} from './nativeUpdatePolicy'
import {
  parseUpgradeRequiredPayload,
  type ForcedNativeUpdate,
  type NativeUpdatePolicy,
} from './parseUpdatePolicy'
import { formatBuildLabel } from './updateVersions'
import { nativeUpdateStorage } from './nativeUpdateStorage'

/** How old the last confirmed check may get while the application is shown. */
export const FOREGROUND_UPDATE_HEARTBEAT_MS = 30_000
const ACTIVATION_REFRESH_AGE_MS = 10_000
const BOOTSTRAP_BUDGET_MS = 2000
const REFRESH_BUDGET_MS = 5000

export type NativeUpdateSnapshot = Readonly<{
  /** Null in a development build, which nobody updates: then the whole store is off. */
  platform: 'android' | null
  distribution: string | null
  androidDistribution: string
  currentVersion: string | undefined
  currentNativeBuild: number | null
  currentRuntime: string | undefined
  currentOtaRelease: number
  policy: NativeUpdatePolicy | undefined
  /** Set when the server refused to work with this build; ends with the next policy. */
  serverEnforcedForce: ForcedNativeUpdate | null
  lastKnownPolicyRevision: string | null
  dismissal: NativeUpdateDismissal | null
  checkedOnce: boolean
  checking: boolean
  lastError: boolean
  /** The dialog has been shown since the start; it doesn't come again by itself. */
  sessionPrompted: boolean
  /**
   * The dialog opened by itself and waits for an answer. Kept here, because screens may be
   * remounted.
   */
  promptOpen: boolean
  /** The learner opened the dialog in the settings. */
  manualDialogOpen: boolean
}>
type RefreshResult = { ok: boolean; policy: NativeUpdatePolicy | undefined }

const isDevelopmentBuild = applicationId?.endsWith('.dev') ?? false

let snapshot: NativeUpdateSnapshot = Object.freeze({
  platform: isDevelopmentBuild ? null : 'android',
  distribution: clientDistribution,
  androidDistribution,
  currentVersion: displayVersion,
  currentNativeBuild: nativeBuild,
  currentRuntime: nativeRuntimeVersion,
  currentOtaRelease: otaReleaseNumber,
  policy: undefined,
  serverEnforcedForce: null,
  lastKnownPolicyRevision: null,
  dismissal: null,
  checkedOnce: isDevelopmentBuild,
  checking: false,
  lastError: false,
  sessionPrompted: false,
  promptOpen: false,
  manualDialogOpen: false,
})
const listeners = createListeners()
let pendingRefresh: Promise<RefreshResult> | undefined
let bootstrap: Promise<NativeUpdateSnapshot> | undefined
/** When the server last said, in a policy or by its revision, that this policy holds. */
let confirmedAt = 0

export const getNativeUpdateSnapshot = (): NativeUpdateSnapshot => snapshot

export const subscribeNativeUpdate = listeners.subscribe

function emit(patch: Partial<NativeUpdateSnapshot>): void {
  snapshot = Object.freeze({ ...snapshot, ...patch })
  listeners.notify()
}

export function currentNativeUpdateDecision(
  from: NativeUpdateSnapshot = snapshot,
  { nowMs = Date.now(), ignoreCooldown = false } = {},
): NativeUpdateDecision {
  const force = from.serverEnforcedForce
  if (force) return { ...force, currentVersion: force.currentVersion || runningBuild(from) }
  return evaluateNativeUpdate({ ...from, nowMs, ignoreCooldown })
}

export function currentOtaUpdateDecision(from: NativeUpdateSnapshot = snapshot): OtaUpdateDecision {
  // A new script would only be replaced together with the build.
  if (currentNativeUpdateDecision(from).kind === 'force') return { kind: 'none' }
  return evaluateOtaUpdate(from)
}

export function isNativeUpdateAvailable(from: NativeUpdateSnapshot = snapshot): boolean {
  return (
    from.serverEnforcedForce !== null ||
    hasNewerNativeVersion(from.currentVersion, from.policy, from.currentNativeBuild)
  )
}

/** Keeps the policy fresh while the application is shown. Gives the function that ends it. */
export function startNativeUpdateHeartbeat(): () => void {
  if (!snapshot.platform) return () => {}
  registerClientUpdateTransportHooks({
    getRequestHeaders: buildClientIdentityHeaders,
    onPolicyRevision: handlePolicyRevisionHeader,
    onUpgradeRequired: handleHttp426UpgradeRequired,
  })
  void bootstrapNativeUpdate()
  const refreshWhenOlderThan = (ageMs: number) => {
    if (Date.now() - confirmedAt >= ageMs) void refreshNativeUpdate()
  }
  const stopAppState = appState.subscribe((state) => {
    if (state === 'active') refreshWhenOlderThan(ACTIVATION_REFRESH_AGE_MS)
  })
  const timer = setInterval(() => {
    const isShown = ['active', 'unknown'].includes(appState.current())
    if (isShown) refreshWhenOlderThan(FOREGROUND_UPDATE_HEARTBEAT_MS)
  }, FOREGROUND_UPDATE_HEARTBEAT_MS)
  return () => {
    clearInterval(timer)
    stopAppState()
    registerClientUpdateTransportHooks(undefined)
  }
}

/** The first look at the policy, once for each start of the application. */
export function bootstrapNativeUpdate(): Promise<NativeUpdateSnapshot> {
  const { platform } = snapshot
  if (!platform) return Promise.resolve(snapshot)
  return (bootstrap ??= runBootstrap(platform))
}

async function runBootstrap(platform: string): Promise<NativeUpdateSnapshot> {
  emit({ checking: true, lastError: false })
  const storage = nativeUpdateStorage(platform)
  const dismissal = await storage.readDismissal().catch(() => null)
  storage.clearCachedForcePolicy().catch(() => {})
  emit({ dismissal })
  try {
    const policy = await fetchNativeUpdatePolicy(platform, BOOTSTRAP_BUDGET_MS)
    if (policy) adoptPolicy(policy)
    else emit({ checkedOnce: true, checking: false })
  } catch (error) {
    debugFail('startup', 'native_update_bootstrap_failed', { error })
    emit({ checkedOnce: true, checking: false, lastError: true })
  }
  return snapshot
}

/** Never fails. Everyone who asks while a refresh runs gets its result. */
export function refreshNativeUpdate(): Promise<RefreshResult> {
  const { platform } = snapshot
  if (!platform) return Promise.resolve({ ok: true, policy: undefined })
  if (pendingRefresh) return pendingRefresh
  pendingRefresh = runRefresh(platform).finally(() => {
    pendingRefresh = undefined
  })
  return pendingRefresh
}

async function runRefresh(platform: string): Promise<RefreshResult> {
  emit({ checking: true, lastError: false })
  const policy = await fetchNativeUpdatePolicy(platform, REFRESH_BUDGET_MS).catch(
    (error: unknown) => {
      debugFail('startup', 'native_update_refresh_failed', { error })
      return undefined
    },
  )
  if (policy) adoptPolicy(policy)
  else emit({ checkedOnce: true, checking: false, lastError: true })
  return { ok: policy !== undefined, policy: snapshot.policy }
}

function adoptPolicy(policy: NativeUpdatePolicy): void {
  confirmedAt = Date.now()
  emit({
    policy,
    lastKnownPolicyRevision: policy.policyRevision ?? snapshot.lastKnownPolicyRevision,
    serverEnforcedForce: null,
    checkedOnce: true,
    checking: false,
    lastError: false,
  })
}

/** Any answer of the app API may say that there is a new policy. */
export function handlePolicyRevisionHeader(value: string): void {
  const revision = value.trim()
  if (!revision || !snapshot.platform) return
  if (revision !== snapshot.lastKnownPolicyRevision) {
    emit({ lastKnownPolicyRevision: revision })
    void refreshNativeUpdate()
  } else if (!snapshot.lastError) {
    // After a failed refresh the revision is known and its policy isn't: that must not wait.
    confirmedAt = Date.now()
  }
}

/** The server no longer works with this build. */
export function handleHttp426UpgradeRequired(body: unknown): void {
  if (!snapshot.platform) return
  const demand = parseUpgradeRequiredPayload(body)
  if (!demand) {
    void refreshNativeUpdate()
    return
  }
  emit({
    serverEnforcedForce: { ...demand.decision, currentVersion: runningBuild(snapshot) },
    lastKnownPolicyRevision: demand.policyRevision ?? snapshot.lastKnownPolicyRevision,
    checkedOnce: true,
    checking: false,
    lastError: false,
  })
}

/** Tells the app API, and nobody else, which build is asking. */
export function buildClientIdentityHeaders(url: string): Record<string, string> | undefined {
  const { platform, currentVersion, currentNativeBuild, currentRuntime, distribution } = snapshot
  if (!platform || !isAppApiUrl(url)) return undefined
  return {
    'x-client-platform': platform,
    'x-client-ota': String(snapshot.currentOtaRelease),
    ...(currentVersion && { 'x-client-version': currentVersion }),
    ...(currentNativeBuild && { 'x-client-build': String(currentNativeBuild) }),
    ...(currentRuntime && { 'x-client-runtime': currentRuntime }),
    ...(distribution && { 'x-client-distribution': distribution }),
  }
}

/** Opens the dialog by itself, which happens once in a run of the application. */
export function markSoftUpdateSessionPrompted(): void {
  if (!snapshot.sessionPrompted) emit({ sessionPrompted: true, promptOpen: true })
}

/** `version` is the `dismissKey` of the decision that was shown. */
export async function dismissSoftUpdate(version: string): Promise<void> {
  const dismissal = { version, dismissedAtMs: Date.now() }
  emit({ dismissal, sessionPrompted: true, promptOpen: false, manualDialogOpen: false })
  if (!snapshot.platform) return
  try {
    await nativeUpdateStorage(snapshot.platform).rememberDismissal(dismissal)
  } catch (error) {
    debugFail('startup', 'native_update_dismissal_write_failed', { error })
  }
}

export function openSoftUpdateDialogFromSettings(): void {
  if (isNativeUpdateAvailable()) emit({ manualDialogOpen: true })
}

export function closeManualSoftUpdateDialog(): void {
  if (snapshot.manualDialogOpen) emit({ promptOpen: false, manualDialogOpen: false })
}

function runningBuild(from: NativeUpdateSnapshot): string {
  return formatBuildLabel(from.currentVersion, from.currentNativeBuild)
}
