// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { t } from '@/i18n/translator'
import { fonts } from '@/platform/fonts'
import { shortTranscript, unanalysedTranscript } from './sampleTranscripts.fixture'
import { SubtitlePanel, type SubtitlePanelProps } from './SubtitlePanel'
import { useSubtitlePlayback } from './useSubtitlePlayback'

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

const panel = (props: Partial<SubtitlePanelProps>) => (
  <SubtitlePanel transcript={shortTranscript} mode="bilingual" {...props} />
)
const typeSize = () => parseFloat(screen.getByText('今日').style.fontSize)

// This page lays nothing out, so the content is said to be five times as high as its type is large.
it.each([
  { room: 131, size: 24, why: 'one point too many is only rounding' },
  { room: 130, size: 22, why: 'the next tier fits' },
  { room: 110, size: 20, why: 'two steps are needed' },
  { room: 90, size: 18, overflows: true, why: 'nothing fits' },
])('settles at $size when $why', ({ room, size, overflows = false }) => {
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockImplementation(function (
    this: HTMLElement,
  ) {
    return this.querySelector('[data-testid="subtitle-card"]') ? room : 5 * typeSize()
  })
  const { rerender } = render(panel({ autoFit: true, onExpand: () => {} }))
  expect(typeSize()).toBe(size)
  expect(screen.queryByLabelText(t('展开完整字幕')) !== null).toBe(overflows)

  room = 500
  rerender(panel({ autoFit: true, mode: 'target' }))
  expect(typeSize()).toBe(24)
})

it('settles in a frame that shrinks with its content, as over a portrait clip', () => {
  const contentHeight = () => 10 * typeSize()
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockImplementation(function (
    this: HTMLElement,
  ) {
    const card = this.querySelector<HTMLElement>('[data-testid="subtitle-card"]')
    if (!card) return contentHeight()
    return Math.min(230, contentHeight() + 2 * parseFloat(card.style.paddingTop))
  })
  render(panel({ autoFit: true }))
  expect(typeSize()).toBe(20)
})

it.each([
  { transcript: shortTranscript, tappable: ['今日', 'は', '寿司', 'を', '食べ', 'た'] },
  { transcript: unanalysedTranscript, tappable: ['寿司', '食べた'] },
])('lets $tappable be tapped, and says first where it stands now', ({ transcript, tappable }) => {
  const heard: unknown[] = []
  const onFrameChange: SubtitlePanelProps['onFrameChange'] = (frame) => heard.push(frame?.y)
  render(panel({ transcript, onFrameChange, onSelect: ({ literal }) => heard.push(literal) }))
  const buttons = screen.getAllByRole('button')
  expect(buttons.map((button) => button.getAttribute('aria-label'))).toEqual(tappable)

  screen.getByTestId('subtitle-card').getBoundingClientRect = () => new DOMRect(0, 400, 300, 80)
  fireEvent.click(buttons.at(-1)!)
  expect(heard).toEqual([400, '食べた'])
})

/** In type sizes: the packaged Japanese face below its baseline, and its highest sign above it. */
const FACE = { below: 0.288, sign: 0.872 }

it.each([
  { what: 'an analysed sentence', transcript: shortTranscript },
  { what: 'another sentence', transcript: unanalysedTranscript },
])('draws the signs of $what whole on an iPhone, in the same room', ({ transcript }) => {
  const linesOf = ({ container, unmount }: ReturnType<typeof render>) => {
    const lines = [...container.querySelectorAll<HTMLElement>('[lang="ja"]')].map(({ style }) => {
      const { fontSize, lineHeight, marginTop, marginBottom } = style
      const lengths = [fontSize, lineHeight, marginTop, marginBottom]
      const [size = 0, height = 0, ...margins] = lengths.map((length) => parseFloat(length) || 0)
      // In a low line, the room below the baseline stays, and the view cuts off what stands out above.
      const isCut = height < (FACE.below + FACE.sign) * size
      return { isCut, room: margins.reduce((sum, margin) => sum + margin, height).toFixed(1) }
    })
    unmount()
    return lines
  }
  const inBrowser = linesOf(render(panel({ transcript })))
  fonts.japanese = 'Noto Sans JP'
  onTestFinished(() => void delete fonts.japanese)
  expect(linesOf(render(panel({ transcript })))).toEqual(
    inBrowser.map(({ room }) => ({ isCut: false, room })),
  )
})

it('has no frame without a subtitle', () => {
  const onFrameChange = vi.fn()
  render(panel({ mode: 'none', onFrameChange }))
  expect(onFrameChange).toHaveBeenLastCalledWith(null)
})

it('tells of the sounding words only when they change, and starts empty for another clip', () => {
  const initialProps = { scope: 'one', transcript: shortTranscript }
  const { result, rerender } = renderHook(useSubtitlePlayback, { initialProps })
  const store = result.current
  const heard: unknown[] = []
  store.subscribe(() => heard.push(store.getSnapshot()))
  act(() => [100, 1500, 1600, 1900].forEach(store.onPosition))
  rerender({ ...initialProps, scope: 'two' })
  store.onPosition(100)
  expect(heard).toEqual([['7:8:2:0:0'], ['7:8:2:0:1']])
  expect(result.current.getSnapshot()).toEqual([])
})
