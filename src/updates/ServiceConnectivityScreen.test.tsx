// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { afterEach, expect, it, vi } from 'vitest'
import { setInterfaceLanguage } from '@/i18n/translator'
import { ServiceConnectivityScreen } from './ServiceConnectivityScreen'

/**
 * The provider holds its children back until it knows the insets, and jsdom measures no layout, so
 * the metrics are handed in for the first render.
 */
const wholeWindow = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
}
const wrapper = ({ children }: { children: ReactNode }) => (
  <SafeAreaProvider initialMetrics={wholeWindow}>{children}</SafeAreaProvider>
)

// The language lives outside the rendered tree and would carry over from the test that switches to
// English, while the first test finds its buttons by their Chinese names.
afterEach(() => {
  cleanup()
  setInterfaceLanguage('zh-CN')
})

it('offers one recheck at a time', () => {
  const onRecheck = vi.fn()
  const { rerender } = render(
    <ServiceConnectivityScreen checking={false} onRecheck={onRecheck} />,
    {
      wrapper,
    },
  )
  fireEvent.click(screen.getByRole('button', { name: '重新检测' }))
  rerender(<ServiceConnectivityScreen checking onRecheck={onRecheck} />)
  // This second press falls into a running check and must not be passed on, so the count below
  // stays at one.
  fireEvent.click(screen.getByRole('button', { name: '正在检测…' }))
  expect(screen.getByRole('progressbar', { hidden: true })).toBeTruthy()
  expect(onRecheck).toHaveBeenCalledOnce()
})

it('follows the interface language while it is shown', () => {
  render(<ServiceConnectivityScreen checking={false} onRecheck={() => {}} />, { wrapper })
  // No prop changes here, so new text proves that the screen itself listens to the translator.
  act(() => setInterfaceLanguage('en'))
  expect(screen.getByRole('heading').textContent).toBe('Cannot reach mivelo')
  expect(screen.getByRole('button', { name: 'Check again' })).toBeTruthy()
})
