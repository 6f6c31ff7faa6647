/*
 * Drives the deck physics without React or a real clock. A case builds a world, applies inputs to
 * it and steps it by a fixed frame time, often until it rests. Several cases then compare the
 * final poses with those of a newly made settled world, so the springs have to end exactly on
 * their slots.
 */
import { describe, expect, it } from 'vitest'
import {
  beginCardDrag,
  jumpToCardIndex,
  releaseCardDrag,
  triggerClaimDeck,
  triggerProgrammaticFlip,
  updateCardDrag,
} from './deckInput'
import { createDeckPhysicsWorld } from './deckWorld'
import type { DeckPhysicsWorld } from './deckWorld'
import { stepDeckPhysics } from './stepDeckPhysics'

const settled = (topIndex = 0) => createDeckPhysicsWorld(5, topIndex, 'settled')
/**
 * Leaves out phase, speeds, tilt, swing direction and sheen, so two decks count as equal when
 * their cards lie the same way.
 */
const poses = ({ bodies }: DeckPhysicsWorld) =>
  bodies.map(({ x, y, rotZ, scale, opacity, zIndex }) => ({ x, y, rotZ, scale, opacity, zIndex }))

/** Steps until the deck rests, or the time is up. */
function run(world: DeckPhysicsWorld, { frameMs = 16, untilMs = 3000 } = {}) {
  const frames = []
  for (let at = frameMs; at <= untilMs; at += frameMs) {
    frames.push({ at, ...stepDeckPhysics(world, frameMs / 1000) })
    // The frame that reports rest is kept. A last frame that is still active therefore means that
    // the time ran out.
    if (!frames.at(-1)!.isActive) break
  }
  return frames
}

describe('a release', () => {
  // A row overrides the defaults given in the test body. For the short and slow one, vx is 0.45 ·
  // 300 = 135, and vy is 0.35 · 2000 = 700, cut to 400. For the far one, a vx of 100 is too slow
  // to decide the side, so dx sends the card left, at the least fling speed.
  it.each([
    { why: 'a tap', dx: 7, vx: 900, durationMs: 260, result: 'flick', card: { vx: -1320 } },
    { why: 'too far for a tap', dx: 8, durationMs: 100, result: 'snap' },
    { why: 'too long for a tap', durationMs: 261, result: 'snap' },
    {
      why: 'short and slow',
      dx: 71,
      vx: 300,
      vy: 2000,
      result: 'snap',
      card: { vx: 135, vy: 400 },
    },
    { why: 'far', dx: -72, vx: 100, vy: -1200, result: 'flick', card: { vx: -1240, vy: -240 } },
    { why: 'fast', dx: 30, vx: 420, vy: 1000, result: 'flick', card: { vx: 1240, vy: 140 } },
    { why: 'on its way back', dx: 80, vx: -300, result: 'flick', card: { swingDir: -1 } },
    { why: 'very fast', dx: 30, vx: 2000, result: 'flick', card: { vx: 2000 } },
  ])('is a $result when it is $why', ({ result, card = {}, ...release }) => {
    const world = settled()
    beginCardDrag(world, 0)
    expect(
      releaseCardDrag(world, { dx: 0, vx: 0, vy: 0, dy: 0, durationMs: 500, ...release } as const),
    ).toBe(result)
    expect(world.bodies[0]).toMatchObject(card)
    expect(world.draggingCardIndex).toBeNull()
  })
})

it.each([8, 16, 200])('deals, fans once and comes to rest with frames of %i ms', (frameMs) => {
  const world = createDeckPhysicsWorld(5, 0, 'deal')
  const frames = run(world, { frameMs, untilMs: 10_000 })
  // A frame counts for at most 50 ms of the deal. Frames of 16 ms pass 210 ms on the 14th, at 224,
  // and frames of 200 ms on the 5th, at 1000.
  const fanAt = Math.ceil(210 / Math.min(frameMs, 50)) * frameMs
  expect(frames.filter(({ fanOpened }) => fanOpened)).toMatchObject([{ at: fanAt }])
  expect(frames.filter((frame) => frame.lifecycleChanged)).toMatchObject([{ lifecycle: 'ready' }])
  expect(frames.at(-1)!.isActive).toBe(false)
  expect(poses(world)).toEqual(poses(settled()))
})

