// @vitest-environment jsdom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { useAppFonts } from './fonts'

vi.mock('@/platform/fonts', () => ({
  fonts: { load: () => Promise.reject(new Error('A damaged file')) },
}))

it('lets the application start without its typefaces when they can not be had', async () => {
  const { result } = renderHook(useAppFonts)
  expect(result.current).toBe(false)
  await waitFor(() => expect(result.current).toBe(true))
})
