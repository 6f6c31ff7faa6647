/*
 * Decides from a parsed policy what an installed application has to do about updates, without
 * reading a clock, storage or network itself. A native decision goes either by build number or by
 * version, never by a mix, and both ways end in none, a suggestion or a demand. Demands are
 * settled first, so a dismissal can only silence a suggestion. Script updates are judged
 * separately, by release number within one runtime.
 */
import type { ForcedNativeUpdate, NativeUpdatePolicy } from './parseUpdatePolicy'
import type { LocalizedUpdateCopy } from './updateCopy'
import { resolveEffectiveUpdateUrl } from './updateLinks'
import { compareSemver, formatBuildLabel, parseSemverTuple } from './updateVersions'

export type NativeUpdateDecision =
  | { kind: 'none' }
  | {
      kind: 'soft'
      currentVersion: string
      targetVersion: string
      /** What a dismissal must name to silence this decision. */
      dismissKey: string
      /** May be empty. */
      updateUrl: string
      releaseNotes: LocalizedUpdateCopy
      cooldownDays: number
    }
  | ForcedNativeUpdate

export type OtaUpdateDecision =
  | { kind: 'none' }
  | { kind: 't0_silent'; targetRelease: number; activeRuntime: string }
  | { kind: 't1_blocking'; minRelease: number; targetRelease: number; activeRuntime: string }

/**
 * The version holds the dismissKey of the silenced decision, which is a build number such as 45
 * when the decision went by build.
 */
export type NativeUpdateDismissal = { version: string; dismissedAtMs: number }

export type NativeUpdateInput = {
  currentVersion: string | undefined
  currentNativeBuild: number | null
  policy: NativeUpdatePolicy | undefined
  dismissal: NativeUpdateDismissal | null
  nowMs: number
  /**
   * Set it when the learner asks for the dialog, so that an earlier dismissal doesn't hide the
   * offer.
   */
  ignoreCooldown?: boolean
  platform: string | null
  distribution: string | null
  androidDistribution?: string
}

const DAY_MS = 86_400_000
const NONE = { kind: 'none' } as const

/** Whether the installed application may go on, should be updated, or must be. */
export function evaluateNativeUpdate(input: NativeUpdateInput): NativeUpdateDecision {
  const { policy, currentNativeBuild } = input
  if (!policy) return NONE
  // Once the policy names builds and the installed one is known, versions serve only as labels. A
  // build of null or 0 counts as unknown and falls back to versions.
  return namesBuilds(policy) && currentNativeBuild && currentNativeBuild > 0
    ? evaluateByBuild(input, policy, currentNativeBuild)
    : evaluateByVersion(input, policy)
}

function evaluateByVersion(
  input: NativeUpdateInput,
  policy: NativeUpdatePolicy,
): NativeUpdateDecision {
  const currentVersion = input.currentVersion?.trim() ?? ''
  if (!parseSemverTuple(currentVersion)) return NONE
  const { latestVersion, minSupportedVersion } = policy
  // Matched as exact text after trimming, unlike the numeric comparison below.
  const blocked = policy.blockedVersions.includes(currentVersion)
  // The comparison gives null for something that is no version, so testing for exactly -1 keeps an
  // unreadable value from forcing an update.
  if (blocked || compareSemver(currentVersion, minSupportedVersion) === -1) {
    // The target must satisfy the minimum too: with a latest of 1.0.5 and a minimum of 1.4.0, it
    // is 1.4.0.
    const isLatestEnough = compareSemver(latestVersion, minSupportedVersion) === 1
    const targetVersion = isLatestEnough ? latestVersion : minSupportedVersion
    return forced(input, policy, { currentVersion, minSupportedVersion, targetVersion, blocked })
  }
  if (compareSemver(currentVersion, latestVersion) !== -1) return NONE
  return suggested(input, policy, {
    currentVersion,
    targetVersion: latestVersion,
    dismissKey: latestVersion,
  })
}

function evaluateByBuild(
  input: NativeUpdateInput,
  policy: NativeUpdatePolicy,
  build: number,
): NativeUpdateDecision {
  // A missing date becomes text that Date.parse turns into NaN. No time compares as greater or
  // equal to NaN, so a rollout without a readable end stays a suggestion.
  const { latestNativeBuild, minNativeBuild, softRolloutExpiresAt = '' } = policy
  // Either number may be 0 when the policy leaves it out: a latest of 0 and a minimum of 41 give
  // 41.
  const targetBuild = Math.max(latestNativeBuild, minNativeBuild)
  const currentVersion = formatBuildLabel(input.currentVersion, build)
  const targetVersion = formatBuildLabel(policy.latestVersion, targetBuild)
  const blocked = policy.blockedNativeBuilds.includes(build)
  // Without a minimum build, as when a build is merely blocked, the target build stands in for it
  // in the label.
  if (blocked || build < minNativeBuild) {
    return forced(input, policy, {
      currentVersion,
      minSupportedVersion: formatBuildLabel(
        policy.minSupportedVersion,
        minNativeBuild || targetBuild,
      ),
      targetVersion,
      blocked,
    })
  }
  // Also ends here when the policy names no latest build, since every positive build is at least
  // 0.
  if (build >= latestNativeBuild) return NONE
  // Before the cooldown: a dismissed update is required all the same once its time is up.
  if (input.nowMs >= Date.parse(softRolloutExpiresAt)) {
    // The suggested build has become the requirement, so it serves as minimum and target alike.
    const labels = { currentVersion, minSupportedVersion: targetVersion, targetVersion }
    return { ...forced(input, policy, { ...labels, blocked: false }), expiredSoftRollout: true }
  }
  // The build is the key, so dismissing 45 doesn't silence 46, even under the same version name.
  const dismissKey = String(latestNativeBuild)
  return suggested(input, policy, { currentVersion, targetVersion, dismissKey })
}

