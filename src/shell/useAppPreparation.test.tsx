// @vitest-environment jsdom
import { renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { setFaultSink } from '@/lib/telemetry/monitoring'
import { keyValue } from '@/platform/key-value'
import { useAppPreparation } from './useAppPreparation'

afterEach(() => {
  setFaultSink(undefined)
  vi.restoreAllMocks()
})

it('starts the application although the installation could not be checked, and reports it once', async () => {
  const report = vi.fn()
  setFaultSink(report)
  const error = new TypeError('storage is full')
  vi.spyOn(keyValue, 'getItem').mockRejectedValue(error)
  const { result, rerender } = renderHook(useAppPreparation)
  expect(result.current).toBe(false)
  await waitFor(() => expect(result.current).toBe(true))
  rerender()
  expect(report.mock.calls).toEqual([
    [
      {
        domain: 'auth',
        code: 'installation_reconcile_failed',
        error,
        fingerprint: ['auth', 'installation_reconcile_failed', 'TypeError'],
      },
    ],
  ])
})
