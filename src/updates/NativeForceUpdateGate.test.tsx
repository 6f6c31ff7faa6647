// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setInterfaceLanguage } from '@/i18n/translator'
import { unknownSchemes } from '@/platform/links/index.node'
import { NativeForceUpdateGate } from './NativeForceUpdateGate'
import { getNativeUpdateSnapshot, handleHttp426UpgradeRequired } from './nativeUpdateStore'

const metrics = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
}
/**
 * The stubbed `fetch` reads this variable at each call, so a check gets the policy that is set at
 * that moment.
 */
let policy = {}
const buttons = () => screen.getAllByRole('button').map(({ ariaLabel }) => ariaLabel)
/**
 * The asynchronous `act` lets the promises that a press starts, such as opening or copying the
 * link, settle before the next look at the screen.
 */
const press = (name: string) =>
  act(async () => fireEvent.click(screen.getByRole('button', { name })))

beforeEach(async () => {
  // The buttons are found by their English labels, so the language has to be set before rendering.
  setInterfaceLanguage('en')
  policy = { latestVersion: '1.4.0', minSupportedVersion: '1.0.0' }
  vi.stubGlobal('fetch', async () => Response.json(policy))
  render(
    <SafeAreaProvider initialMetrics={metrics}>
      <NativeForceUpdateGate>the application</NativeForceUpdateGate>
    </SafeAreaProvider>,
  )
  // A test forces its update only once the store has a finished check behind it.
  await waitFor(() => expect(getNativeUpdateSnapshot().checkedOnce).toBe(true))
})
afterEach(() => {
  cleanup()
  // The set belongs to the module and outlives a test. Left filled, it would make links fail to
  // open in the next one.
  unknownSchemes.clear()
  vi.unstubAllGlobals()
})

it('takes the application away until a policy allows this version again', async () => {
  // The demand comes from a refused request, not from the policy: the stub goes on answering with
  // a minimum of 1.0.0.
  act(() =>
    handleHttp426UpgradeRequired({
      latestVersion: '2.0.0',
      updateUrl: 'https://pelto.test/app',
      forceMessage: { en: 'Too old.', 'zh-CN': '太旧了。' },
    }),
  )
  expect(screen.queryByText('the application')).toBeNull()
  expect(screen.getByText('Too old.')).toBeTruthy()

  // With the scheme unknown the page can't be opened, and only after that failed try does the copy
  // button appear.
  unknownSchemes.add('https:')
  await press('Download the latest version')
  expect(buttons()).toContain('Copy download link')
  await press('Copy download link')
  expect(buttons()).toContain('Link copied')

  // The new check reads the stubbed policy, which permits this version, and the gate gives way to
  // its children.
  await press('Check again')
  await waitFor(() => expect(screen.getByText('the application')).toBeTruthy())
})

// An answer without details has no address, so the update and copy buttons are both left out.
// Checking again remains the only way on.
it('offers nothing but another look when there is no page to go to', () => {
  act(() => handleHttp426UpgradeRequired({}))
  expect(buttons()).toEqual(['Check again'])
})
