// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setInterfaceLanguage } from '@/i18n/translator'
import { getNativeUpdateSnapshot, refreshNativeUpdate } from './nativeUpdateStore'
import { useSettingsUpdateCheck } from './useSettingsUpdateCheck'

// The scripted client of over-the-air updates: browsers and Node.js have none.
const script = vi.hoisted(() => {
  const state = {
    available: undefined,
    downloaded: undefined,
    isPending: false,
    downloadProgress: 0,
  }
  return {
    state,
    enabled: true,
    isEmergencyLaunch: false,
    manifest: null,
    check: vi.fn<() => Promise<object | undefined>>(),
    fetch: vi.fn<() => Promise<object | undefined>>(),
    reload: vi.fn<() => Promise<void>>(),
    getState: () => state,
    subscribe: () => () => {},
  }
})
vi.mock('@/platform/updates', () => ({ updates: script }))

const VERSION = '1.4.0 (57)'
let policy: object | undefined
let row: { current: ReturnType<typeof useSettingsUpdateCheck> }
const press = () => act(async () => row.current!.onPress())
const shown = () => [row.current!.value, row.current!.tone, row.current!.error]

beforeEach(() => {
  setInterfaceLanguage('en')
  script.enabled = true
  script.isEmergencyLaunch = script.state.isPending = false
  script.check.mockReset().mockResolvedValue(undefined)
  script.fetch.mockReset().mockResolvedValue({})
  policy = { latestVersion: '1.4.0', minSupportedVersion: '1.0.0' }
  vi.stubGlobal('fetch', async () => {
    if (!policy) throw new TypeError('fetch failed')
    return Response.json(policy)
  })
})
const open = async () => {
  await refreshNativeUpdate()
  row = renderHook(useSettingsUpdateCheck).result
}
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

it('leads to the dialog when a check finds a newer version', async () => {
  await open()
  expect(shown()).toEqual([`${VERSION} · Up to date`, 'default', null])
  policy = { ...policy, latestVersion: '1.5.0', latestNativeBuild: 61 }
  await press()
  expect(shown()).toEqual(['1.5.0 (61) available', 'highlight', null])
  await press()
  expect(getNativeUpdateSnapshot().manualDialogOpen).toBe(true)
})

it('fails only when nobody could be asked', async () => {
  await open()
  policy = undefined
  await press()
  expect(row.current!.error).toBeNull()
  script.check.mockRejectedValue(new Error('offline'))
  await press()
  expect(shown()).toEqual([VERSION, 'default', expect.stringContaining('check')])
})

it.each([
  { failure: { code: 'ERR_UPDATES_RELOAD' }, says: 'Close the app' },
  { failure: new Error('offline'), says: 'connection' },
])('says what helps when the new content does not start: $says', async ({ failure, says }) => {
  script.state.isPending = true
  script.reload.mockRejectedValue(failure)
  await open()
  await press()
  expect(shown()).toEqual([expect.any(String), 'ready', expect.stringContaining(says)])
})
