// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { player } from '@/platform/clip-preparation/index.node'
import { useCourseSoundCue } from './useCourseSoundCue'

it('plays only the last cue that waits for its sounds, and none once it is disabled', async () => {
  const { result, rerender } = renderHook(useCourseSoundCue, { initialProps: true })
  // Both cues are sent before the sounds are prepared. 'milestone' replaces the waiting request,
  // so 'next' finds itself outdated and stays silent.
  await act(async () => {
    result.current('next')
    result.current('milestone')
  })
  // This cue is still waiting when the hook is disabled: the cleanup drops it and releases the
  // owner. The 'next' after it isn't even prepared.
  result.current('today')
  rerender(false)
  await act(async () => result.current('next'))
  expect([player.sounds, player.soundOwners.size]).toEqual([['milestone'], 0])
})