/**
 * Looks at neither the dismissal nor the cooldown, which is why a demand can't be put off.
 */
function forced(
  input: NativeUpdateInput,
  policy: NativeUpdatePolicy,
  labels: Pick<
    ForcedNativeUpdate,
    'currentVersion' | 'minSupportedVersion' | 'targetVersion' | 'blocked'
  >,
): ForcedNativeUpdate {
  const { forceMessage, releaseNotes } = policy
  return { kind: 'force', ...labels, updateUrl: link(input, policy), forceMessage, releaseNotes }
}

function suggested(
  input: NativeUpdateInput,
  policy: NativeUpdatePolicy,
  labels: { currentVersion: string; targetVersion: string; dismissKey: string },
): NativeUpdateDecision {
  const { dismissal, nowMs, ignoreCooldown = false } = input
  const { releaseNotes, softPromptCooldownDays: cooldownDays } = policy
  // The dismissal must name this very key and be younger than the cooldown. With 3 days that is
  // 259,200,000 milliseconds, and at exactly that age the suggestion returns.
  const isDismissed =
    dismissal?.version === labels.dismissKey &&
    nowMs - dismissal.dismissedAtMs < cooldownDays * DAY_MS
  // Without a cooldown a dismissal silences nothing, not even one from a clock that ran ahead.
  if (isDismissed && cooldownDays > 0 && !ignoreCooldown) return NONE
  return { kind: 'soft', ...labels, updateUrl: link(input, policy), releaseNotes, cooldownDays }
}

function link(input: NativeUpdateInput, policy: NativeUpdatePolicy): string {
  const distribution = input.distribution ?? input.androidDistribution ?? null
  return resolveEffectiveUpdateUrl(policy, input.platform, distribution)
}

/** Whether there is something newer to install, whatever the learner has dismissed. */
export function hasNewerNativeVersion(
  currentVersion: string | undefined,
  policy: NativeUpdatePolicy | undefined,
  currentNativeBuild?: number | null,
): boolean {
  if (!policy) return false
  // The same condition as in evaluateNativeUpdate, and the two must change together, or the
  // answers would rest on different numbers. A blocked build counts as outdated even if no higher
  // one is named.
  if (namesBuilds(policy) && currentNativeBuild && currentNativeBuild > 0) {
    return (
      policy.blockedNativeBuilds.includes(currentNativeBuild) ||
      currentNativeBuild < Math.max(policy.minNativeBuild, policy.latestNativeBuild)
    )
  }
  // An unknown version compares as null, which reads as nothing newer.
  return compareSemver(currentVersion, policy.latestVersion) === -1
}

/** Whether a newer script for this native build is worth a wait, or only a download on the side. */
export function evaluateOtaUpdate({
  currentRuntime,
  currentOtaRelease,
  policy,
}: {
  currentRuntime: string | undefined
  currentOtaRelease: number
  policy: NativeUpdatePolicy | undefined
}): OtaUpdateDecision {
  if (!policy || !currentRuntime || !policy.activeRuntime) return NONE
  const { activeRuntime, latestOtaRelease, minOtaRelease } = policy
  // A script runs only on the runtime it was made for, so release numbers of another runtime say
  // nothing about this one.
  if (currentRuntime.trim() !== activeRuntime.trim()) return NONE
  if (currentOtaRelease < minOtaRelease) {
    // The latest may lie below the minimum or be 0; the higher of the two keeps the target from
    // falling short of what is required.
    const targetRelease = Math.max(latestOtaRelease, minOtaRelease)
    return { kind: 't1_blocking', minRelease: minOtaRelease, targetRelease, activeRuntime }
  }
  if (currentOtaRelease < latestOtaRelease) {
    return { kind: 't0_silent', targetRelease: latestOtaRelease, activeRuntime }
  }
  return NONE
}

const UNDISTURBED_SEGMENTS = new Set(['lesson', 'assistant', 'clips', 'sso-callback'])

/** Whether the learner is on a page that no update dialog may interrupt. */
export function isSuppressedUpdatePromptRoute(segments: readonly string[]): boolean {
  // Whole segments are compared at any depth, so a longer name that contains lesson doesn't match.
  return segments.some((segment) => UNDISTURBED_SEGMENTS.has(segment))
}

/**
 * One positive number or one blocked build is enough. Blocking build 12 alone therefore moves the
 * decision for build 40 away from versions, too.
 */
function namesBuilds(policy: NativeUpdatePolicy): boolean {
  return (
    policy.latestNativeBuild > 0 ||
    policy.minNativeBuild > 0 ||
    policy.blockedNativeBuilds.length > 0
  )
}
