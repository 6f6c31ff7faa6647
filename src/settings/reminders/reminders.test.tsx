// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state/index.node'
import {
  notificationCenter,
  resetNotificationCenter,
  tapNotification,
} from '@/platform/notifications/index.node'
import { buildStage0LocalSchedules } from './buildStage0LocalSchedules'
import { NotificationSettingsController } from './NotificationSettingsController'
import {
  DEFAULT_REMINDER_PREFERENCES as DEFAULTS,
  readReminderPreferences,
  reminderPreferences,
} from './reminderPreferences'
import { startReminderLifecycle } from './startReminderLifecycle'
import { useReminderPreferences } from './useReminderPreferences'

vi.mock('heroui-native/switch', () => ({ Switch: () => null }))
vi.stubEnv('TZ', 'America/New_York')

beforeEach(async () => {
  resetNotificationCenter()
  await reminderPreferences.reset().commit()
})
afterEach(cleanup)

describe('the plan', () => {
  const daily = (month: string, ...days: number[]) =>
    days.map((day) => `daily-2026-${month}-${String(day).padStart(2, '0')}`)
  const streakOnly = { dailyEnabled: false }

  it.each([
    {
      why: "today's time is to come",
      now: '2026-06-01T09:00',
      ids: daily('06', 1, 2, 3, 4, 5, 6, 7),
    },
    {
      why: 'it has passed, and in UTC it is tomorrow',
      now: '2026-06-01T23:00',
      ids: daily('06', 2, 3, 4, 5, 6, 7, 8),
    },
    {
      why: 'it is less than a minute away',
      now: '2026-06-01T19:59:30',
      ids: daily('06', 2, 3, 4, 5, 6, 7),
    },
    {
      why: 'only the streak is guarded',
      now: '2026-06-01T09:00',
      own: streakOnly,
      ids: ['streak-2026-06-01', 'streak-2026-06-02', 'winback-2026-06-03'],
    },
    {
      why: 'it is too late for the streak today',
      now: '2026-06-01T21:59:30',
      own: streakOnly,
      ids: ['streak-2026-06-02', 'winback-2026-06-03'],
    },
    {
      why: 'both are off',
      now: '2026-06-01T09:00',
      own: { ...streakOnly, streakEnabled: false },
      ids: [],
    },
  ])('is right when $why', ({ now, own, ids }) => {
    const plan = buildStage0LocalSchedules({ ...DEFAULTS, ...own }, Date.parse(now))
    expect(plan.map(({ id }) => id)).toEqual(ids.map((id) => `mivelo-${id}`))
  })

  it('keeps its time of day when the clocks are changed', () => {
    const plan = buildStage0LocalSchedules(DEFAULTS, Date.parse('2026-03-07T09:00'))
    expect(plan.slice(0, 2).map(({ fireAtMs }) => new Date(fireAtMs).toISOString())).toEqual([
      '2026-03-08T01:00:00.000Z',
      '2026-03-09T00:00:00.000Z',
    ])
  })

  // A phone's `Date` stays in New York then, and only `Intl` knows better.
  it.each([
    { timeZone: 'Asia/Tokyo', first: ['2026-03-28T11:00', '2026-03-29T11:00'] },
    { timeZone: 'Europe/Berlin', first: ['2026-03-28T19:00', '2026-03-29T18:00'] },
  ])('goes by the clock of $timeZone after a journey', ({ timeZone, first }) => {
    const { DateTimeFormat } = Intl
    const format = vi.spyOn(Intl, 'DateTimeFormat').mockImplementation(function (locales, options) {
      return new DateTimeFormat(locales, { timeZone, ...options })
    })
    onTestFinished(() => format.mockRestore())
    const plan = buildStage0LocalSchedules(DEFAULTS, Date.parse('2026-03-28T03:00Z'))
    expect(plan.slice(0, 2).map(({ id, fireAtMs }) => [id, fireAtMs])).toEqual([
      ['mivelo-daily-2026-03-28', Date.parse(`${first[0]}Z`)],
      ['mivelo-daily-2026-03-29', Date.parse(`${first[1]}Z`)],
    ])
  })
})

it('reads each unusable field as its default', () => {
  const stored = {
    version: 2,
    dailyEnabled: false,
    dailyTime: ' 08:30',
    streakEnabled: 0,
    lastLearnedWord: ' ',
    more: 1,
  }
  expect(readReminderPreferences(stored)).toEqual({ ...DEFAULTS, dailyEnabled: false })
})

