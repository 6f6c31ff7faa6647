/*
 * Reads and changes the time zone of a space's learning days. A change is prepared as an account
 * command, whose input is decoded strictly before applyTimeZone writes the row. Reads go from the
 * row through decodePreference, which also shapes the command's result. Zones already stored are
 * decoded leniently, so an unknown name passes through there but is refused as new input.
 */
import { accountCommand } from '@/lib/commands/accountCommand'
import type { CommandApplyContext } from '@/lib/commands/commandStore'
import { errorMessage } from '@/lib/errors/errorMessage'
import { replicaRead, type ReadContract } from '@/lib/query/reads'
import { ContractError } from '@/lib/errors/contractFault'
import { asRecord } from '@/lib/valueChecks'
import { preparedChange, recordedNow, type PreparedChange } from './commands/commandInputs'
import {
  decodePreferenceInput,
  loadPreferenceRow,
  PREFERENCE_TABLES,
  preferencesUnavailable,
  requireOwnPreferences,
  type PreferenceInput,
} from './learningPreferences'
import { normalizeTimeZone } from './normalizeTimeZone'

/** The zone in which learning days are counted. */
export type TimeZonePreference = {
  timeZone: string
  /** Takes over once nothing from the old day is still on its way to the server. */
  pendingTimeZone?: string
}

/**
 * The row as read, before validation: the zone may be null here, but not in a TimeZonePreference.
 */
type StoredZones = { timeZone: string | null; pendingTimeZone?: string }

const changeTimeZone = accountCommand<PreferenceInput, TimeZonePreference>({
  key: 'learning.preferences.time-zone',
  version: 1,
  // Changes of one space share a key, and those of different spaces don't.
  orderingKey: ({ scopeId }) => `learning-time-zone:${scopeId}`,
  decode(raw) {
    const input = decodePreferenceInput(raw)
    return { ...input, value: decodeZone(input.value) }
  },
  apply: applyTimeZone,
  result: decodePreference,
})

export function prepareTimeZoneChange(
  scopeId: string,
  zone: string,
): PreparedChange<TimeZonePreference> {
  return preparedChange(changeTimeZone.prepare({ scopeId, value: zone, ...recordedNow() }))
}

export function timeZonePreferenceRead(scopeId: string): ReadContract<TimeZonePreference> {
  return replicaRead(
    ['time-zone', scopeId],
    PREFERENCE_TABLES,
    async () => decodePreference(await loadLearningDayTimeZoneFromSync(scopeId)),
    { languageIndependent: true },
  )
}

export async function loadLearningDayTimeZoneFromSync(
  scopeId: string,
): Promise<StoredZones | null> {
  const row = await loadPreferenceRow(scopeId)
  // A null pending zone becomes undefined, since decodePreference accepts a string or undefined
  // and rejects null.
  return row && { timeZone: row.timeZone, pendingTimeZone: row.pendingTimeZone ?? undefined }
}

async function applyTimeZone(
  { store, hasPendingChanges }: CommandApplyContext,
  { scopeId, value, recordedAt }: PreferenceInput,
): Promise<TimeZonePreference> {
  const current = await requireOwnPreferences(store, scopeId)
  // With Asia/Tokyo stored and Europe/Paris chosen, unsent changes keep Tokyo and make Paris
  // pending; without them Paris applies at once and nothing is pending. Choosing Tokyo again
  // clears a pending Paris, because the zone then equals the value.
  const timeZone = (await hasPendingChanges()) ? current.timeZone : value
  const pendingTimeZone = timeZone === value ? undefined : value
  // Both columns are written together, so an earlier pending zone never outlives a newer choice. A
  // null revision counts as 0 and becomes 1.
  await store.execute(
    `UPDATE learning_spaces
     SET time_zone = ?, pending_time_zone = ?, revision = coalesce(revision, 0) + 1, updated_at = ?
     WHERE id = ?`,
    [timeZone, pendingTimeZone ?? null, recordedAt, scopeId],
  )
  return decodePreference({ timeZone, pendingTimeZone })
}

function decodePreference(raw: unknown): TimeZonePreference {
  const { timeZone, pendingTimeZone: pending } = asRecord(raw)
  if (typeof timeZone !== 'string' || !(pending === undefined || typeof pending === 'string')) {
    throw preferencesUnavailable()
  }
  // The pending key is left out entirely when there is no pending zone.
  return {
    timeZone: storedZone(timeZone),
    ...(pending !== undefined && { pendingTimeZone: storedZone(pending) }),
  }
}

/** A phone can be older than the name that was chosen on another, and must still be able to change it. */
function storedZone(name: string): string {
  try {
    return normalizeTimeZone(name)
  } catch {
    return name
  }
}

function decodeZone(text: string): string {
  try {
    return normalizeTimeZone(text)
  } catch (error) {
    // Turns the failure into a validation error that asks for other input.
    throw new ContractError({
      code: 'invalid-learning-time-zone',
      category: 'validation',
      recovery: 'change-input',
      message: errorMessage(error, '无法保存学习日时区。'),
    })
  }
}
