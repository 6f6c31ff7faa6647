// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setInterfaceLanguage } from '@/i18n/translator'
import { simulateNetwork } from '@/platform/network/index.node'
import { updates } from '@/platform/updates'
import type { UpdateManifest, UpdateState } from '@/platform/updates/contract'
import type { OtaUpdateDecision } from '@/updates/nativeUpdatePolicy'
import { ConnectedStartupUpdate } from './ConnectedStartupUpdate'
import { otaPolicy } from './otaPolicy'

/**
 * Has to be hoisted, because vi.mock is moved above the imports and its functions use this object.
 */
const policy = vi.hoisted(() => ({
  decision: { kind: 'none' } as OtaUpdateDecision,
  changed: () => {},
}))
vi.mock('@/updates/nativeUpdateStore', () => ({
  currentOtaUpdateDecision: () => policy.decision,
  subscribeNativeUpdate(listener: () => void) {
    // Only the latest listener is kept, which is enough for one mounted component.
    policy.changed = listener
    return () => {}
  },
}))

const RUNTIME = '1.0'
/**
 * Release and minimum are unknown, so that the last test can pass malformed values through the
 * same shape.
 */
const bundle = (release: unknown, minimum: unknown, runtimeVersion = RUNTIME): UpdateManifest => ({
  runtimeVersion,
  extra: { expoClient: { extra: { miveloOta: { release, minimum } } } },
})
/**
 * Stands for a step that hangs, so that only a deadline can end it.
 */
const never = () => new Promise<never>(() => {})

const client = { check: vi.fn(), fetch: vi.fn(), reload: vi.fn() }
let state: UpdateState
let stateChanged = () => {}

// By default release 3 runs and the server offers release 5 with minimum 4. As 4 is above 3, a
// test that changes nothing goes through download and restart.
beforeEach(() => {
  vi.useFakeTimers()
  setInterfaceLanguage('zh-CN')
  simulateNetwork({ type: 'WIFI', isConnected: true })
  policy.decision = { kind: 'none' }
  state = { available: undefined, downloaded: undefined, isPending: false, downloadProgress: 0 }
  // The reset also drops answers queued by an earlier test, and the call counts.
  client.check.mockReset().mockResolvedValue(bundle(5, 4))
  client.fetch.mockReset().mockResolvedValue(bundle(5, 4))
  client.reload.mockReset().mockImplementation(never)
  Object.assign(updates, client, {
    manifest: bundle(3, 0),
    isEmergencyLaunch: false,
    getState: () => state,
    // The comma expression stores the listener and then gives an unsubscribe function that does
    // nothing.
    subscribe: (listener: () => void) => ((stateChanged = listener), () => {}),
  })
})
// Unmounting comes first, so that timers are cleared on the fake clock that made them.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/**
 * Even 0 ms lets settled promises run on and their state changes be rendered.
 */
const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms))
const shown = () => document.body.textContent
const decide = (decision: OtaUpdateDecision) => {
  // Set before the listener is called, since whoever asks for the decision then gets this value.
  policy.decision = decision
  act(() => policy.changed())
}
async function start() {
  render(
    <ConnectedStartupUpdate channel="production" runtime={RUNTIME}>
      <p>application</p>
    </ConnectedStartupUpdate>,
    { wrapper: SafeAreaProvider },
  )
  expect(shown()).toBe('检查更新…')
  await pass()
}

it('downloads a required release, shows that it is complete, and restarts once', async () => {
  const download = Promise.withResolvers<UpdateManifest>()
  client.fetch.mockReturnValue(download.promise)
  await start()
  // 99.6 would round to 100, but the display stops at 99 until the download has been found good.
  state = { ...state, downloadProgress: 0.996 }
  act(() => stateChanged())
  expect(shown()).toBe('正在下载99%')
  download.resolve(bundle(5, 4))
  await pass()
  // One millisecond short of the pause after completion: at 619 ms nothing has restarted, at 620
  // ms the restart begins.
  await pass(619)
  expect([shown(), client.reload.mock.calls.length]).toEqual(['下载完成100%', 0])
  await pass(1)
  // Stays below the reload deadline of 5000 ms, so the screen still says that it restarts, and a
  // second call would be counted.
  await pass(4000)
  expect([shown(), client.reload.mock.calls.length]).toEqual(['正在重启…', 1])
})

