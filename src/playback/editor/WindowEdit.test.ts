// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { PlaybackWindowConflictError } from '@/lib/actions/playbackWindow'
import type { PlaybackWindow } from '@/lib/actions/playbackWindow'
import { WindowEdit } from './WindowEdit'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** In a view of 800 points the window's start stands at 350, its end at 450, and time 0 at 250. */
function open() {
  const felt: string[] = []
  const host = {
    startMs: 2000,
    endMs: 4000,
    durationMs: 8000,
    viewWidth: 800,
    haptics: { capture: () => ({ emit: (kind: string) => felt.push(kind) > 0 }) },
    onPreview: vi.fn(),
    onPause: vi.fn(),
    onCommit: vi.fn(),
    onClose: vi.fn(),
  }
  const edit = new WindowEdit(host)
  const drag = (from: number, ...points: number[]) => {
    edit.touchDown(from)
    for (const x of points) edit.touchMove(x)
    edit.release()
  }
  return { edit, drag, felt, state: edit.store.getSnapshot, ...host }
}

it.each([
  { why: 'the start line grabs the start', path: [350, 325], window: [1500, 4000], scrollMs: 1500 },
  { why: 'an ear keeps its distance', path: [465, 515], window: [2000, 5000], scrollMs: 5000 },
  { why: 'beside the ear it scrolls', path: [329, 279], window: [2000, 4000], scrollMs: 4000 },
  { why: 'the start stops before the end', path: [350, 600], window: [3980, 4000], scrollMs: 3980 },
  { why: 'the end stops with the media', path: [450, 700], window: [2000, 8000], scrollMs: 8000 },
])('$why', ({ path: [from, to], window: [startMs, endMs], scrollMs }) => {
  const { drag, state } = open()
  drag(from!, to!)
  expect(state()).toMatchObject({ window: { startMs, endMs }, scrollMs })
})

it('is felt once each time that a handle runs into a limit', () => {
  const { drag, felt } = open()
  drag(350, 240, 200, 300, 240)
  expect(felt).toEqual(['boundary', 'boundary'])
})

it('previews only after 20 ms of travel, and always at the release', () => {
  const { drag, onPreview } = open()
  drag(350, 340, 340.5, 341, 341.5)
  expect(onPreview.mock.calls.map(([, , at]) => at)).toEqual([1800, 1820, 1830])
})

it('runs the timeline under a handle that is held near the edge', () => {
  const { edit, state } = open()
  edit.touchDown(450)
  edit.touchMove(790)
  vi.advanceTimersToNextFrame()
  expect(state().scrollMs).toBeCloseTo(3000 + 446.7, 0)
  edit.endDrag()
  vi.advanceTimersToNextFrame()
  expect(state().scrollMs).toBeCloseTo(3000 + 446.7, 0)
})

it('keeps the handles through a conflict, and saves next against the server’s window', async () => {
  const { edit, drag, state, onCommit, onPreview } = open()
  await edit.save()
  drag(350, 325)
  const current = { startMs: 100, endMs: 900 } as PlaybackWindow
  onCommit.mockRejectedValueOnce(new PlaybackWindowConflictError(current))
  await edit.save()
  expect(state()).toMatchObject({ showsFailure: true, error: '无法保存片段范围，请重试。' })
  expect(onPreview).toHaveBeenLastCalledWith(100, 900, 100)
  await edit.save()
  expect(state()).toMatchObject({ showsFailure: false, error: null, saved: true })
  expect(onCommit.mock.calls).toEqual([
    [1500, 4000, 2000, 4000],
    [1500, 4000, 100, 900],
  ])
})

it('closes only once the saved window plays again', async () => {
  const { edit, drag, state, onPreview, onClose } = open()
  drag(350, 325)
  onPreview.mockRejectedValueOnce(new Error('No player'))
  await edit.restore({ thenClose: true })
  expect([state().error, onClose.mock.calls.length]).toEqual(['播放失败，请重试。', 0])
  await edit.restore({ thenClose: true })
  expect([state().window.startMs, onClose.mock.calls.length]).toEqual([2000, 1])
})
