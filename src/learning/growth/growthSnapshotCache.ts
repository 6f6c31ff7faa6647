/*
 * Keeps one growth payload per account and space in the device settings, with the tag the server
 * gave it. Whatever is read back passes through decodeCopy: null means that there is no copy, and
 * a wrong shape throws.
 */
import { accountDeviceSetting } from '@/lib/device/deviceSettings'
import { isRecord } from '@/lib/valueChecks'
import type { LearningGrowthPayload } from './LearningGrowthPayload'

/**
 * The tag belongs to this very value, so the two must be stored together.
 */
export type GrowthCopy = { value: LearningGrowthPayload; etag?: string }

/** The server's last answer, which outlives the application. */
export const growthSnapshotCache = (accountId: string, spaceUuid: string) =>
  accountDeviceSetting<GrowthCopy | null>(accountId, {
    key: `learning-growth:${spaceUuid}`,
    defaultValue: null,
    decode: decodeCopy,
  })

function decodeCopy(stored: unknown): GrowthCopy | null {
  if (stored === null) return null
  if (!isRecord(stored)) throw new Error('Invalid learning growth snapshot.')
  const { value, etag } = stored
  if (!isPayload(value)) throw new Error('Invalid learning growth snapshot payload.')
  // A tag that is no string is dropped, and the value is kept without it.
  return typeof etag === 'string' ? { value, etag } : { value }
}

const isPayload = (value: unknown): value is LearningGrowthPayload =>
  isRecord(value) &&
  [value.today, value.timeZone, value.nextRefreshAt].every((text) => typeof text === 'string') &&
  [value.memory, value.forecastByDay].every(isRecord) &&
  [value.dailyFacts, value.activeDaysAll].every(Array.isArray)
