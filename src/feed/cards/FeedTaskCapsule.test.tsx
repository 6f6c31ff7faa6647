// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { PortalHost } from 'heroui-native/portal'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { dailyGoalSteps, reviewCapSteps } from './capsule/dayPlan'
import { ringCelebration } from './capsule/ringCelebration'
import { sampleLesson } from './cards.fixture'
import { FeedTaskCapsule } from './FeedTaskCapsule'
import type { FeedTaskCapsuleProps } from './FeedTaskCapsule'

type Props = Partial<FeedTaskCapsuleProps>

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

function show(props: Props) {
  const page = (changes: Props) => (
    <>
      <FeedTaskCapsule activeMode="learn" {...props} {...changes} />
      <PortalHost />
    </>
  )
  const { rerender, unmount } = render(page({}))
  return { change: (changes: Props) => rerender(page(changes)), unmount }
}

const capsule = () => screen.getByTestId('feed-task-capsule')
const press = (id: string) => fireEvent.click(screen.getByTestId(id))
const textOf = (id: string) => screen.getByTestId(id).textContent
const isOpen = () => screen.queryByTestId('feed-control-sheet') !== null

describe('the header', () => {
  it.each<[Props, string]>([
    [{ current: 3 }, '今日剩 7 词'],
    [{ current: 3, label: 'N5' }, 'N5 剩 7 词'],
    [{ current: 10 }, '今日已达标'],
    [{ current: 3, newWordsLeft: 4 }, '今日剩 4 词'],
    [{ current: 6, newWordsLeft: 0 }, '已刷完'],
    [{ current: 10, newWordsLeft: 0 }, '今日已达标'],
    [{ current: 11, label: 'N5' }, 'N5 已刷 11 词'],
    [{ current: 12, total: 0 }, '今日剩 0 词'],
    [{ activeMode: 'review', total: 0 }, '今日剩 1 词'],
    [{ activeMode: 'review', current: 6, total: 6 }, '已清零'],
    [{ lessonContext: sampleLesson, current: 8, total: 8 }, '已刷完'],
  ])('says of %j: %s', (props, label) => {
    show(props)
    expect(capsule().getAttribute('aria-label')).toBe(label)
  })

  it('rolls the old number away for a new step, and not for one that was there at first', () => {
    const { change } = show({ current: 3, transition: { seq: 4, from: 2, to: 3, kind: 'advance' } })
    expect(capsule().textContent).toBe('今日剩7词')
    change({ current: 4, transition: { seq: 5, from: 3, to: 4, kind: 'advance' } })
    expect(capsule().textContent).toBe('今日剩766词')
  })

  it('plays no step that came while it was out of view, then or later', () => {
    const { change } = show({ current: 3, animate: false })
    const step: Props = { current: 4, transition: { seq: 1, from: 3, to: 4, kind: 'advance' } }
    change(step)
    expect(capsule().textContent).toBe('今日剩6词')
    change({ ...step, animate: true })
    expect(capsule().textContent).toBe('今日剩6词')
  })

  it.each([
    { seq: 2, from: 3, to: 4, current: 4, celebration: 'advance' },
    { seq: 2, from: 9, to: 10, current: 10, celebration: 'goal' },
    { seq: 2, from: 10, to: 11, current: 11, celebration: 'over goal' },
    { seq: 1, from: 3, to: 4, current: 4, celebration: null },
    { seq: 2, from: 3, to: 4, current: 5, celebration: null },
    { seq: 2, from: 4, to: 4, current: 4, celebration: null },
  ])('celebrates step $seq, $from to $to at $current, with $celebration', (row) => {
    const ring = { seenSeq: 1, current: row.current, total: 10 }
    expect(ringCelebration({ ...row, kind: 'advance' }, ring)).toBe(row.celebration)
  })
})

describe('the sheet', () => {
  it('hides with its screen, comes back with it, and is closed by a new reset key', () => {
    const reports: boolean[] = []
    const { change, unmount } = show({ onOverlayVisibilityChange: (open) => reports.push(open) })
    press('feed-task-capsule')
    change({ visible: false })
    expect(isOpen()).toBe(false)
    change({})
    expect(isOpen()).toBe(true)
    change({ resetKey: 1 })
    expect(isOpen()).toBe(false)
    press('feed-task-capsule')
    unmount()
    expect(reports).toEqual([true, false, true, false, true, false])
  })

  it('opens when it is asked to, once its screen is seen', () => {
    vi.useFakeTimers()
    const { change } = show({ forceOpenNonce: 1, visible: false })
    act(() => void vi.advanceTimersByTime(500))
    change({ visible: true })
    expect(isOpen()).toBe(false)
    act(() => void vi.advanceTimersByTime(100))
    expect(isOpen()).toBe(true)
  })

  it.each([
    [0, 0, '到期复习0暂无到期今日暂无到期词', '继续学新词', []],
    [30, 5, '到期复习15词待复共 30 词到期', '开始复习 · 15 词', [['review']]],
    [30, 20, '到期复习20上限已清剩余 10 词顺延', '继续复习 · 剩 10 词', [['review']]],
    [8, 8, '到期复习8已清零今日已复 8 词', '继续学新词', []],
  ])('with %i due and %i reviewed', (reviewDueTotal, reviewDone, card, action, calls) => {
    const onSelectMode = vi.fn()
    show({ reviewDueTotal, reviewDone, onSelectMode })
    press('feed-task-capsule')
    expect(textOf('feed-plan-review-card')).toBe(card)
    fireEvent.click(screen.getByRole('button', { name: action }))
    expect([isOpen(), onSelectMode.mock.calls]).toEqual([false, calls])
  })

  it('names no goal of ten words to whoever wants no new ones', () => {
    show({ total: 0, dailyGoal: 0, newWordsLeft: 0 })
    press('feed-task-capsule')
    expect(textOf('feed-plan-learn-card')).toBe('学新词0已刷完今日目标 0 词')
  })

  it('shows the old value of a stepper until the host passes the new one', () => {
    const onChangeReviewCap = vi.fn()
    const { change } = show({ reviewCap: 50, onChangeReviewCap })
    press('feed-task-capsule')
    press('feed-review-cap-increment')
    expect(textOf('feed-review-cap-value')).toBe('50 词')
    change({ reviewCap: null })
    press('feed-review-cap-increment')
    expect(textOf('feed-review-cap-value')).toBe('不限')
    expect(onChangeReviewCap.mock.calls).toEqual([[null]])
  })

  it.each([
    [dailyGoalSteps, 12, 10, 15],
    [dailyGoalSteps, 3, undefined, 5],
    [dailyGoalSteps, 60, 50, undefined],
    [reviewCapSteps, 15, 10, 30],
    [reviewCapSteps, 5, undefined, 20],
    [reviewCapSteps, 60, 50, undefined],
  ])('%o steps from %i to %s or %s', (steps, value, lower, higher) => {
    expect(steps(value)).toEqual({ lower, higher })
  })
})
