import { expect, it } from 'vitest'
import { speedAt, withSample } from './dragSpeed'
import type { DragSample } from './dragSpeed'

it.each([
  { why: 'with a touch in each frame', every: 16, rests: 0, speed: 0.5 },
  { why: 'with few touches', every: 60, rests: 0, speed: 0.5 },
  {
    why: 'with touches that are further apart than its last moments',
    every: 150,
    rests: 0,
    speed: 0.5,
  },
  { why: 'that rests before it leaves', every: 16, rests: 200, speed: 0 },
])('knows the speed of a finger $why', ({ every, rests, speed }) => {
  let samples: DragSample[] = [{ distance: 0, time: 0 }]
  let time = 0
  // It is slow at first, which doesn't count any more.
  for (let distance = 0; distance < 200;) {
    time += every
    distance += every * (distance < 20 ? 0.1 : 0.5)
    samples = withSample(samples, { distance, time })
  }
  expect(speedAt(time + rests, samples)).toBeCloseTo(speed)
})
