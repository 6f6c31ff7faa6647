/*
 * Runs the update store against the node versions of the platform modules, a stubbed fetch and a
 * fake clock. The tests steer it through two variables, the policy the server gives and the
 * revision named in its headers, and then count requests or read the store's snapshot. Modules are
 * loaded anew for each test because the store keeps its state in them. Time moves only through
 * pass, which also lets pending promises settle.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type * as AppState from '@/platform/app-state/index.node'
import type * as Clipboard from '@/platform/clipboard/index.node'
import type * as KeyValue from '@/platform/key-value/index.node'
import type * as Links from '@/platform/links/index.node'
import type * as HttpFetch from '@/lib/http/httpFetch'
import type * as Store from './nativeUpdateStore'
import type * as Storage from './nativeUpdateStorage'
import type * as UpdateLink from './openUpdateLink'

const API = 'https://api.pelto.test/v1'
/**
 * The running application is 1.4.0 with build 57. No builds are named here, so the decision goes
 * by version, and 1.5.0 is a suggestion.
 */
const POLICY = { latestVersion: '1.5.0', minSupportedVersion: '1.0.0', policyRevision: 'r1' }

let store: typeof Store
let storage: typeof Storage
let updateLink: typeof UpdateLink
let http: typeof HttpFetch
let appState: typeof AppState
let keyValue: (typeof KeyValue)['keyValue']
let links: typeof Links
let clipboard: typeof Clipboard
/**
 * Does nothing until start replaces it, so the cleanup can call it even in tests that never start
 * the heartbeat.
 */
let stop = () => {}
let requests: Request[]
/**
 * May be a promise, to hold the answer back, or undefined, to make the network fail.
 */
let policy: unknown
let revision: string

const pass = (ms = 1) => vi.advanceTimersByTimeAsync(ms)
const policyRequests = () => requests.filter(({ url }) => url.includes('update-policy')).length
const decision = () => store.currentNativeUpdateDecision().kind
const callApi = () => http.httpFetch(`${API}/me`)