const kinds = () => [...new Set(notificationCenter.scheduled.map(({ data }) => data.kind))]

it('asks for the permission only when a switch goes on, and steps through the times', async () => {
  await reminderPreferences.set({ ...DEFAULTS, dailyTime: '22:00' }).commit()
  render(<NotificationSettingsController onBack={() => {}} />, { wrapper: SafeAreaProvider })
  fireEvent.click(await screen.findByText('22:00'))
  await screen.findByText('08:30')
  const daily = screen.getByRole('switch', { name: '每日复习' })
  fireEvent.click(daily)
  await expect.poll(() => daily.getAttribute('aria-checked')).toBe('false')
  expect(notificationCenter.timesAsked).toBe(0)
  fireEvent.click(daily)
  await expect.poll(kinds).toEqual(['daily-clip-word'])
  expect(notificationCenter).toMatchObject({ timesAsked: 1, channels: ['mivelo-reminders'] })
})

it('keeps every stored choice through changes that come at once, and schedules the last', async () => {
  const { result } = renderHook(useReminderPreferences)
  const { update, requestPermissionAndSync } = result.current
  await act(() => requestPermissionAndSync({ dailyTime: '12:30', streakEnabled: true }))
  await act(() => Promise.all([update({ lastLearnedWord: '猫' }), update({ dailyEnabled: false })]))
  expect(result.current.value).toMatchObject({
    primerSeen: true,
    dailyTime: '12:30',
    lastLearnedWord: '猫',
    dailyEnabled: false,
  })
  expect(kinds()).not.toContain('daily-clip-word')
  expect(notificationCenter.scheduled.at(-1)).toMatchObject({
    title: '复习「猫」',
    data: { route: '/clips' },
  })
})

it('plans anew on each return, cancels without the permission, and follows only its own routes', async () => {
  notificationCenter.permission = { granted: true, canAskAgain: false }
  await reminderPreferences.set({ ...DEFAULTS, primerSeen: true }).commit()
  const opened: string[] = []
  const stop = startReminderLifecycle((route) => opened.push(route))
  await expect.poll(kinds).toEqual(['daily-clip-word'])

  notificationCenter.permission = { granted: false, canAskAgain: false }
  simulateAppState('background')
  simulateAppState('active')
  await expect.poll(kinds).toEqual([])

  for (const route of ['/settings', 'clips', 7, '/clips']) tapNotification({ route })
  stop()
  tapNotification({ route: '/clips' })
  expect(opened).toEqual(['/clips'])
})

it('goes on reminding whoever turned reminders on in the settings, after the planned week', async () => {
  vi.useFakeTimers({ now: Date.parse('2026-06-01T09:00'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { result } = renderHook(useReminderPreferences)
  await act(() => result.current.update({ dailyEnabled: true }, { requestPermission: true }))
  vi.setSystemTime(Date.parse('2026-06-09T09:00'))
  onTestFinished(startReminderLifecycle(() => {}))
  const isToCome = ({ fireAtMs }: { fireAtMs: number }) => fireAtMs > Date.now()
  await expect.poll(() => notificationCenter.scheduled.some(isToCome)).toBe(true)
})

it('shows no reminder as on to a learner who was never asked', async () => {
  render(<NotificationSettingsController onBack={() => {}} />, { wrapper: SafeAreaProvider })
  const switches = () =>
    screen.getAllByRole('switch').map((each) => each.getAttribute('aria-checked'))
  await expect.poll(switches).toEqual(['false', 'false'])
  fireEvent.click(screen.getByRole('switch', { name: '连胜提醒' }))
  await expect.poll(switches).toEqual(['false', 'true'])
  await expect.poll(kinds).toContain('winback-48h')
  expect(kinds()).not.toContain('daily-clip-word')
})

it('says so when the phone allows no reminders, until it does', async () => {
  notificationCenter.permission = { granted: false, canAskAgain: false }
  await reminderPreferences.set(DEFAULTS).commit()
  render(<NotificationSettingsController onBack={() => {}} />, { wrapper: SafeAreaProvider })
  await screen.findByText(/手机尚未允许/)
  notificationCenter.permission = { granted: true, canAskAgain: false }
  act(() => simulateAppState('active'))
  await expect.poll(() => screen.queryByText(/手机尚未允许/)).toBeNull()
})
