// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { setInterfaceLanguage } from '@/i18n/translator'
import { Phone } from '@/ui/phone.fixture'
import { projectStreakCelebration } from '@/learning/streak/projectStreakCelebration'
import { addProductObserver } from '@/lib/reporting/productEvents'
import { sampleStreak } from '../profile.fixture'
import { monthGrid, type MonthCell } from './monthGrid'
import { StreakCard } from './StreakCard'
import { streakCelebrationCopy } from './streakCelebrationCopy'
import { StreakDetail } from './StreakDetail'

beforeEach(() => setInterfaceLanguage('zh-CN'))
afterEach(cleanup)

const SIGNS = {
  'today-lit': '@',
  today: '?',
  lit: '#',
  carried: '+',
  missed: 'o',
  future: '.',
  blank: '_',
}
const drawn = ({ mark, joinsLeft, joinsRight }: MonthCell) =>
  (joinsLeft ? '=' : ' ') + SIGNS[mark] + (joinsRight ? '=' : ' ')

it('joins a run within its rows and with the month before, but not with the one after', () => {
  const days = ['07-25', '07-31', '08-01', '08-02', '08-03', '08-31', '09-01'].map(
    (day) => `2026-${day}`,
  )
  const rows = (month: string) =>
    monthGrid(month, { today: '2026-09-01', days, current: 2, longest: 4 }).map((week) =>
      week.map(drawn).join(''),
    )
  const missed = ' o '.repeat(7)
  expect(rows('2026-08')).toEqual([
    ' _  _  _  _  _  +==# ',
    ' #==#  o  o  o  o  o ',
    missed,
    missed,
    missed,
    ' o  #  _  _  _  _  _ ',
  ])
  expect(rows('2026-09')[0]).toBe(' _  +==@  .  .  .  . ')
  expect(rows('2026-02')).toEqual([missed, missed, missed, missed])
})

it('turns back past the new year but not ahead, and reports the first count once', () => {
  const viewed = vi.fn()
  onTestFinished(addProductObserver(({ name, properties }) => viewed(name, properties)))
  const page = (current?: number) => (
    <StreakDetail
      data={current ? sampleStreak(current) : null}
      error
      onBack={() => {}}
      onRetry={() => {}}
    />
  )
  const { rerender } = render(page(), { wrapper: Phone })
  screen.getByText('读取失败，点击重试')
  rerender(page(2))
  rerender(page(3))
  expect(viewed.mock.calls).toEqual([['streak_viewed', { days: 2 }]])

  fireEvent.click(screen.getByLabelText('下个月'))
  screen.getByText('2026 年 9 月')
  for (let turn = 0; turn < 9; turn += 1) fireEvent.click(screen.getByLabelText('上个月'))
  screen.getByText('2025 年 12 月')
})

it('shows the week on a card that has failed to renew it, and retries on a press', () => {
  const [onPress, onRetry] = [vi.fn(), vi.fn()]
  render(<StreakCard data={sampleStreak(0)} error onPress={onPress} onRetry={onRetry} />)
  expect(screen.getByLabelText('2026-09-06 已完成').textContent).toBe('日✓')
  expect(screen.getByLabelText('2026-09-09 今天尚未完成').textContent).toBe('三9')
  fireEvent.click(screen.getByText('连续学习 0 天'))
  expect([onPress.mock.calls.length, onRetry.mock.calls.length]).toEqual([0, 1])
})

it.each([
  [1, '开启每日学习的新习惯！', '每天回来，让学习成为日常。', '我要坚持 3 天'],
  [2, '连续学习 2 天', null, '明天继续学习'],
  [7, '整整一周，每天都有新收获！', null, '我要坚持 14 天'],
  [30, '坚持学习，完成一个月！', '为这段时间的坚持与成长，庆祝一下。', '再坚持一个月'],
  [90, '连续学习 90 天', '为这段时间的坚持与成长，庆祝一下。', '再坚持一个月'],
])('has words for day %i', (day, title, message, action) => {
  expect(streakCelebrationCopy(projectStreakCelebration(sampleStreak(day))!)).toEqual({
    title,
    message,
    action,
  })
})
