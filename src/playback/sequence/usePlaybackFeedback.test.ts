// @vitest-environment jsdom
import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { t } from '@/i18n/translator'
import { setDeviceNetwork } from '@/lib/device/deviceEnvironment'
import type { PresentNotice } from '@/ui/toasts/statusNotice'
import { usePlaybackFeedback } from './usePlaybackFeedback'

/**
 * Labels of the notices on show; releasing a notice empties the list, so a withdrawal can be seen.
 */
let shown: string[]
const present: PresentNotice = ({ label }) => {
  shown.push(label)
  return () => void (shown = [])
}
// vi.mock is hoisted above the imports; `present` is read only when the hook is called, by which
// time it is set.
vi.mock('@/ui/toasts/statusToasts', () => ({ usePresentNotice: () => present }))

beforeEach(() => {
  shown = []
  vi.useFakeTimers()
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const initialProps = { clipId: 'one', active: true }

it('tells of a stall after five seconds without a network, until the learner moves on', () => {
  setDeviceNetwork('none', false)
  const { result, rerender } = renderHook(usePlaybackFeedback, { initialProps })
  result.current.onBufferingChange(true)
  vi.advanceTimersByTime(4900)
  // Giving up the intent to play cancels the first wait 100 ms before its end. The next stall
  // needs its own full five seconds.
  result.current.onPlaybackIntentChange(false)
  result.current.onBufferingChange(true)
  vi.advanceTimersByTime(4900)
  expect(shown).toEqual([])
  vi.advanceTimersByTime(100)
  expect(shown).toEqual([t('无法连接网络，请检查网络后重试。')])
  // Another clip ends the watch on the first one, which withdraws its notice.
  rerender({ ...initialProps, clipId: 'two' })
  expect(shown).toEqual([])
})

it("tells of a failure once, and only where the page doesn't", () => {
  const { result } = renderHook(usePlaybackFeedback, { initialProps })
  result.current.onPlaybackFailure(false)
  expect(shown).toEqual([])
  // Both calls ask for a notice, but the feedback policy turns down the repeated label.
  result.current.onPlaybackFailure()
  result.current.onPlaybackFailure()
  expect(shown).toEqual([t('无法播放视频。')])
})