// Each test is a start of the application.
beforeEach(async () => {
  vi.useFakeTimers({ now: 1_000_000 })
  // Must come before the imports below: they then load fresh modules, and the platform modules
  // steered here are the same instances that the store uses.
  vi.resetModules()
  appState = (await import('@/platform/app-state')) as unknown as typeof AppState
  links = (await import('@/platform/links')) as unknown as typeof Links
  clipboard = (await import('@/platform/clipboard')) as unknown as typeof Clipboard
  ;({ keyValue } = await import('@/platform/key-value'))
  http = await import('@/lib/http/httpFetch')
  store = await import('./nativeUpdateStore')
  storage = await import('./nativeUpdateStorage')
  updateLink = await import('./openUpdateLink')
  requests = []
  policy = POLICY
  revision = ''
  vi.stubGlobal('fetch', async (input: string | Request, init?: RequestInit) => {
    const request = new Request(input, init)
    // Recorded before the failure below, so failed attempts count as requests too.
    requests.push(request)
    if (policy === undefined) throw new TypeError('fetch failed')
    const headers = { 'x-mivelo-policy-rev': revision }
    return request.url.includes('update-policy')
      ? Response.json(await policy, { headers })
      : new Response(null, { headers })
  })
})
afterEach(() => {
  // Stops the heartbeat while the fake timers and the stubbed fetch are still in place, so none of
  // its work runs against the real ones.
  stop()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
const start = async () => {
  stop = store.startNativeUpdateHeartbeat()
  await pass()
}

it('asks for the policy at the start, and says which build asks', async () => {
  await start()
  expect(store.getNativeUpdateSnapshot()).toMatchObject({ checkedOnce: true, checking: false })
  expect(decision()).toBe('soft')
  const headers = Object.fromEntries(requests[0]!.headers)
  expect(headers).toEqual({
    'x-client-platform': 'android',
    'x-client-ota': '0',
    'x-client-version': '1.4.0',
    'x-client-build': '57',
    'x-client-distribution': 'website',
  })
  // The address only begins like the API's host, and a plain prefix check would send it the
  // identity headers.
  expect(store.buildClientIdentityHeaders('https://api.pelto.test.other.test/')).toBeUndefined()
  stop()
  // Stopping the heartbeat also takes the headers off later requests.
  await callApi()
  expect([...requests.at(-1)!.headers.keys()]).toEqual([])
})

it('gets its policy although a learner signs in meanwhile', async () => {
  const { bindAccessTokenProvider } = await import('@/lib/http/accessTokens')
  const answer = Promise.withResolvers<object>()
  // The policy request stays open until the promise resolves, so the sign-in falls in the middle
  // of it. Signing in ends the requests of the session's client, and the policy has to arrive all
  // the same.
  policy = answer.promise
  await start()
  const signOut = bindAccessTokenProvider(() => 'token', 'account', 'session', null)
  answer.resolve(POLICY)
  await pass()
  signOut()
  expect([decision(), store.getNativeUpdateSnapshot().lastError]).toEqual(['soft', false])
})

it('keeps the policy fresh, not more often than needed', async () => {
  await start()
  // With the millisecond that start lets pass, this is 9,999 after the first request, and coming
  // to the front asks for nothing yet. One millisecond later it does. The third request comes from
  // the heartbeat during the following minute, and in the background there are none.
  await pass(9998)
  appState.simulateAppState('active')
  await pass(0)
  expect(policyRequests()).toBe(1)
  await pass(1)
  appState.simulateAppState('active')
  await pass(60_000)
  expect(policyRequests()).toBe(3)
  appState.simulateAppState('background')
  await pass(90_000)
  expect(policyRequests()).toBe(3)
})

it('follows the revision that other answers name, and asks once for a new one', async () => {
  revision = 'r1'
  await start()
  await pass(25_000)
  // The answer names r1, the revision of the policy already held, so it sets off no request.
  await callApi()
  await pass(10_000)
  expect(policyRequests()).toBe(1)
  revision = 'r2'
  // Both answers name the new revision, but they must lead to one request between them.
  await Promise.all([callApi(), callApi()])
  await pass()
  expect(policyRequests()).toBe(2)
})

it('does not take a known revision for a known policy', async () => {
  await start()
  revision = 'r2'
  const answer = callApi()
  // Taken away once the call is under way, so the call still delivers r2 while the policy request
  // that it sets off fails. The store then knows the revision r2 but still holds the policy of r1.
  policy = undefined
  await answer
  await pass()
  expect(store.getNativeUpdateSnapshot()).toMatchObject({
    lastKnownPolicyRevision: 'r2',
    lastError: true,
    policy: { policyRevision: 'r1' },
  })
  policy = { ...POLICY, minSupportedVersion: '1.5.0', policyRevision: 'r2' }
  await pass(25_000)
  // The revision r2 is no news by now. A store that compared only with the last known revision
  // would never ask again and would miss the minimum of 1.5.0, which forces 1.4.0 to update.
  await callApi()
  await pass(6000)
  expect(decision()).toBe('force')
})

it('stops working when the server refuses this build, until a policy allows it again', async () => {
  await start()
  store.handleHttp426UpgradeRequired({ latestVersion: '2.0.0' })
  expect(store.currentNativeUpdateDecision()).toMatchObject({
    kind: 'force',
    currentVersion: '1.4.0 (57)',
    targetVersion: '2.0.0',
  })
  expect(store.isNativeUpdateAvailable()).toBe(true)
  // A refusal that can't be read carries no decision of its own, so the store asks for the policy
  // instead. That policy allows 1.4.0, and the demand gives way to a suggestion.
  store.handleHttp426UpgradeRequired([])
  await pass()
  expect([decision(), policyRequests()]).toEqual(['soft', 2])
})

it('tells a policy that can not be used from none at all', async () => {
  // The minimum is missing, so the parser refuses this policy although the request succeeded. At
  // the start that isn't reported as an error; after an explicit refresh it is.
  policy = { latestVersion: '1.5.0' }
  await start()
  expect(store.getNativeUpdateSnapshot()).toMatchObject({ checkedOnce: true, lastError: false })
  const first = store.refreshNativeUpdate()
  // Overlapping refreshes must share one promise, not merely give equal results.
  expect(store.refreshNativeUpdate()).toBe(first)
  expect(await first).toEqual({ ok: false, policy: undefined })
  expect(store.getNativeUpdateSnapshot().lastError).toBe(true)
})

it('remembers a dismissal, and forgets an old force', async () => {
  const key = storage.dismissalKey('android')
  // One millisecond before the fake clock's start, so the cooldown still runs and the suggestion
  // stays silent.
  await keyValue.setItem(key, JSON.stringify({ version: '1.5.0', dismissedAtMs: 999_999 }))
  // The policy received allows this version, so the stored demand must be gone after the start.
  await keyValue.setItem(storage.cachedForceKey('android'), '{}')
  await start()
  expect([decision(), await keyValue.getItem(storage.cachedForceKey('android'))]).toEqual([
    'none',
    null,
  ])
  // Asking from the settings opens the dialog despite the dismissal that silences the suggestion.
  store.openSoftUpdateDialogFromSettings()
  expect(store.getNativeUpdateSnapshot().manualDialogOpen).toBe(true)
  await store.dismissSoftUpdate('1.5.1')
  // Compares the stored text itself, so a change of field names or their order fails here.
  expect(await keyValue.getItem(key)).toBe(`{"version":"1.5.1","dismissedAtMs":${Date.now()}}`)
  expect(store.getNativeUpdateSnapshot()).toMatchObject({
    manualDialogOpen: false,
    sessionPrompted: true,
  })
  // Broken JSON, a blank version and a time given as text each read as no dismissal.
  for (const broken of [
    '{',
    '{"version":" ","dismissedAtMs":1}',
    '{"version":"1","dismissedAtMs":"1"}',
  ]) {
    await keyValue.setItem(key, broken)
    expect(await storage.nativeUpdateStorage('android').readDismissal()).toBeNull()
  }
})

it('never sends the learner to an unencrypted page', async () => {
  // Opening and copying must both rewrite the address to https, since a copied link ends up in a
  // browser as well.
  await updateLink.openNativeUpdateUrl('http://a.test/app.apk')
  await updateLink.copyNativeUpdateUrl('http://a.test/app.apk')
  expect([links.openedLinks, clipboard.copiedTexts]).toEqual([
    ['https://a.test/app.apk'],
    ['https://a.test/app.apk'],
  ])
})

it('opens the page of the store when there is no store', async () => {
  expect(await updateLink.openNativeUpdateUrl(' ')).toBe(false)
  // Makes the device unable to open market links. The fallback is the store's web page, and the
  // whole query is carried over, including b=1.
  links.unknownSchemes.add('market:')
  expect(await updateLink.openNativeUpdateUrl('market://details?id=a&b=1')).toBe(true)
  expect(links.openedLinks).toEqual(['https://play.google.com/store/apps/details?id=a&b=1'])
  // With https unavailable as well there is nothing left to fall back on, and the result says so.
  links.unknownSchemes.add('https:')
  expect(await updateLink.openNativeUpdateUrl('https://a.test/app.apk')).toBe(false)
})

it('is off in a development build', async () => {
  // The store loaded before this test has already read the usual identity, so the modules are
  // reset and the store is imported again under the mocked one.
  vi.resetModules()
  vi.doMock('@/config/buildIdentity', async (original) => ({
    ...(await original<object>()),
    applicationId: 'app.dev',
  }))
  store = await import('./nativeUpdateStore')
  // The new store has its identity by now; lifting the mock here keeps it from reaching the tests
  // that follow.
  vi.doUnmock('@/config/buildIdentity')
  await start()
  // Being switched off counts as success without a policy, and checkedOnce still turns true, so
  // nothing waits for a check that won't come.
  expect(await store.refreshNativeUpdate()).toEqual({ ok: true, policy: undefined })
  expect([store.getNativeUpdateSnapshot().checkedOnce, decision(), requests]).toEqual([
    true,
    'none',
    [],
  ])
})
