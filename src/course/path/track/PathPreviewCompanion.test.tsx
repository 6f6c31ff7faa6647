// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { PathPreviewCompanion } from './PathPreviewCompanion'
import { PATH_PREVIEW_SCENES } from './pathPreviewScenes'

// Stands in for the animation with the bare word for its `playing` flag, so that the test can read
// it as text.
vi.mock('@/ui/AnimatedArtwork', () => ({
  RiveArtwork: ({ playing }: { playing: boolean }) => (playing ? 'playing' : 'still'),
}))
// Unmounting comes first, so a pending timer is cleared while the fake clock is still in place.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

// `seen` holds three samples: just before the wait ends, at its end, and after leaving and
// returning. The hiragana scene has no duration, so it ignores the claim and plays again.
it.each([
  { script: 'hiragana', claimed: true, seen: ['still', 'playing', 'playing'] },
  { script: 'katakana', claimed: false, seen: ['still', 'playing', 'still'] },
  { script: 'katakana', claimed: true, seen: ['still', 'still', 'still'] },
])('the $script fox, claimed before: $claimed, is $seen', async ({ script, claimed, seen }) => {
  vi.useFakeTimers()
  const scene = PATH_PREVIEW_SCENES[`mivelo:alphabet:${script}`]!
  const companion = (active: boolean) => (
    <PathPreviewCompanion
      scene={scene}
      sectionId={script}
      active={active}
      complete={false}
      claimPlayback={() => !claimed}
    />
  )
  const { container, rerender } = render(companion(true))
  const after = async (ms: number) => {
    await act(() => vi.advanceTimersByTimeAsync(ms))
    return container.textContent
  }
  // The two steps pin the start to exactly 340 ms.
  const shown = [await after(339), await after(1)]
  rerender(companion(false))
  rerender(companion(true))
  expect([...shown, await after(340)]).toEqual(seen)
})
