import { appEnvironment } from '@/config/appEnvironment'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { asRecord, isWritten } from '@/lib/valueChecks'

/** One record for every account on the device. */
export type ReminderPreferences = Readonly<{
  version: 1
  dailyEnabled: boolean
  /** On the device's clock, such as "08:30". */
  dailyTime: string
  streakEnabled: boolean
  /** The learner said yes during onboarding. */
  primerSeen: boolean
  lastActiveAtMs: number | null
  lastLearnedWord: string | null
}>

export const DEFAULT_REMINDER_PREFERENCES: ReminderPreferences = Object.freeze({
  version: 1,
  dailyEnabled: true,
  dailyTime: '20:00',
  streakEnabled: true,
  primerSeen: false,
  lastActiveAtMs: null,
  lastLearnedWord: null,
})

export const REMINDER_SLOTS = [
  { time: '08:30', zhLabel: '通勤', enLabel: 'AM' },
  { time: '12:30', zhLabel: '午休', enLabel: 'Noon' },
  { time: '20:00', zhLabel: '晚间', enLabel: 'Eve' },
  { time: '22:00', zhLabel: '睡前', enLabel: 'Night' },
] as const

const REMINDER_TIME = /^([01]\d|2[0-3]):([0-5]\d)$/

export const reminderPreferences = deviceSetting(
  {
    key: 'notifications.reminders',
    // Whoever has never chosen isn't reminded.
    defaultValue: { ...DEFAULT_REMINDER_PREFERENCES, dailyEnabled: false, streakEnabled: false },
    decode: readReminderPreferences,
  },
  `${appEnvironment.storageNamespace}:reminders:v1`,
)

/** Never fails: each field that can't be used is its default. */
export function readReminderPreferences(value: unknown): ReminderPreferences {
  const stored = asRecord(value)
  const { dailyTime, lastActiveAtMs, lastLearnedWord } = stored
  const flag = (name: 'dailyEnabled' | 'streakEnabled' | 'primerSeen') =>
    typeof stored[name] === 'boolean' ? stored[name] : DEFAULT_REMINDER_PREFERENCES[name]
  const isTime = typeof dailyTime === 'string' && REMINDER_TIME.test(dailyTime)
  return {
    version: 1,
    dailyEnabled: flag('dailyEnabled'),
    dailyTime: isTime ? dailyTime : DEFAULT_REMINDER_PREFERENCES.dailyTime,
    streakEnabled: flag('streakEnabled'),
    primerSeen: flag('primerSeen'),
    lastActiveAtMs: Number.isFinite(lastActiveAtMs) ? (lastActiveAtMs as number) : null,
    lastLearnedWord: isWritten(lastLearnedWord) ? lastLearnedWord.trim() : null,
  }
}

export function parseReminderTime(text: string): { hour: number; minute: number } {
  const [, hour = 20, minute = 0] = REMINDER_TIME.exec(text.trim()) ?? []
  return { hour: Number(hour), minute: Number(minute) }
}
