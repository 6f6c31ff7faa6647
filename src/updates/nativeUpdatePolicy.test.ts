/*
 * Checks the pure parts of the update decision: comparing versions, parsing what the server sends,
 * deciding on native and script updates, and choosing texts and links. Most fixtures are raw
 * bodies that go through the real parser before they reach the decision, so a change in the parser
 * can show up in the decision tests too. Time is a fixed number passed in, and no clock or network
 * is involved.
 */
import { describe, expect, it } from 'vitest'
import {
  evaluateNativeUpdate,
  evaluateOtaUpdate,
  hasNewerNativeVersion,
} from './nativeUpdatePolicy'
import { parseRemoteNativeUpdatePolicy, parseUpgradeRequiredPayload } from './parseUpdatePolicy'
import { resolveLocalizedUpdateCopy } from './updateCopy'
import { nativeUpdateCtaKind, resolveEffectiveUpdateUrl } from './updateLinks'
import { compareSemver } from './updateVersions'

const DAY = 86_400_000
const NOW = Date.parse('2026-03-01T00:00:00Z')
const versions = { latestVersion: '1.3.0', minSupportedVersion: '1.1.0' }
/**
 * A body the parser refuses comes out as undefined, for which the decision is none. A fixture has
 * to stay valid, or a case that expects none passes for the wrong reason.
 */
const policyOf = (fields: object) => parseRemoteNativeUpdatePolicy({ ...versions, ...fields })

// Segments compare as numbers, so 1.10.0 is above 1.9.9 and a leading zero changes nothing. Null
// means that one side is no version: two segments, a suffix, nine digits or nothing at all.
it.each([
  ['1.2.3', ' 1.2.3 ', 0],
  ['1.02.0', '1.2.0', 0],
  ['1.10.0', '1.9.9', 1],
  ['0.9.9', '1.0.0', -1],
  ['1.2', '1.2.0', null],
  ['1.2.3-beta', '1.2.3', null],
  ['123456789.0.0', '1.0.0', null],
  [undefined, '1.0.0', null],
])('compares %s with "%s": %s', (left, right, result) => {
  expect(compareSemver(left, right)).toBe(result)
})

describe('a policy of the server', () => {
  // Each of these makes the parser drop the whole policy, unlike the bad optional fields in the
  // next test, which are dropped one by one.
  it.each([
    ['a list', []],
    ['no minimum', { latestVersion: '1.0.0' }],
    ['a version with a suffix', { ...versions, latestVersion: '1.3.0-rc' }],
    ['a link of another kind', { ...versions, updateUrl: 'ftp://a.test' }],
    ['a script as its store link', { ...versions, storeUpdateUrl: 'javascript:alert(1)' }],
  ])('is refused with %s', (_why, body) => {
    expect(parseRemoteNativeUpdatePolicy(body)).toBeUndefined()
  })

  it('keeps what makes sense in it', () => {
    // Only 1.2.0 survives among the versions, since 1.0 is too short, 7 is no string and the
    // padded entry is a duplicate once trimmed. Builds must be positive whole numbers, and a
    // release given as text falls back to 0.
    const policy = policyOf({
      blockedVersions: ['1.0', 7, ' 1.2.0 ', '1.2.0'],
      blockedNativeBuilds: [3, 3, 0, -2, 5, 1.5],
      minOtaRelease: '4',
      softPromptCooldownDays: 0,
      releaseNotes: ' New ',
      forceMessage: { en: ' ', ja: 'x' },
    })
    expect(policy).toMatchObject({
      blockedVersions: ['1.2.0'],
      blockedNativeBuilds: [3, 5],
      minOtaRelease: 0,
      softPromptCooldownDays: 0,
      releaseNotes: { default: 'New' },
      forceMessage: { ja: 'x' },
    })
    // A cooldown of 0 is a valid choice and is kept above, while these values are out of range or
    // of the wrong type and give the default of 3 days.
    for (const days of [91, -1, 2.5, '4']) {
      expect(policyOf({ softPromptCooldownDays: days })?.softPromptCooldownDays).toBe(3)
    }
  })
})

