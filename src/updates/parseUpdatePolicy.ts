/*
 * Turns untrusted JSON from the update server into typed values, either a whole policy or the
 * forced update that comes with a refusal. Each parser first checks the parts it can't do without
 * and gives undefined or null if one fails; what remains is read through small helpers that put a
 * neutral value in place of a bad one. Callers therefore never have to look at the raw fields.
 * Nothing is kept between calls.
 */
import { isRecord } from '@/lib/valueChecks'
import { parseLocalizedCopy, type LocalizedUpdateCopy } from './updateCopy'
import { isAllowedUpdateUrl } from './updateLinks'
import { formatBuildLabel, parseSemverTuple } from './updateVersions'

/** What the server expects of installed applications. Numbers are 0 where it says nothing. */
export type NativeUpdatePolicy = {
  /**
   * Left out when the server sends none or only blanks; the store then keeps the last revision it
   * knows.
   */
  policyRevision?: string
  latestVersion: string
  minSupportedVersion: string
  blockedVersions: string[]
  latestNativeBuild: number
  minNativeBuild: number
  blockedNativeBuilds: number[]
  activeRuntime: string
  latestOtaRelease: number
  minOtaRelease: number
  /** From this time on, the latest build is required. */
  softRolloutExpiresAt?: string
  updateUrl: string
  storeUpdateUrl?: string
  releaseNotes: LocalizedUpdateCopy
  forceMessage: LocalizedUpdateCopy
  softPromptCooldownDays: number
}

export type ForcedNativeUpdate = {
  kind: 'force'
  /**
   * Empty as it leaves the parser; the store puts in the label of the running build.
   */
  currentVersion: string
  minSupportedVersion: string
  targetVersion: string
  /** May be empty. */
  updateUrl: string
  forceMessage: LocalizedUpdateCopy
  releaseNotes: LocalizedUpdateCopy
  blocked: boolean
  expiredSoftRollout?: true
}

const DEFAULT_COOLDOWN_DAYS = 3
const MAX_COOLDOWN_DAYS = 90

/** Undefined when the policy can't be relied on. A bad entry of a list is only left out. */
export function parseRemoteNativeUpdatePolicy(value: unknown): NativeUpdatePolicy | undefined {
  if (!isRecord(value)) return undefined
  const latestVersion = text(value.latestVersion)
  const minSupportedVersion = text(value.minSupportedVersion)
  // One version that can't be read rejects the policy, whereas a bad build number merely becomes
  // 0.
  if (!parseSemverTuple(latestVersion) || !parseSemverTuple(minSupportedVersion)) return undefined
  const updateUrl = text(value.updateUrl)
  const storeUpdateUrl = text(value.storeUpdateUrl)
  if (!isAllowedUpdateUrl(updateUrl) || !isAllowedUpdateUrl(storeUpdateUrl)) return undefined

  const policyRevision = text(value.policyRevision)
  const softRolloutExpiresAt = text(value.softRolloutExpiresAt)
  const cooldown = value.softPromptCooldownDays
  // Both ends count: 0 and 90 are kept, while 91, -1, 2.5 and "7" become 3.
  const isCooldown = isWhole(cooldown) && cooldown >= 0 && cooldown <= MAX_COOLDOWN_DAYS
  return {
    ...(policyRevision && { policyRevision }),
    latestVersion,
    minSupportedVersion,
    blockedVersions: unique(list(value.blockedVersions).map(text).filter(parseSemverTuple)),
    latestNativeBuild: parseNonNegativeInt(value.latestNativeBuild),
    minNativeBuild: parseNonNegativeInt(value.minNativeBuild),
    blockedNativeBuilds: parsePositiveIntList(value.blockedNativeBuilds),
    activeRuntime: text(value.activeRuntime),
    latestOtaRelease: parseNonNegativeInt(value.latestOtaRelease),
    minOtaRelease: parseNonNegativeInt(value.minOtaRelease),
    ...(softRolloutExpiresAt && { softRolloutExpiresAt }),
    updateUrl,
    ...(storeUpdateUrl && { storeUpdateUrl }),
    releaseNotes: parseLocalizedCopy(value.releaseNotes),
    forceMessage: parseLocalizedCopy(value.forceMessage),
    softPromptCooldownDays: isCooldown ? cooldown : DEFAULT_COOLDOWN_DAYS,
  }
}

/** The demand that comes with status 426. It lacks the running version, which the caller adds. */
export function parseUpgradeRequiredPayload(
  value: unknown,
): { policyRevision?: string; decision: ForcedNativeUpdate } | null {
  if (!isRecord(value)) return null
  const updateUrl = text(value.updateUrl)
  // Null makes the store fetch the policy instead of forcing an update from this payload.
  if (!isAllowedUpdateUrl(updateUrl)) return null
  const latest = text(value.latestVersion)
  // Without a minimum the latest version is demanded. Neither is checked as a version here, so a
  // refusal still counts when both are missing.
  const minimum = text(value.minSupportedVersion) || latest
  const target = formatBuildLabel(latest, parseNonNegativeInt(value.latestNativeBuild))
  const required = formatBuildLabel(minimum, parseNonNegativeInt(value.minNativeBuild))
  const policyRevision = text(value.policyRevision)
  return {
    ...(policyRevision && { policyRevision }),
    decision: {
      kind: 'force',
      currentVersion: '',
      minSupportedVersion: required || target,
      targetVersion: target || required,
      updateUrl,
      forceMessage: parseLocalizedCopy(value.forceMessage),
      releaseNotes: parseLocalizedCopy(value.releaseNotes),
      blocked: value.blocked === true,
    },
  }
}

/**
 * A missing or malformed number gives 0, just as a negative one does, so 0 can't be told from "not
 * said".
 */
export function parseNonNegativeInt(value: unknown): number {
  return isWhole(value) && value > 0 ? value : 0
}

export function parsePositiveIntList(value: unknown): number[] {
  // Whole numbers are picked out first, so that the comparison only meets numbers: [7, 7, 0, -1,
  // "8"] gives [7].
  return unique(list(value).filter(isWhole)).filter((entry) => entry > 0)
}

function isWhole(value: unknown): value is number {
  // Converts nothing: "5", NaN, 2.5 and integers beyond the exact range of a number all fail.
  return Number.isSafeInteger(value)
}

function text(value: unknown): string {
  // Blank text becomes empty, and the parsers leave out optional fields by that.
  return typeof value === 'string' ? value.trim() : ''
}

function list(value: unknown): unknown[] {
  return Array.isArray(value) ? value : []
}

function unique<T>(values: T[]): T[] {
  // A Set keeps the order in which values first came.
  return [...new Set(values)]
}
