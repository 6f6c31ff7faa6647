// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { describe, expect, it, vi } from 'vitest'
import { hold, pass, press, setUpShowcase, wrapper } from '@/onboarding/showcase.fixture'
import { loopingVideos } from '@/platform/looping-video/index.node'
import { simulateReducedMotion } from '@/platform/reduced-motion/index.node'
import { launchDeckSlots } from './launchDeckSlots'
import { launchGeometry } from './launchGeometry'
import * as stage from './LaunchKineticFlipStage'
import { MagicOnboardingLaunch } from './MagicOnboardingLaunch'
import { LAUNCH_SHOWCASE } from './showcase'
import { axisOf, swipeOf } from './swipes'

const cues = setUpShowcase()
const geometry = launchGeometry({ width: 350, height: 492 })

async function open() {
  render(<MagicOnboardingLaunch onStart={() => {}} onLoginExisting={() => {}} />, { wrapper })
  await pass(0)
}

/** The word in front, and the voice whose dot is lit. */
const place = () => [
  LAUNCH_SHOWCASE.findIndex(
    ({ word }) => word === screen.getByTestId('launch-active-word').textContent,
  ),
  screen.getAllByTestId(/launch-theater-scene/).findIndex((dot) => dot.ariaPressed === 'true'),
]
const card = () => screen.getByTestId('launch-flip-card')

it('goes through the voices and the words by itself, until it is touched', async () => {
  await open()
  await pass(3800)
  for (const next of [
    [0, 0],
    [0, 1],
    [0, 2],
    [1, 0],
  ]) {
    expect(place()).toEqual(next)
    if (next[0] === 0) await pass(3900)
  }
  expect(loopingVideos()).toMatchObject([
    { source: LAUNCH_SHOWCASE[1]!.clips[0]!.video, volume: 0 },
  ])
  press('launch-theater-scene-0')
  await pass(5000)
  expect(place()).toEqual([1, 0])
  expect(cues).toEqual(['tick'])
})

it('stays where it is while a mouse holds the card', async () => {
  await open()
  const release = await hold(card(), { x: -30 })
  await pass(4000)
  release()
  await pass(600)
  expect(place()).toEqual([0, 0])
})

it.each([
  { why: 'left', x: -37, to: [0, 1] },
  { why: 'right', x: 37, to: [0, 2] },
  { why: 'up', y: -41, to: [1, 0] },
  { why: 'down', y: 41, to: [2, 0] },
  { why: 'not far enough to the left', x: -36, to: [0, 0] },
  { why: 'not far enough up', y: -40, to: [0, 0] },
])('comes to $to after a drag $why', async ({ to, ...way }) => {
  await open()
  const release = await hold(card(), way)
  release()
  await pass(100)
  press('launch-flip-card') // too soon after the drag to count
  await pass(600)
  expect(place()).toEqual(to)
  expect(loopingVideos()).toMatchObject([{ source: LAUNCH_SHOWCASE[to[0]!]!.clips[to[1]!]!.video }])
})

it('goes on from where the finger let go, and renders only the deck on the way', async () => {
  const page = vi.spyOn(stage, 'LaunchKineticFlipStage')
  await open()
  page.mockClear()
  const release = await hold(card(), { x: -200 })
  expect(loopingVideos()).toEqual([])
  release()
  expect(place()).toEqual([0, 1])
  await pass(300)
  expect(loopingVideos()).toHaveLength(1)
  expect(page).toHaveBeenCalledTimes(1)
})

it('starts the clip again when its sound is turned on, and not when it is turned off', async () => {
  await open()
  const [{ instance } = {}] = loopingVideos()
  press('launch-sound-toggle')
  expect(loopingVideos()).toMatchObject([{ instance, muted: false, volume: 0.88, replayNonce: 1 }])
  press('launch-sound-toggle')
  expect(loopingVideos()).toMatchObject([{ instance, muted: true, volume: 0, replayNonce: 1 }])
})

it('with reduced motion stands still, plays nothing and moves at once when pressed', async () => {
  simulateReducedMotion(true)
  await open()
  await pass(4500)
  expect(place()).toEqual([0, 0])
  press('launch-scroll-word')
  press('launch-flip-card')
  expect(place()).toEqual([1, 1])
  await pass(100)
  expect(loopingVideos()).toEqual([])
})

describe('the deck', () => {
  it('takes the direction of a flick from its way, not from its speed', () => {
    const flick = { dx: 20, dy: 0, vx: -0.5, vy: 0 }
    expect(swipeOf('horizontal', flick, geometry)).toEqual({ dir: -1, carried: 20 / 346 })
    expect([axisOf({ dx: 12, dy: 12 }), axisOf({ dx: 12, dy: 13 })]).toEqual([
      'horizontal',
      'vertical',
    ])
  })

  it.each([1, -1] as const)(
    'ends a move of %i with the front cards where they then rest',
    (dir) => {
      const [from, to] = [
        { wordIndex: 0, sceneIndex: 2 },
        { wordIndex: dir, sceneIndex: 0 },
      ]
      const transition = { from, to, dir, axis: 'vertical', progress: 1 } as const
      const seen = (motion: Parameters<typeof launchDeckSlots>[1]) =>
        launchDeckSlots(to, motion, geometry)
          .filter(({ cardOpacity }) => cardOpacity > 0)
          .map(({ entry, ty, cardScale, isFront }) => [entry.word, ty + 0, cardScale, isFront])
      const rest = seen({ drag: null, transition: null })
      expect(rest.map(([, ty]) => ty)).toEqual([45, 23, 0])
      expect(seen({ drag: null, transition })).toEqual(rest)
    },
  )
})