describe('the decision', () => {
  // Without a build number the decision goes by version. The overrides are spread last, so a case
  // can replace any input, the build included.
  const decide = (policy: object, running: object = {}) =>
    evaluateNativeUpdate({
      currentVersion: '1.2.0',
      currentNativeBuild: null,
      policy: policyOf(policy),
      dismissal: null,
      nowMs: NOW,
      platform: 'android',
      distribution: 'website',
      ...running,
    })
  // The age counts back from the fixed present, so a negative one places the dismissal in the
  // future.
  const dismissed = (version: string, age: number) => ({
    dismissal: { version, dismissedAtMs: NOW - age },
  })

  // The installed version is 1.2.0 unless a case says otherwise. With a latest of 1.0.5 and a
  // minimum of 1.4.0 the target is the higher, 1.4.0. A dismissal holds for 3 days less a
  // millisecond and ends at exactly 3 days. Blocked versions match as text, so 01.2.0 doesn't
  // block 1.2.0.
  it.each([
    { why: 'a newer version', policy: {}, kind: 'soft', dismissKey: '1.3.0' },
    { why: 'up to date', policy: { latestVersion: '1.2.0' }, kind: 'none' },
    { why: 'no version', policy: {}, running: { currentVersion: '1.2' }, kind: 'none' },
    {
      why: 'below a minimum above the latest',
      policy: { latestVersion: '1.0.5', minSupportedVersion: '1.4.0' },
      kind: 'force',
      targetVersion: '1.4.0',
      blocked: false,
    },
    {
      why: 'a blocked version',
      policy: { blockedVersions: ['1.2.0'] },
      kind: 'force',
      blocked: true,
    },
    { why: 'blocked in other words', policy: { blockedVersions: ['01.2.0'] }, kind: 'soft' },
    { why: 'dismissed', policy: {}, running: dismissed('1.3.0', 3 * DAY - 1), kind: 'none' },
    { why: 'dismissed long ago', policy: {}, running: dismissed('1.3.0', 3 * DAY), kind: 'soft' },
    { why: 'another one dismissed', policy: {}, running: dismissed('1.2.9', 0), kind: 'soft' },
    {
      why: 'dismissed, but asked for',
      policy: {},
      running: { ...dismissed('1.3.0', 0), ignoreCooldown: true },
      kind: 'soft',
    },
    {
      why: 'dismissed without a cooldown',
      policy: { softPromptCooldownDays: 0 },
      running: dismissed('1.3.0', -1),
      kind: 'soft',
    },
  ])('by version is $kind: $why', ({ why: _why, policy, running, ...decision }) => {
    // The reason is only a label for the test's name, so it is taken out and the remaining fields
    // are compared with the decision.
    expect(decide(policy, running)).toMatchObject(decision)
  })

  // The installed build is 40. A rollout that ends at exactly the present moment is over, and an
  // unreadable date never ends. Blocking build 12 is enough to switch to builds, so the newer
  // version 1.3.0 isn't offered. With the build unknown, the same kind of policy is judged by
  // version again.
  it.each([
    {
      why: 'a newer build',
      policy: { latestNativeBuild: 45 },
      decision: {
        kind: 'soft',
        dismissKey: '45',
        currentVersion: '1.2.0 (40)',
        targetVersion: '1.3.0 (45)',
      },
    },
    {
      why: 'its time is up, dismissed or not',
      policy: { latestNativeBuild: 45, softRolloutExpiresAt: '2026-03-01T00:00:00Z' },
      running: dismissed('45', 0),
      decision: { kind: 'force', expiredSoftRollout: true, minSupportedVersion: '1.3.0 (45)' },
    },
    {
      why: 'a time that is none',
      policy: { latestNativeBuild: 45, softRolloutExpiresAt: 'soon' },
      decision: { kind: 'soft' },
    },
    {
      why: 'below the minimum',
      policy: { minNativeBuild: 41 },
      decision: { kind: 'force', blocked: false, minSupportedVersion: '1.1.0 (41)' },
    },
    {
      why: 'another build is blocked',
      policy: { blockedNativeBuilds: [12] },
      decision: { kind: 'none' },
    },
    {
      why: 'a blocked build',
      policy: { blockedNativeBuilds: [40] },
      decision: { kind: 'force', blocked: true },
    },
    {
      why: 'an unknown build',
      policy: { blockedNativeBuilds: [40] },
      running: { currentNativeBuild: null },
      decision: { kind: 'soft', dismissKey: '1.3.0' },
    },
  ])('by build is $decision.kind: $why', ({ policy, running, decision }) => {
    expect(decide(policy, { currentNativeBuild: 40, ...running })).toMatchObject(decision)
  })

  // Build 40 against a latest build of 40 is up to date even though the version 1.3.0 is newer,
  // because builds take precedence. Without a version or a build there is nothing to compare,
  // which counts as nothing newer.
  it('says whether there is anything newer, whatever was dismissed', () => {
    expect(hasNewerNativeVersion('1.2.0', policyOf({}), 40)).toBe(true)
    expect(hasNewerNativeVersion('1.2.0', policyOf({ latestNativeBuild: 40 }), 40)).toBe(false)
    expect(hasNewerNativeVersion('1.2.0', policyOf({ minNativeBuild: 41 }), 40)).toBe(true)
    expect(hasNewerNativeVersion(undefined, policyOf({}))).toBe(false)
  })
})

