import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { onboardingRecord } from '@/lib/settings/onboardingRecord'
import type { OnboardingStep } from '@/lib/settings/onboardingRecord'

const level = 'mivelo-basic:basic'

/** Leaves the record of a learner who has answered everything, and stands at this step. */
export const storeRecord = (step: OnboardingStep) =>
  onboardingRecord
    .set({
      version: 1,
      completed: false,
      supportLanguage: 'en',
      step,
      answers: {
        course: 'ja',
        level,
        startingLevelId: level,
        motivations: ['jlpt'],
        dailyMinutes: 15,
      },
    })
    .commit()

/** Every write leaves one receipt, however often it is committed. */
export async function writesOfRecord(): Promise<number> {
  const database = await getDeviceDatabase()
  const row = await database.getOptional<{ count: number }>(
    `SELECT count(*) AS count FROM local_device_receipts WHERE resource_id = 'onboarding.record'`,
  )
  return row?.count ?? 0
}
