// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { batchInput, milestoneBook, roundResults } from './cards.fixture'
import { mascotStageSizes } from './closing/mascotStageSizes'
import { LearnBatchBoundaryCard } from './LearnBatchBoundaryCard'
import { RecallMilestoneCompletion } from './RecallMilestoneCompletion'

const onCueFeedback = vi.fn()
const onAction = vi.fn()
const cues = () => onCueFeedback.mock.calls.map(([cue]) => `${cue.sound} ${cue.haptic}`)
const textOf = (id: string) => screen.getByTestId(id).textContent
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.clearAllMocks()
})

describe('the end of a batch', () => {
  const page = (part: Parameters<typeof batchInput>[0], playEntryCue = true) => (
    <LearnBatchBoundaryCard
      input={batchInput(part)}
      {...{ playEntryCue, onAction, onCueFeedback }}
    />
  )

  it('counts up, and fills the watched share of its cells one by one', async () => {
    render(page({ batchSize: 12, batchCompletedCount: 7, batchSkippedCount: 5 }))
    const cells = screen.getByTestId('learn-boundary-cells')
    const filled = () => cells.querySelectorAll('.bg-action').length
    expect(textOf('learn-boundary-headline')).toBe('0 / 12')
    await pass(316)
    expect(filled()).toBe(1)
    await pass(400)
    expect([filled(), cells.childElementCount]).toEqual([6, 10])
    expect(textOf('learn-boundary-headline')).toBe('7 / 12')
    fireEvent.click(screen.getByTestId('learn-boundary-tertiary-replace_batch'))
    expect(onAction.mock.calls).toEqual([['replace_batch']])
  })

  it('takes a press for nothing else when the reviews become known meanwhile', () => {
    const { rerender } = render(page({ batchSkippedCount: 5, dueReviewCount: 0 }))
    const pressed = screen.getByText('换一组新词')
    rerender(page({ batchSkippedCount: 5, dueReviewCount: 1 }))
    fireEvent.click(pressed)
    expect(onAction.mock.calls).toEqual([])
  })

  it('takes no press while the reviews are counted, but for three seconds at most', async () => {
    const card = (reviewsKnown: boolean) => (
      <LearnBatchBoundaryCard input={{ ...batchInput({}), reviewsKnown }} onAction={onAction} />
    )
    const press = () => fireEvent.click(screen.getByText(/再学一组新词/))
    const { rerender, unmount } = render(card(false))
    press()
    expect(onAction).not.toHaveBeenCalled()
    rerender(card(true))
    press()
    expect(onAction).toHaveBeenCalledTimes(1)
    unmount()

    render(card(false))
    await pass(3000)
    press()
    expect(onAction).toHaveBeenCalledTimes(2)
  })

  it('shows how far the book has come', () => {
    render(page({}))
    expect(textOf('learn-boundary-card-1')).toContain(
      '已学 18 → 23 / 63已掌握10稳固5巩固0初识8 (+5)',
    )
  })

  it('counts the words of the batch as new also once a review has moved them up', () => {
    const reviewed = { consolidatingCount: 5, initialBefore: 0, initialAfter: 3 }
    render(page({ book: { ...batchInput({}).book, ...reviewed } }))
    expect(textOf('learn-boundary-card-1')).toContain(
      '已学 18 → 23 / 63已掌握10稳固5巩固5初识3 (+3)',
    )
  })

  it('names no size of the book that is only a guess', () => {
    render(page({ book: { ...batchInput({}).book, isTotalKnown: false } }))
    expect(textOf('learn-boundary-card-1')).toContain('已学 18 → 23 / —')
  })

  it('sounds when the learner arrives, and again only for new figures', () => {
    const { rerender } = render(page({}, false))
    expect(cues()).toEqual([])
    for (const arrived of [true, false, true]) rerender(page({}, arrived))
    expect(cues()).toEqual(['milestone success'])
    rerender(page({ todayNewCount: 20 }))
    expect(cues()).toEqual(['milestone success', 'next selection'])
  })

  it('lets the fox rest while nobody sees it', async () => {
    const card = (onScreen: boolean) => (
      <LearnBatchBoundaryCard input={batchInput({})} {...{ onScreen, onAction }} />
    )
    const moves = async () => {
      const { style } = screen.getByTestId('completion-mascot-artwork-wrap')
      const before = style.transform
      await pass(300)
      return style.transform !== before
    }
    const { rerender } = render(card(false))
    expect(await moves()).toBe(true)
    await pass(2000)
    expect(await moves()).toBe(false)
    rerender(card(true))
    await pass(50)
    expect(await moves()).toBe(true)
  })

  it('answers a swipe up of more than 28 points with a hint, for a while', async () => {
    render(page({}, false))
    const swipe = (by: number) => {
      const target = screen.getByTestId('learn-boundary-goal_complete')
      fireEvent.touchStart(target, { changedTouches: [{ identifier: 0, pageY: 300 }] })
      fireEvent.touchEnd(target, { changedTouches: [{ identifier: 0, pageY: 300 - by }] })
    }
    swipe(28)
    swipe(-90)
    expect(cues()).toEqual([])
    swipe(29)
    await pass(1899)
    expect(cues()).toEqual(['choice reject'])
    expect(textOf('learn-boundary-footer-cue')).toContain('已触底截停')
    await pass(1)
    expect(textOf('learn-boundary-footer-cue')).toContain('已到本轮末尾')
  })
})

describe('the end of a round of review', () => {
  const page = (counts: Parameters<typeof roundResults>[0], replayNonce = 0) => (
    <RecallMilestoneCompletion
      results={roundResults(counts)}
      book={milestoneBook}
      onRestart={onAction}
      {...{ replayNonce, onCueFeedback }}
    />
  )

  it.each([
    [{ graduated: 2, level_up: 3, relearn: 1 }, '+2新掌握词', 'perfect success'],
    [{ level_up: 4, relearn: 1 }, '+4阶梯晋级', 'milestone success'],
    [{ relearn: 3 }, '3本轮巩固', 'milestone success'],
  ])('sums %j up as %s, and sounds once', async (counts, headline, cue) => {
    const { rerender } = render(page(counts))
    await pass(600)
    rerender(page({ ...counts }))
    const figure = screen.getByTestId('recall-milestone-headline')
    expect([figure.parentElement?.textContent, cues()]).toEqual([headline, [cue]])
  })

  it('lists four of the missed words, until it is played again', () => {
    const { rerender } = render(page({ relearn: 6 }))
    fireEvent.click(screen.getByTestId('recall-milestone-mistakes-toggle'))
    expect(screen.getAllByText('water')).toHaveLength(4)
    expect(textOf('recall-milestone-card-1')).toContain('另有 2 词')
    rerender(page({ relearn: 6 }, 1))
    expect(screen.queryByText('water')).toBeNull()
  })
})

it('lays the shadows under the curious fox and its card', () => {
  expect(mascotStageSizes('curious', 148)).toMatchObject({
    artwork: 133,
    groundShadow: { width: 48, height: 10, bottom: 24, offset: -5 },
    cardShadow: { width: 32, height: 7, bottom: 15, offset: 25 },
  })
})
