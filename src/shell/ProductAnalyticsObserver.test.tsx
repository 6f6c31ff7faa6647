// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setAnalyticsConsent } from '@/lib/reporting/productAnalytics'
import { addProductObserver } from '@/lib/reporting/productEvents'
import { simulateAppState } from '@/platform/app-state'
import { ProductAnalyticsObserver } from './ProductAnalyticsObserver'

vi.hoisted(() => void (process.env.EXPO_PUBLIC_ANALYTICS_KEY = 'key'))

let seen: string[] = []
let stop = () => {}

beforeEach(() => {
  stop = addProductObserver(({ name, properties }) =>
    seen.push([name, properties.screen].filter(Boolean).join(' ')),
  )
  act(() => setAnalyticsConsent(true))
})
afterEach(() => {
  cleanup()
  stop()
  simulateAppState('active')
})

const take = () => {
  const events = seen
  seen = []
  return events
}

it('records each opening of the application and each screen once', () => {
  const { rerender } = render(<ProductAnalyticsObserver route="home" />)
  expect(take()).toEqual(['app_opened', 'screen_viewed home'])
  rerender(<ProductAnalyticsObserver route="lesson" />)
  act(() => simulateAppState('inactive'))
  act(() => simulateAppState('active'))
  expect(take()).toEqual(['screen_viewed lesson'])
  act(() => simulateAppState('background'))
  rerender(<ProductAnalyticsObserver route="settings" />)
  expect(take()).toEqual([])
  act(() => simulateAppState('active'))
  expect(take()).toEqual(['app_opened', 'screen_viewed settings'])
})

it('notes nothing without consent, and begins anew with it', () => {
  const { rerender } = render(<ProductAnalyticsObserver route="home" />)
  take()
  act(() => setAnalyticsConsent(false))
  rerender(<ProductAnalyticsObserver route="lesson" />)
  expect(take()).toEqual([])
  act(() => setAnalyticsConsent(true))
  expect(take()).toEqual(['app_opened', 'screen_viewed lesson'])
})
