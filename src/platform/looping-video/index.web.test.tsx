// @vitest-environment jsdom
import { act, render } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { simulateAppState } from '../app-state/index.node'
import { LoopingVideo } from './index.web'

it('is silent while the learner is in another tab', () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause').mockReturnValue()
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue()
  render(<LoopingVideo source={1} muted volume={0} replayNonce={0} />)
  play.mockClear()
  act(() => simulateAppState('background'))
  expect([pause, play].map(({ mock }) => mock.calls.length)).toEqual([1, 0])
  act(() => simulateAppState('active'))
  expect(play).toHaveBeenCalledTimes(1)
})
