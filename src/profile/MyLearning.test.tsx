// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { setInterfaceLanguage } from '@/i18n/translator'
import { Phone } from '@/ui/phone.fixture'
import { MyLearning, type MyLearningProps } from './MyLearning'
import {
  emptyGrowth,
  forecastOf,
  MINUTE,
  newLearner,
  sampleBook,
  sampleStudyTime,
  seasonedLearner,
  TODAY,
} from './profile.fixture'

// The tests look for labels and texts in Chinese.
beforeEach(() => setInterfaceLanguage('zh-CN'))
// The time zone stubbed by a test below must not reach the tests after it.
afterEach(() => {
  cleanup()
  vi.unstubAllEnvs()
})

/**
 * Renders a new learner's page with some props replaced, and returns a way to change it later.
 * Each change is laid over the first props, not over the change before, so a value that should
 * last has to be given again.
 */
function show(first: Partial<MyLearningProps>) {
  const base = newLearner()
  const { rerender } = render(<MyLearning {...base} {...first} />, { wrapper: Phone })
  return (next: Partial<MyLearningProps>) => rerender(<MyLearning {...base} {...first} {...next} />)
}
// By label and by text: looking for a role takes seconds among the cells of the heat map.
const press = (label: string | RegExp) => fireEvent.click(screen.getByLabelText(label))
const pressText = (text: string) => fireEvent.click(screen.getByText(text))
/**
 * Reads the streak, the study time and the mastered words, in this order, as they are told to a
 * screen reader.
 */
const figures = () =>
  ['连续学习', '累计学习', '已掌握'].map((label) =>
    screen.getByLabelText(label).getAttribute('aria-valuetext'),
  )

describe('the figures', () => {
  it('tell a zero from what is unknown, and unfold the split even without a total', () => {
    // The new learner's streak is a known 0, while the total is null and becomes a dash. No
    // lessons at all still count as 0 minutes, unlike the unknown video time.
    show({
      masteredToday: 3,
      studyTime: { ...sampleStudyTime([]), videoMs: null, totalMs: null },
      growth: null,
    })
    expect(figures()).toEqual(['0 天', '—', '0 词，+3'])
    press('累计学习')
    expect(screen.getByText('课程').parentElement!.parentElement!.textContent).toBe(
      '课程0 分钟视频—',
    )
  })

  it('show a guest nothing, and each asks to sign in', () => {
    const [onSignIn, onRefreshSaved] = [vi.fn(), vi.fn()]
    // The learner's figures are all passed in, so the dashes come from onSignIn being there and
    // not from missing data.
    show({ ...seasonedLearner(), onSignIn, onRefreshSaved })
    expect(figures()).toEqual(['—', '—', '—'])
    for (const label of ['连续学习', '累计学习', '已掌握', '登录或注册']) press(label)
    pressText('收藏')
    // The panel of the first tab stays mounted beside that of the saved clips, which makes two.
    // The four calls are the three figures and the first panel; opening the tab adds none and
    // reads no clips.
    expect(screen.getAllByText('登录后查看')).toHaveLength(2)
    expect([onSignIn.mock.calls.length, onRefreshSaved.mock.calls.length]).toEqual([4, 0])
  })
})

// A blank name falls back to 学. Leading space is skipped, and 𠮷 takes two UTF-16 units, so cutting
// the name after one unit would tear it.
it.each([
  ['  ', '学'],
  [' 𠮷田', '𠮷'],
])('draws the avatar of "%s" with %s', (name, initial) => {
  show({ name, growth: null })
  expect(screen.queryByText(initial)).not.toBeNull()
})