// With a minimum of 3 and a latest of 5, release 2 must wait for the script, 3 gets it silently
// and 5 needs nothing. Another runtime gets none at all, whatever its release.
it.each([
  { runtime: '1.0.1', release: 0, kind: 'none' },
  { runtime: ' 1.0.0 ', release: 2, kind: 't1_blocking', minRelease: 3, targetRelease: 5 },
  { runtime: '1.0.0', release: 3, kind: 't0_silent', targetRelease: 5 },
  { runtime: '1.0.0', release: 5, kind: 'none' },
])('takes script $release on $runtime: $kind', ({ runtime, release, ...decision }) => {
  const policy = policyOf({ activeRuntime: '1.0.0', minOtaRelease: 3, latestOtaRelease: 5 })
  const running = { currentRuntime: runtime, currentOtaRelease: release, policy }
  expect(evaluateOtaUpdate(running)).toMatchObject(decision)
})

// A refusal is more lenient than a policy: an empty object still forces an update, with empty
// target and link. A list or a link of a foreign kind gives null.
it('reads a refusal, and refuses one that makes no sense', () => {
  expect(
    parseUpgradeRequiredPayload({ latestVersion: '2.0.0', latestNativeBuild: 80 }),
  ).toMatchObject({
    decision: { kind: 'force', targetVersion: '2.0.0 (80)', minSupportedVersion: '2.0.0' },
  })
  expect(parseUpgradeRequiredPayload({})).toMatchObject({
    decision: { targetVersion: '', updateUrl: '' },
  })
  expect(parseUpgradeRequiredPayload([])).toBeNull()
  expect(parseUpgradeRequiredPayload({ updateUrl: 'file:///x' })).toBeNull()
})

// A Traditional Chinese reader gets that script first and Simplified as the next best. A language
// without a text of its own takes one that exists, and only empty copy gives undefined.
it.each([
  ['zh-Hant', { 'zh-CN': '简', en: 'E' }, '简'],
  ['zh-TW', { 'zh-Hant': '繁', 'zh-CN': '简' }, '繁'],
  ['en-US', { 'zh-CN': '简', en: 'E' }, 'E'],
  ['fr', { ja: 'J' }, 'J'],
  ['fr', {}, undefined],
])('speaks %s with %o: %s', (language, copy, text) => {
  expect(resolveLocalizedUpdateCopy(copy, language)).toBe(text)
})

// An empty link is the answer for a store install when the policy names no store link.
it('sends nobody who came from a store to a download elsewhere', () => {
  const policy = { updateUrl: 'https://a.test/app.apk' }
  expect(resolveEffectiveUpdateUrl(policy, 'android', 'play')).toBe('')
  expect(resolveEffectiveUpdateUrl(policy, 'android', 'website')).toBe('https://a.test/app.apk')
  const store = { ...policy, storeUpdateUrl: 'market://details?id=a' }
  expect(resolveEffectiveUpdateUrl(store, 'android', 'play')).toBe('market://details?id=a')
})

// A link that is recognised outweighs the platform, as with the market link on ios. The host must
// match in full: one that merely begins like the Play address counts as an ordinary download.
it.each([
  ['ios', 'market://details?id=a', 'google_play'],
  ['android', 'https://play.google.com.other.test/', 'android_apk'],
  ['android', '', 'android_apk'],
  ['ios', 'itms-beta://a', 'testflight'],
  ['ios', 'https://apps.apple.com/app/a', 'app_store'],
  [null, 'https://a.test', 'generic'],
])('names what %s finds behind "%s": %s', (platform, link, kind) => {
  expect(nativeUpdateCtaKind(platform, link)).toBe(kind)
})
