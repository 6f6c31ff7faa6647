// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type * as Clipboard from '@/platform/clipboard/index.node'
import type * as Links from '@/platform/links/index.node'
import type * as Store from './nativeUpdateStore'
import type { useNativeUpdatePrompt as Hook } from './useNativeUpdatePrompt'

const POLICY = {
  latestVersion: '1.5.0',
  minSupportedVersion: '1.0.0',
  updateUrl: 'https://pelto.test/app',
  releaseNotes: { en: 'Better clips', 'zh-CN': '更好的视频' },
}

let store: typeof Store
let links: typeof Links
let clipboard: typeof Clipboard
let releaseStartup: () => void
let mountPrompt: () => ReturnType<typeof renderPrompt>
let prompt: ReturnType<typeof renderPrompt>
let policy: unknown

const renderPrompt = (hook: typeof Hook) =>
  renderHook(({ route }) => hook([route]), { initialProps: { route: 'index' } })
const shown = () => prompt.result.current
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const offer = async (changes: object = {}) => {
  policy = { ...POLICY, ...changes }
  await act(() => store.refreshNativeUpdate())
}

// Each test is a start of the application.
beforeEach(async () => {
  vi.useFakeTimers()
  vi.resetModules()
  vi.stubGlobal('fetch', async () => Response.json(policy))
  store = await import('./nativeUpdateStore')
  links = (await import('@/platform/links')) as unknown as typeof Links
  clipboard = (await import('@/platform/clipboard')) as unknown as typeof Clipboard
  releaseStartup = (await import('@/ui/startup/startup')).releaseStartup
  const { useNativeUpdatePrompt } = await import('./useNativeUpdatePrompt')
  mountPrompt = () => renderPrompt(useNativeUpdatePrompt)
  prompt = mountPrompt()
})
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it('waits under the start-up picture, also when the screens are mounted afresh meanwhile', async () => {
  await offer()
  await pass(800)
  prompt.unmount()
  prompt = mountPrompt()
  await pass(5000)
  expect(shown()).toBeNull()
  act(releaseStartup)
  expect(shown()).toMatchObject({ targetVersion: '1.5.0' })
})

it('comes by itself once, after a quiet moment outside of lessons', async () => {
  releaseStartup()
  await offer()
  await pass(799)
  prompt.rerender({ route: 'lesson' })
  await pass(5000)
  prompt.rerender({ route: 'index' })
  await pass(799)
  expect(shown()).toBeNull()
  await pass(1)
  expect(shown()).toMatchObject({ targetVersion: '1.5.0', hasUpdateUrl: true })

  prompt.rerender({ route: 'lesson' })
  expect(shown()).not.toBeNull() // what is open stays open
  act(() => shown()!.onDismiss())
  prompt.rerender({ route: 'index' })
  await offer({ latestVersion: '1.6.0' })
  await pass(5000)
  expect(shown()).toBeNull()
})

it('comes at once when asked for, and then leaves no trace', async () => {
  releaseStartup()
  await offer()
  await act(() => store.dismissSoftUpdate('1.5.0'))
  const { dismissal } = store.getNativeUpdateSnapshot()
  act(() => store.openSoftUpdateDialogFromSettings())
  expect(shown()).not.toBeNull()
  act(() => shown()!.onDismiss())
  expect(shown()).toBeNull()
  expect(store.getNativeUpdateSnapshot().dismissal).toBe(dismissal)
})

it('offers the address when the page does not open', async () => {
  releaseStartup()
  await offer()
  await pass(800)
  links.unknownSchemes.add('https:')
  await act(async () => shown()!.onUpdate())
  expect(shown()!.link).toBe('failed')
  await act(async () => shown()!.onCopyLink())
  expect([shown()!.link, clipboard.copiedTexts]).toEqual(['copied', [POLICY.updateUrl]])
})

it('leaves a forced update to the gate', async () => {
  releaseStartup()
  await offer({ minSupportedVersion: '1.5.0' })
  await pass(800)
  expect(shown()).toBeNull()
})