describe('the growth', () => {
  it('tells what a chosen day brought, on the right date at the far end of the world', () => {
    // This zone is 14 hours ahead of UTC. Midnight there still falls on the day before in UTC, so
    // a day converted through UTC would show the wrong date.
    vi.stubEnv('TZ', 'Pacific/Kiritimati')
    const dailyFacts = [{ day: TODAY, studyMs: 90 * MINUTE, newWords: 5, reviewedWords: 12 }]
    show({ growth: emptyGrowth({ dailyFacts, activeDaysAll: ['2026-09-08'] }) })
    const detail = () => screen.queryByText(/^9\/\d+ · /)?.textContent
    // The 9th has facts, the 8th is merely listed as active, and the 7th has neither. Pressing the
    // 7th again closes its detail, and the 10th, still to come, opens none.
    const details = ['09 活跃', '08 活跃', '07 未学习', '07 未学习', '10 未学习'].map((cell) => {
      press(`2026-09-${cell}`)
      return detail()
    })
    expect(details).toEqual([
      '9/9 · 1 小时 30 分 · +5词 · 复12',
      '9/8 · 已达标',
      '9/7 · 休息',
      undefined,
      undefined,
    ])
  })

  it('draws tiers that have words, three books, and the forecast to the scale of its peak', () => {
    // The fourth book is there to be left out, and 99.6 and 33.3 to be rounded.
    const books = [99.6, 33.3, 0, 50].map((percent) => sampleBook(`${percent}`, percent))
    const memory = { mastered: 5, solid: 0, consolidating: 3, fresh: 0 }
    show({
      growth: emptyGrowth({ memory, books, forecastByDay: forecastOf([0, 3, 0, 12, 12, 1, 0]) }),
    })
    expect(screen.getByTestId('memory-tiers').children).toHaveLength(2)
    expect(screen.getAllByText(/%$/).map((text) => text.textContent)).toEqual(['100%', '33%', '0%'])
    expect(screen.queryByText('开始学习')).toBeNull()
    pressText('7 天内待复 28')
    const heights = screen.getAllByTestId('forecast-bar').map(({ style }) => parseInt(style.height))
    // The peak of 12 gets 96, which makes 8 for each word: 3 becomes 24 and 1 becomes 8. A day
    // without words keeps a stub of 4.
    expect(heights).toEqual([4, 24, 4, 96, 96, 8, 4])
  })

  it('keeps the week under the notice when it has failed, and reads out a day', () => {
    const onRefreshStudyTime = vi.fn()
    show({ ...seasonedLearner(), growth: null, studyTimeError: true, onRefreshStudyTime })
    pressText('重试')
    expect(onRefreshStudyTime).toHaveBeenCalledOnce()
    expect(screen.getByLabelText(/9月10日.*尚未到来$/)).toHaveProperty('disabled', true)
    // The query throws when nothing matches, so it is the check itself: even less than a minute is
    // read out, with the day marked as done.
    screen.getByLabelText(/9月7日.*, 不足 1 分钟, 已完成$/)
    press(/9月8日/)
    expect(screen.getByText('课程').parentElement!.parentElement!.textContent).toBe(
      '课程15 分钟视频30 分钟',
    )
    press('关闭')
    // Closing leaves the day pressed, and its label gives the 45 minutes that the 15 and 30 above
    // add up to.
    expect(screen.getByLabelText(/9月8日.*45 分钟/).getAttribute('aria-pressed')).toBe('true')
  })
})

describe('the saved clips', () => {
  const clip = (id: string, posterUrl = `https://media.test/${id}`) => ({
    id,
    title: id,
    detail: '',
    posterUrl,
  })
  const posterOf = (id: string) => screen.getByLabelText(id).querySelector('img')

  it('are read again at each visit, and placeholders win over an error', () => {
    const onRefreshSaved = vi.fn()
    const change = show({ growth: null, savedLoading: true, savedError: true, onRefreshSaved })
    // Pressing the tab that is already open is no new visit, so three presses on the saved clips
    // read them twice.
    for (const tab of ['成长', '收藏', '收藏', '成长', '收藏']) pressText(tab)
    expect(onRefreshSaved).toHaveBeenCalledTimes(2)
    expect(screen.getByLabelText('正在加载收藏').children).toHaveLength(6)
    const said = () =>
      screen.queryAllByText(/^(无法加载收藏|还没有收藏)/).map((text) => text.textContent)
    // The error is already set here, but it isn't told while the placeholders stand.
    expect(said()).toEqual([])
    change({ savedLoading: false })
    expect(said()).toEqual(['无法加载收藏，请重试。'])
    change({ savedLoading: false, savedError: false })
    expect(said()).toEqual(['还没有收藏 Clip。'])
  })

  it('ask again only for a poster that failed or moved', () => {
    const [onOpenClip, onRefreshSaved] = [vi.fn(), vi.fn()]
    const change = show({
      growth: null,
      saved: [clip('good'), clip('bad')],
      onOpenClip,
      onRefreshSaved,
    })
    pressText('收藏')
    const good = posterOf('good')!
    fireEvent.load(good)
    // The revision rises before the poster fails, so the failure belongs to revision 1 and only a
    // later one tries it again.
    change({ savedRevision: 1 })
    fireEvent.error(posterOf('bad')!)
    pressText('重新加载封面')
    // One refresh comes from opening the tab and one from the reload button. That button lies on a
    // clip, and pressing it must not open the clip as well.
    expect([onRefreshSaved.mock.calls.length, onOpenClip.mock.calls.length]).toEqual([2, 0])
    expect(posterOf('bad')).toBeNull()

    change({ savedRevision: 2 })
    expect(posterOf('bad')).not.toBeNull()
    // Compares the element itself: a poster that has loaded must not be mounted anew when the
    // revision rises.
    expect(posterOf('good')).toBe(good)
    // The revision stays at 2, so the new address alone has to bring the new poster.
    change({ savedRevision: 2, saved: [clip('good', 'https://media.test/new')] })
    expect(posterOf('good')!.src).toBe('https://media.test/new')
  })
})
