import { t } from '@/i18n/translator'
import { deviceClock } from '@/lib/deviceClock'
import { parseReminderTime, type ReminderPreferences } from './reminderPreferences'

export type LocalSchedule = {
  id: string
  kind: keyof typeof ID_PREFIXES
  fireAtMs: number
  title: string
  body: string
  /** What a tap opens. */
  route: string
}

const ID_PREFIXES = {
  'daily-clip-word': 'mivelo-daily-',
  'streak-rescue': 'mivelo-streak-',
  'winback-48h': 'mivelo-winback-',
}
const LEAD_MS = 60_000
const HORIZON_DAYS = 7
const HORIZON_MS = HORIZON_DAYS * 86_400_000
const FALLBACK_WORD = 'やばい'

type Candidate = Pick<LocalSchedule, 'kind' | 'title' | 'body'> & { inDays: number; time: string }

/** The reminders of the coming week by the device's own clock: at most one a day, earliest first. */
export function buildStage0LocalSchedules(
  preferences: ReminderPreferences,
  now: number,
): LocalSchedule[] {
  const clock = deviceClock()
  const today = clock.read(now)
  const byDate = new Map<string, LocalSchedule>()
  for (const { inDays, time, ...reminder } of candidatesOf(preferences)) {
    const { hour, minute } = parseReminderTime(time)
    // In calendar days, so that a reminder keeps its time when the clocks are changed.
    const shown = new Date(today).setUTCHours(inDays * 24 + hour, minute, 0, 0)
    const date = new Date(shown).toISOString().slice(0, 10)
    const fireAtMs = clock.instantOf(shown)
    if (fireAtMs <= now + LEAD_MS || fireAtMs > now + HORIZON_MS || byDate.has(date)) continue
    byDate.set(date, {
      id: ID_PREFIXES[reminder.kind] + date,
      ...reminder,
      fireAtMs,
      route: '/clips',
    })
  }
  return [...byDate.values()].sort((left, right) => left.fireAtMs - right.fireAtMs)
}

/** The most important reminders first: for each day only the first one is kept. */
function* candidatesOf(preferences: ReminderPreferences): Generator<Candidate> {
  const { dailyEnabled, dailyTime: time, streakEnabled } = preferences
  const word = preferences.lastLearnedWord || FALLBACK_WORD
  if (dailyEnabled) {
    for (let inDays = 0; inDays <= HORIZON_DAYS; inDays += 1) {
      yield {
        kind: 'daily-clip-word',
        inDays,
        time,
        title: word,
        body: t('回听原声片段，巩固刚学的词。'),
      }
    }
  } else if (streakEnabled) {
    // Tomorrow too, since whoever forgets the day doesn't open the application. After it no streak is left.
    for (const inDays of [0, 1]) {
      yield {
        kind: 'streak-rescue',
        inDays,
        time: '22:00',
        title: t('连胜即将中断'),
        body: t('刷 1 条片段即可保住连胜。'),
      }
    }
  }
  if (dailyEnabled || streakEnabled) {
    yield {
      kind: 'winback-48h',
      inDays: 2,
      time: '19:30',
      title: t('复习「{{word}}」', { word }),
      body: t('换个片段再听一遍。'),
    }
  }
}
