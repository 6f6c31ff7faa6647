import { appInfo } from '@/platform/app-info'
import type { AppInfo } from '@/platform/app-info/contract'
import { updates } from '@/platform/updates'
import type { Updates } from '@/platform/updates/contract'

/** How an installed application gets its next version. */
export type Distribution = 'play' | 'website'

type BuildConstants = {
  /** Names the script of a build that no update has replaced. */
  devRevision: string
  /** Fixed when a script is built for an over-the-air release. */
  otaReleaseNumber: number | undefined
}
type RunningScript = Pick<Updates, 'isEmbeddedLaunch' | 'updateId' | 'manifest' | 'runtimeVersion'>

export const DEV_REVISION = `DEV ${process.env.EXPO_PUBLIC_BUILD_STAMP || 'local'}`
export const OTA_RELEASE_NUMBER = wholeNumber(Number(process.env.EXPO_PUBLIC_OTA_RELEASE_NUMBER))

export const {
  applicationId,
  androidDistribution,
  iosDistribution,
  clientDistribution,
  displayVersion,
  nativeReleaseVersion,
  nativeBuildRaw,
  nativeBuild,
  nativeRuntimeVersion,
  otaReleaseNumber,
  appVersion,
  clientVersion,
} = readBuildIdentity(appInfo, updates, {
  devRevision: DEV_REVISION,
  otaReleaseNumber: OTA_RELEASE_NUMBER,
})

/** Which build runs, and which script in it. An over-the-air update changes only the script. */
export function readBuildIdentity(app: AppInfo, script: RunningScript, constants: BuildConstants) {
  const runningUpdateId = script.isEmbeddedLaunch ? undefined : (script.updateId ?? undefined)
  const displayVersion = app.nativeVersion || app.config.version || undefined
  const nativeBuildRaw = app.nativeBuild ?? undefined
  const nativeBuild = parseNativeBuildNumber(nativeBuildRaw)
  const androidRuntime = member(app.config.extra?.miveloNativeRuntime, 'android')
  const nativeRuntimeVersion = script.runtimeVersion || (androidRuntime as string) || undefined
  const otaReleaseNumber = runningUpdateId
    ? Math.max(
        manifestRelease(script.manifest, nativeRuntimeVersion),
        constants.otaReleaseNumber ?? 0,
      )
    : 0
  const androidDistribution = readDistribution(app.embeddedManifest)

  const build = nativeBuildRaw ? ` (${nativeBuildRaw})` : ''
  const release = otaReleaseNumber > 0 ? ` · #${otaReleaseNumber}` : ''
  const native = [app.nativeVersion, app.nativeVersion ? build.trim() : nativeBuildRaw]
    .filter(Boolean)
    .join(' ')
  return {
    applicationId: app.applicationId ?? undefined,
    androidDistribution,
    iosDistribution: null,
    clientDistribution: androidDistribution,
    displayVersion,
    nativeReleaseVersion: displayVersion,
    nativeBuildRaw,
    nativeBuild,
    nativeRuntimeVersion,
    otaReleaseNumber,
    /** The version line that the learner sees, such as "1.4.0 (57) · #3". */
    appVersion: displayVersion && displayVersion + build + release,
    clientVersion: Object.freeze({
      native: native || undefined,
      scriptRevision: runningUpdateId ? `OTA ${runningUpdateId}` : constants.devRevision,
      build: nativeBuild,
      runtime: nativeRuntimeVersion ?? null,
      ota: otaReleaseNumber,
    }),
  }
}

/** A positive whole number, also as text of up to 13 digits without a leading zero; else null. */
export function parseNativeBuildNumber(value: unknown): number | null {
  if (typeof value === 'number') return wholeNumber(value) ?? null
  if (typeof value !== 'string' || !/^[1-9]\d{0,12}$/.test(value.trim())) return null
  return Number(value)
}

function wholeNumber(value: unknown): number | undefined {
  return Number.isSafeInteger(value) && (value as number) > 0 ? (value as number) : undefined
}

/** The release that a manifest claims. One built for another native runtime claims nothing here. */
function manifestRelease(manifest: unknown, runtime: string | undefined): number {
  if (!runtime || member(manifest, 'runtimeVersion') !== runtime) return 0
  const config = member(member(manifest, 'extra'), 'expoClient')
  return wholeNumber(member(member(member(config, 'extra'), 'miveloOta'), 'release')) ?? 0
}

function readDistribution(manifest: unknown): Distribution {
  const extra = member(typeof manifest === 'string' ? parsed(manifest) : manifest, 'extra')
  return member(extra, 'miveloAndroidDistribution') === 'play' ? 'play' : 'website'
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json)
  } catch {
    return undefined
  }
}

function member(value: unknown, key: string): unknown {
  const isRecord = typeof value === 'object' && value !== null && !Array.isArray(value)
  return isRecord ? (value as Record<string, unknown>)[key] : undefined
}
