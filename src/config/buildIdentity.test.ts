/*
 * Checks how readBuildIdentity names the native build, the running script and the distribution,
 * and which build numbers parseNativeBuildNumber accepts. The cases start from build 57 of version
 * 1.4.0 with either an embedded script or an update that claims release 3, and change single
 * fields.
 */
import { expect, it } from 'vitest'
import { parseNativeBuildNumber, readBuildIdentity } from './buildIdentity'

const app = {
  applicationId: 'app',
  nativeVersion: '1.4.0',
  nativeBuild: '57',
  embeddedManifest: null,
  config: {},
}
/**
 * It has an update id all the same, so the cases show that the embedded launch decides.
 */
const embedded = { isEmbeddedLaunch: true, updateId: 'packed', manifest: null, runtimeVersion: '7' }
const updated = {
  isEmbeddedLaunch: false,
  updateId: 'u1',
  manifest: {
    runtimeVersion: '7',
    extra: { expoClient: { extra: { miveloOta: { release: 3, minimum: 1 } } } },
  },
  runtimeVersion: '7',
}
const build = (release?: number) => ({ devRevision: 'DEV 1', otaReleaseNumber: release })

// An embedded script has release 0, whatever the constant says. For an update the larger number
// wins: 3 in the manifest and 5 in the constant give #5. Under runtime 8 the manifest's claim
// counts as 0, and without a constant no number is shown.
it.each([
  { why: 'embedded script', script: embedded, release: 9, line: '1.4.0 (57)', revision: 'DEV 1' },
  { why: 'update', script: updated, line: '1.4.0 (57) · #3', revision: 'OTA u1' },
  {
    why: 'newer constant',
    script: updated,
    release: 5,
    line: '1.4.0 (57) · #5',
    revision: 'OTA u1',
  },
  {
    why: 'update for another runtime',
    script: { ...updated, runtimeVersion: '8' },
    line: '1.4.0 (57)',
    revision: 'OTA u1',
  },
])('names the running script: $why', ({ script, release, line, revision }) => {
  const identity = readBuildIdentity(app, script, build(release))
  expect([identity.appVersion, identity.clientVersion.scriptRevision]).toEqual([line, revision])
})

// "057" is shown as it stands but gives no number because of its leading zero. The configured
// version fills the line only; the native name never uses it.
it.each([
  { app: { ...app, nativeBuild: '057' }, line: '1.4.0 (057)', native: '1.4.0 (057)', number: null },
  { app: { ...app, nativeBuild: null }, line: '1.4.0', native: '1.4.0', number: null },
  { app: { ...app, nativeVersion: null }, line: undefined, native: '57', number: 57 },
  {
    app: { ...app, nativeVersion: null, nativeBuild: null, config: { version: '2' } },
    line: '2',
    native: undefined,
    number: null,
  },
])('shows what is known of the native build: $line', ({ app, line, native, number }) => {
  const { appVersion, clientVersion } = readBuildIdentity(app, embedded, build())
  expect([appVersion, clientVersion.native, clientVersion.build]).toEqual([line, native, number])
})

it.each([
  ['{"extra":{"miveloAndroidDistribution":"play"}}', 'play'],
  [{ extra: { miveloAndroidDistribution: 'play' } }, 'play'],
  [{ extra: { miveloAndroidDistribution: 'elsewhere' } }, 'website'],
  ['{', 'website'],
])('reads the distribution from %j', (embeddedManifest, distribution) => {
  const identity = readBuildIdentity({ ...app, embeddedManifest }, embedded, build())
  expect(identity.clientDistribution).toBe(distribution)
})

// Text may have 13 digits, so 9999999999999 is the largest accepted. 2 ** 53 is one more than the
// largest safe integer.
it.each([
  [' 42 ', 42],
  ['9999999999999', 9_999_999_999_999],
  ['10000000000000', null],
  ['0', null],
  [2 ** 53, null],
  [1.5, null],
  [true, null],
])('reads the build number %j as %j', (value, number) => {
  expect(parseNativeBuildNumber(value)).toBe(number)
})
