/*
 * Counts on the device how often the coach has appeared, and grants or refuses one more time. Each
 * pair of scope and cue has its own stored day and count. The decision and the new count come out
 * of the same `reduce`, so a claim that is granted is also counted.
 */
import { appEnvironment } from '@/config/appEnvironment'
import { rule } from '@/course/model/cardRule'
import { deviceAction } from '@/lib/actions/deviceActions'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { deviceClock } from '@/lib/deviceClock'
import { asRecord } from '@/lib/valueChecks'

type CourseCoachCount = { day: string; count: number }

/**
 * Matched without conversion: 5 is a cue, '5' is not.
 */
const CUES: readonly unknown[] = [5, 10, 'comfort']
const DAILY_LIMIT = 3

/** Whether the coach may appear for this cue once more today. Praise that comes too often wears off. */
export async function claimCourseCoach(
  scope: string,
  cue: unknown,
  now = new Date(),
): Promise<boolean> {
  rule(CUES.includes(cue), 'Invalid course coach cue')
  const key = JSON.stringify(['course.coach', scope, cue])
  const resource = deviceSetting(
    { key, defaultValue: { day: '', count: 0 }, decode: decodeCount },
    `${appEnvironment.storageNamespace}:${key}`,
  )
  const claim = deviceAction({
    key: 'course.coach.claim',
    version: 1,
    resource,
    decode(day) {
      rule(isDay(day), 'Invalid course coach day')
      return day
    },
    reduce(stored, day) {
      // With 3 stored for 2025-05-02, that day is refused and 2025-05-03 is stored with count 1. A
      // claim for 2025-05-02 after that is refused and leaves the stored value as it is.
      const count = stored.day === day ? stored.count : 0
      // A clock that was set back wins no new day.
      const granted = stored.day <= day && count < DAILY_LIMIT
      return { value: granted ? { day, count: count + 1 } : stored, result: granted }
    },
    result(granted) {
      rule(typeof granted === 'boolean', 'Invalid course coach claim')
      return granted
    },
  })
  const today = deviceClock().read(now).toISOString().slice(0, 10)
  return (await claim.prepare(today).commit()).result
}

function decodeCount(value: unknown): CourseCoachCount {
  const { day, count } = asRecord(value)
  const isCount =
    typeof count === 'number' && Number.isInteger(count) && count >= 0 && count <= DAILY_LIMIT
  rule(isCount && (day === '' || isDay(day)), 'Invalid course coach count')
  return { day, count }
}

/**
 * Days are compared as text with `<=`, which follows the calendar only in this zero-padded form.
 */
const isDay = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value)
