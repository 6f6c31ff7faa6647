// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { speechSource } from '@/media/speech/speechSource'
import { playingSounds } from '@/platform/audio/index.node'
import { useRecallWordIntro, type RecallWordIntroInputs } from './useRecallWordIntro'

// A download can't be timed by a fake clock.
vi.mock('@/media/speech/speechSource', { spy: true })
const TOO_SLOW = '标准发音加载超时，已播原片'
const UNAVAILABLE = '标准发音暂不可用，已播原片'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

function showQuestion(fileAfterMs: number, first: Partial<RecallWordIntroInputs> = {}) {
  vi.mocked(speechSource).mockImplementation(
    () => new Promise((resolve) => setTimeout(resolve, fileAfterMs, 'file:///word.mp3')),
  )
  const inputs = {
    ...{ scope: 'task', active: true, moving: false, overlayOpen: false, hasError: false },
    autoPlayIntro: true,
    word: { identityId: 'idn_1', writtenForm: '猫', surface: '猫' },
  }
  const { result, rerender } = renderHook(
    (change: Partial<RecallWordIntroInputs>) => useRecallWordIntro({ ...inputs, ...change }),
    { initialProps: first },
  )
  const seen = () => ({ ...result.current, ...result.current.videoVisual })
  return { seen, rerender }
}

it('waits for the pager to rest, says that the word is loading, speaks it, and lets the clip go', async () => {
  const { seen, rerender } = showQuestion(300, { moving: true })
  await pass(1000)
  expect(seen()).toMatchObject({ videoPaused: true, targetSpeaking: false, loading: false })
  rerender({})
  await pass(250)
  expect(seen()).toMatchObject({ targetSpeaking: false, loading: true })
  await pass(50)
  expect(seen()).toMatchObject({ targetSpeaking: true, loading: false })
  act(playingSounds[0]!.onEnded)
  await pass(279)
  expect(seen().videoPaused).toBe(true)
  await pass(1)
  expect(seen()).toMatchObject({ videoPaused: false, notice: undefined })
})

it('gives up on a slow word, which stays silent when it comes, and waits longer when asked', async () => {
  const { seen } = showQuestion(5000)
  await pass(4500)
  expect(seen()).toMatchObject({ videoPaused: false, loading: false, notice: TOO_SLOW })
  await pass(2599)
  expect([seen().notice, playingSounds]).toEqual([TOO_SLOW, []])
  await pass(1)
  expect(seen().notice).toBeUndefined()

  act(seen().playWordOnce)
  await pass(5000)
  expect(playingSounds).toHaveLength(1)
  expect(vi.mocked(speechSource).mock.lastCall).toMatchObject([{ bypassBackoff: true }])
})

it.each([
  { why: 'fails', happen: () => act(async () => playingSounds[0]!.onError()) },
  { why: 'never ends', happen: () => pass(8000) },
])('plays the clip with a notice when the sound $why', async ({ happen }) => {
  const { seen } = showQuestion(0)
  await pass(0)
  await happen()
  expect(seen()).toMatchObject({ videoPaused: false, notice: UNAVAILABLE })
  expect(playingSounds).toEqual([])
})

it.each([
  { change: { moving: true }, again: false },
  { change: { overlayOpen: true }, again: false },
  { change: { hasError: true }, again: false },
  { change: { autoPlayIntro: false }, again: false },
  { change: { active: false }, again: true },
])('falls silent on $change, and speaks again afterwards: $again', async ({ change, again }) => {
  const { seen, rerender } = showQuestion(0)
  await pass(0)
  expect(playingSounds).toHaveLength(1)
  rerender(change)
  await pass(10_000)
  expect([playingSounds, seen().videoPaused, seen().notice]).toEqual([[], false, undefined])
  rerender({})
  await pass(0)
  expect(playingSounds).toHaveLength(again ? 1 : 0)
})
