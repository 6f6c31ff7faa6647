// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { analyticsConsent, setAnalyticsConsent } from '@/lib/reporting/productAnalytics'
import { ProductAnalyticsPreference } from './AnalyticsConsentRow'

vi.hoisted(() => void (process.env.EXPO_PUBLIC_ANALYTICS_KEY = 'key'))

// Its animations need the application's own compiler. The row is the switch; this one only shows it.
vi.mock('heroui-native/switch', () => ({ Switch: () => null }))

afterEach(cleanup)

it('can be changed once the stored answer is known', () => {
  render(<ProductAnalyticsPreference />)
  const row = () => screen.getByRole('switch', { name: '分享使用数据' })
  const looks = () => [row().getAttribute('aria-checked'), row().getAttribute('aria-disabled')]
  expect(looks()).toEqual(['false', 'true'])
  act(() => setAnalyticsConsent(true))
  expect(looks()).toEqual(['true', null])
  fireEvent.click(row())
  expect([analyticsConsent(), ...looks()]).toEqual([false, 'false', null])
})
