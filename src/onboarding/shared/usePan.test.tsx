// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { View } from 'react-native'
import { expect, it, vi } from 'vitest'
import { pass, setUpShowcase } from '@/onboarding/showcase.fixture'
import { usePan, type Pan } from './usePan'

setUpShowcase()

const nothing = () => {}

function Card({ onRelease }: { onRelease(pan: Pan): void }) {
  const listeners = { onGrant: nothing, onMove: nothing, onTerminate: nothing, onRelease }
  return <View testID="card" {...usePan({ atStart: true, after: 0 }, listeners)} />
}

it.each([
  { why: 'is lifted in flight', restMs: 16, throws: true },
  { why: 'has come to rest', restMs: 200, throws: false },
])('a finger that $why throws: $throws', async ({ restMs, throws }) => {
  const onRelease = vi.fn<(pan: Pan) => void>()
  render(<Card onRelease={onRelease} />)
  const card = screen.getByTestId('card')
  fireEvent.mouseDown(card, { clientX: 0, buttons: 1 })
  for (const clientX of [40, 80]) {
    await pass(16)
    fireEvent.mouseMove(card, { clientX, buttons: 1 })
  }
  await pass(restMs)
  fireEvent.mouseUp(card, { clientX: 80 })
  const { dx, vx } = onRelease.mock.lastCall![0]
  expect([dx, vx > 0]).toEqual([80, throws])
})
