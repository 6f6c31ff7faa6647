// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react'
import type { VideoPlayer } from 'expo-video'
import { useState } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { PhoneSurface } from './PhoneSurface'

const shown = vi.hoisted(() => ({ show: (_player: VideoPlayer) => {} }))
vi.mock('expo-video', () => ({
  /** Tells of a first frame only of the player that it was made with. */
  VideoView: ({ player }: { player: { name: string } }) => useState(player.name)[0],
}))
vi.mock('./LoopedVideo', () => ({
  LoopedVideo: class {
    constructor(_configuration: object, _events: object, show: typeof shown.show) {
      shown.show = show
    }
    control() {}
    close() {}
  },
}))
afterEach(cleanup)

it('gives each player a view of its own', () => {
  render(
    <PhoneSurface
      configuration={{
        uri: 'https://media.test/clip',
        startMs: 0,
        loop: false,
        foregroundTop: 0,
        foregroundHeight: 1,
        sourceBottomCrop: 0,
      }}
      contentRevealed
      active
      paused={false}
      playbackRate={1}
    />,
  )
  for (const name of ['first', 'second']) act(() => shown.show({ name } as never))
  expect(screen.getByText('second')).toBeTruthy()
})