it('moves a card with the speed that it has after the step', () => {
  const world = settled()
  world.bodies[0]!.x = 100
  stepDeckPhysics(world, 0.008)
  // The speed is updated before the position, so the first step from rest already moves the card:
  // 100 − 1.664 = 98.336. With the old speed of 0 it would still be at 100.
  expect(world.bodies[0]!.x).toBeCloseTo(100 - 260 * 100 * 0.008 ** 2)
})

it('draws the cards below after a held one, and stays active while it is held', () => {
  const world = settled()
  // A pivot this far out tests the clamp: 0.85 + 0.9 = 1.75 becomes 1.15.
  beginCardDrag(world, -3)
  updateCardDrag(world, { dx: 300, dy: 100, vx: 0 })
  expect(run(world).at(-1)!.isActive).toBe(true)
  const near = (value: number) => expect.closeTo(value, 2)
  expect(world.bodies[0]).toMatchObject({ x: near(300), y: near(16), rotZ: near(16.56) })
  // A drag of 300 pulls the next card all the way into the top slot.
  expect(world.bodies[1]).toMatchObject({ x: near(0), y: near(0), scale: near(1) })
})

it.each([-1, 1] as const)('hands the top on when a card thrown to %i is 312 out', (side) => {
  // Starting from the last card makes the hand-over wrap round to card 0.
  const world = settled(4)
  const thrown = world.bodies[4]!
  triggerProgrammaticFlip(world, side)
  expect(beginCardDrag(world, 0)).toBe(false)
  // Steps of 1 ms keep the overshoot small, so the card is caught just past the threshold.
  while (!stepDeckPhysics(world, 0.001).topIndexChanged) expect(side * thrown.x).toBeLessThan(312)
  expect(side * thrown.x).toBeCloseTo(312.5, 0)
  expect(thrown).toMatchObject({ phase: 'tuck-back', zIndex: 4 })
  expect(run(world).at(-1)!.isActive).toBe(false)
  expect(poses(world)).toEqual(poses(settled(0)))
})

it('jumps to any other card, also in the middle of a throw', () => {
  const world = settled()
  // Index 5 wraps to 0, which is on top already, and is refused. Further down, -1 wraps to 4.
  expect(jumpToCardIndex(world, 5)).toBe(false)
  triggerProgrammaticFlip(world)
  run(world, { untilMs: 50 })
  expect(jumpToCardIndex(world, -1)).toBe(true)
  expect(run(world).at(-1)!.isActive).toBe(false)
  expect(poses(world)).toEqual(poses(settled(4)))
})

it.each([100, 500, 3000])('goes through every stage of a claim begun after %i ms', (untilMs) => {
  const world = createDeckPhysicsWorld(5, 0, 'deal')
  run(world, { untilMs })
  expect(triggerClaimDeck(world)).toBe(true)
  const frames = run(world)
  // The claim has its own clock, so the stages come at the same times however far the deal had
  // got. No fan may open among them, even when the claim starts before the fan was due.
  expect(frames.filter((frame) => frame.lifecycleChanged || frame.fanOpened)).toMatchObject([
    { at: 272, lifecycle: 'claiming-lift' },
    { at: 624, lifecycle: 'claiming-settle' },
    { at: 832, lifecycle: 'claimed', isActive: false },
  ])
  // Depths 2 and below share one folded offset, and the hidden cards differ from the third in
  // scale and opacity.
  expect(world.bodies.map(({ y }) => y)).toEqual([0, 17, 33, 33, 33])
  expect(world.bodies.map(({ opacity }) => opacity)).toEqual([1, 1, 0.92, 0, 0])
  expect(triggerClaimDeck(world)).toBe(false)
})

it.each(['deal', 'claimed'] as const)(
  'refuses the finger and the dots in a world made to %s',
  (mode) => {
    const world = createDeckPhysicsWorld(5, 0, mode)
    const moves = [
      beginCardDrag(world, 0),
      triggerProgrammaticFlip(world),
      jumpToCardIndex(world, 2),
    ]
    // No card was picked up, so the move and the release must do nothing either. The comparison
    // with a new world covers every field.
    updateCardDrag(world, { dx: 90, dy: 0, vx: 0 })
    expect(moves).toEqual([false, false, false])
    expect(releaseCardDrag(world, { dx: 90, dy: 0, vx: 0, vy: 0, durationMs: 9 })).toBe('none')
    expect(world).toEqual(createDeckPhysicsWorld(5, 0, mode))
  },
)
