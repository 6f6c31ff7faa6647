// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { breakRunningAnimation, simulateAnimations } from '@/platform/animated-artwork/index.node'
import { RiveArtwork } from './AnimatedArtwork'

beforeEach(() => vi.useFakeTimers())
afterEach(cleanup)

const settle = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms))
const poster = () => screen.queryByAltText('')

function show(playing = true) {
  const heard: string[] = []
  const artwork = (playing: boolean) => (
    <RiveArtwork
      source={1}
      poster={2}
      playing={playing}
      durationMs={1200}
      onPlay={() => heard.push('play')}
      onFinish={() => heard.push('finish')}
    />
  )
  const { rerender } = render(artwork(playing))
  return { heard, turn: (playing: boolean) => rerender(artwork(playing)) }
}

it('gives way to the animation once it runs, and finishes that long after', async () => {
  simulateAnimations('plays')
  const { heard } = show()
  expect(poster()).not.toBeNull()
  await settle()
  expect(poster()).toBeNull()
  await settle(1199)
  expect(heard).toEqual(['play'])
  await settle(1)
  expect(heard).toEqual(['play', 'finish'])
})

it.each(['file is broken', 'view fails', "can't start"] as const)(
  'keeps the poster and finishes at once when the %s',
  async (outcome) => {
    simulateAnimations(outcome)
    const { heard } = show()
    await settle()
    expect(heard).toEqual(['finish'])
    expect(poster()).not.toBeNull()
    expect(screen.queryByTestId('animation-Preview')).toBeNull()
  },
)

it('forgets a run that is switched off, and starts over when it is switched on again', async () => {
  simulateAnimations('plays')
  const { heard, turn } = show()
  await settle()
  turn(false)
  expect(poster()).not.toBeNull()
  await settle(5000)
  expect(heard).toEqual(['play'])
  turn(true)
  expect(poster()).not.toBeNull()
  await settle()
  await settle(1200)
  expect(heard).toEqual(['play', 'play', 'finish'])
})

it('shows the poster again when a running animation breaks, and finishes once', async () => {
  simulateAnimations('plays')
  const { heard } = show()
  await settle()
  act(breakRunningAnimation)
  expect(poster()).not.toBeNull()
  await settle(5000)
  expect(heard).toEqual(['play', 'finish'])
})
