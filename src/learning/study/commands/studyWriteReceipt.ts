import { asRecord } from '@/lib/valueChecks'

/** What the learner has said of a word's status, whatever the server's schedule says. */
export type ProgressClaim =
  | { mastered: 1; progress_override: null }
  | { mastered: 0; progress_override: null | 'pending' | 'learned' }

export type StudyWriteReceipt = {
  /** When the change was made in the replica, in milliseconds since the epoch. */
  committedAt: number
  /** The id of what the command has created. */
  id?: string
  /** What a progress claim has replaced. Claiming that undoes it. */
  previous?: ProgressClaim
}

export function studyWriteReceipt(value: unknown): StudyWriteReceipt {
  const { committedAt, id = '', previous } = asRecord(value)
  if (
    typeof committedAt !== 'number' ||
    !Number.isFinite(committedAt) ||
    typeof id !== 'string' ||
    !(previous === undefined || isProgressClaim(previous))
  ) {
    throw new Error('Invalid study write receipt.')
  }
  return { committedAt, ...(previous && { previous }), ...(id && { id }) }
}

export function isProgressClaim(value: unknown): value is ProgressClaim {
  const { mastered, progress_override: override } = asRecord(value)
  if (override === null) return mastered === 0 || mastered === 1
  return mastered === 0 && (override === 'pending' || override === 'learned')
}