it.each([
  {
    why: 'the running release is enough',
    // Release 5 is newer, but the minimum 3 equals the running release, so nothing is required.
    prepare: () => client.check.mockResolvedValue(bundle(5, 3)),
    ends: 'application',
  },
  {
    why: 'the check takes too long',
    // After 3 seconds the check is given up; no minimum is known then, and the application opens.
    prepare: () => client.check.mockImplementation(never),
    ends: 'application',
  },
  {
    why: 'the demand is for another runtime',
    prepare: () => client.check.mockResolvedValue(bundle(5, 4, '1.1')),
    ends: 'application',
  },
  {
    why: 'what was fetched is too old',
    // The fetch succeeds, yet release 3 doesn't reach the minimum 4 and counts as a failure.
    prepare: () => client.fetch.mockResolvedValue(bundle(3, 0)),
    ends: '更新中断',
  },
  {
    why: 'the download never ends',
    prepare: () => client.fetch.mockImplementation(never),
    ends: '更新中断',
  },
  { why: 'the restart never comes', prepare: () => {}, ends: '更新中断' },
  {
    why: 'the system can not restart',
    prepare: () => client.reload.mockRejectedValue({ code: 'ERR_UPDATES_RELOAD' }),
    ends: '请重新打开应用',
  },
  {
    why: 'this is an emergency launch',
    prepare: () => Object.assign(updates, { isEmergencyLaunch: true }),
    ends: '请重新打开应用',
  },
])('ends on "$ends" when $why', async ({ prepare, ends }) => {
  prepare()
  await start()
  // Just long enough for the longest case, the download deadline of 90 seconds.
  await pass(90_000)
  expect(shown()).toContain(ends)
})

it('goes on by itself when the network is back, and by a press after another failure', async () => {
  // The network goes down before the error is thrown, so the failure is shown as being offline.
  // The next one happens online and needs the button.
  client.fetch.mockImplementationOnce(async () => {
    simulateNetwork({ type: 'NONE', isConnected: false })
    throw new Error('Connection lost.')
  })
  client.fetch.mockRejectedValueOnce(new Error('Bad signature.'))
  await start()
  expect(shown()).toContain('未连接网络')
  act(() => void simulateNetwork({ type: 'WIFI', isConnected: true }))
  await pass()
  fireEvent.click(screen.getByRole('button', { name: '重试' }))
  await pass()
  expect(shown()).toBe('下载完成100%')
})

it('does not look again for a minimum that the server has named during the first look', async () => {
  // Answers after a second with undefined, so the first look is still running when the demand
  // arrives.
  client.check.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 1000)))
  await start()
  decide({ kind: 't1_blocking', minRelease: 2, targetRelease: 5, activeRuntime: RUNTIME })
  await pass(1000)
  expect([shown(), client.check.mock.calls.length]).toEqual(['application', 1])
})

it('looks once for each minimum that the server names, also when the policy goes on naming it', async () => {
  // With no manifest offered, the minimum can only come from the policy. Release 3 satisfies 2 but
  // not 4, so only the last demand leads to a download.
  client.check.mockResolvedValue(undefined)
  await start()
  const demand = (minRelease: number) =>
    decide({ kind: 't1_blocking', minRelease, targetRelease: 5, activeRuntime: RUNTIME })
  demand(2)
  expect(shown()).toBe('检查更新…')
  await pass()
  demand(2)
  expect([shown(), client.check.mock.calls.length]).toEqual(['application', 2])
  demand(4)
  await pass()
  expect(shown()).toBe('下载完成100%')
})

it('fetches each newer release once, in the background', async () => {
  client.check.mockResolvedValue(bundle(7, 0))
  await start()
  // The state never gets a downloaded bundle, so a second look for 7 would fetch again. Two
  // fetches for three decisions show that the repeated target was passed over.
  for (const targetRelease of [7, 7, 8]) {
    decide({ kind: 't0_silent', targetRelease, activeRuntime: RUNTIME })
    await pass()
  }
  expect([shown(), client.fetch.mock.calls.length]).toEqual(['application', 2])
})

// Covers a release of 0, a fraction, a minimum above its release, a missing minimum, a release
// given as text and a negative minimum.
it.each([
  [0, 0],
  [2.5, 0],
  [4, 5],
  [4, undefined],
  ['4', 0],
  [4, -1],
])('takes release %j with minimum %j for no record', (release, minimum) => {
  expect(otaPolicy(bundle(release, minimum), RUNTIME)).toBeUndefined()
})
