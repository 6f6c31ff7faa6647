import type { QueryClient } from '@tanstack/react-query'
import { showWordMark } from '@/learning/progress/wordMarks'
import { accountCommand } from '@/lib/commands/accountCommand'
import { LONGEST_TIMER_MS } from '@/lib/longestTimer'
import { replaceRows, type SqlWriter } from '@/lib/replica/rowBatches'
import { publishStudyChange } from '@/lib/replica/studyChanges'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { debugLog } from '@/lib/telemetry/debugLog'
import { asRecord } from '@/lib/valueChecks'
import { crypto } from '@/platform/crypto'
import { decodeId, decodeTime, loadSpaceOwner, recordedNow } from './commandInputs'
import {
  isProgressClaim,
  studyWriteReceipt,
  type ProgressClaim,
  type StudyWriteReceipt,
} from './studyWriteReceipt'

type WordAction = { spaceId: string; identityId: string; recordedAt: string }
export type MasteryWriteInput = WordAction & { mastered: boolean }
export type ProgressClaimInput = WordAction & { claim: ProgressClaim; traceId?: string }

// Shared by both commands, so that a mark and a claim of one word keep their order.
const orderingKey = ({ spaceId, identityId }: WordAction) => `mastery:${spaceId}:${identityId}`

const markMastery = accountCommand<MasteryWriteInput, boolean>({
  key: 'learning.mastery.set',
  version: 1,
  orderingKey,
  decode(raw) {
    const action = decodeAction(raw)
    const { mastered } = asRecord(raw)
    if (!action || typeof mastered !== 'boolean') throw new Error('Invalid mastery write.')
    return { ...action, mastered }
  },
  apply: ({ store }, input) => writeManualMastery(store, input),
  result(value) {
    if (typeof value !== 'boolean') throw new Error('Invalid mastery receipt.')
    return value
  },
  committed({ spaceId, identityId, mastered }, _lease, isWritten) {
    if (!isWritten) return
    showWordMark({ space: spaceId, word: identityId, known: mastered })
    publishStudyChange({ kind: 'state', spaceId, identityIds: [identityId] })
  },
})

const claimProgress = accountCommand<ProgressClaimInput, StudyWriteReceipt>({
  key: 'learning.progress.claim',
  version: 1,
  orderingKey,
  decode(raw) {
    const action = decodeAction(raw)
    const { claim, traceId } = asRecord(raw)
    if (!action || !isProgressClaim(claim)) throw new Error('Invalid progress.')
    return { ...action, claim, ...(typeof traceId === 'string' && { traceId }) }
  },
  async apply({ store }, input) {
    debugLog('study_flow', 'write_started', { traceId: input.traceId, claim: input.claim })
    const userId = await loadSpaceOwner(store, input.spaceId)
    const { id, updated_at, ...previous } = await loadRow(store, input)
    await writeRow(store, { ...input, id, updated_at, userId })
    return { committedAt: Date.now(), previous }
  },
  result: studyWriteReceipt,
  committed({ spaceId, identityId, claim, traceId }, _lease, { previous }) {
    debugLog('study_flow', 'write_committed', { traceId, previous, claim })
    showWordMark({ space: spaceId, word: identityId, known: claim.mastered === 1 })
    const traced = traceId ? { traceIds: [traceId] } : {}
    publishStudyChange({ kind: 'state', spaceId, identityIds: [identityId], ...traced })
  },
})

/**
 * Marks a word as known, or takes the mark back. Returns when the replica has it, however long that
 * takes: who gives up earlier would take a mark that is still being written for a failed one.
 */
export async function setManualMastery(
  spaceId: string,
  identityId: string,
  mastered: boolean,
): Promise<void> {
  const write = markMastery.prepare({ spaceId, identityId, mastered, ...recordedNow() })
  await write.commit({ timeoutMs: LONGEST_TIMER_MS })
}

/** Sets a word's whole status. The receipt holds the one that it replaced. */
export function prepareProgressClaim(
  spaceId: string,
  identityId: string,
  claim: ProgressClaim,
  traceId?: string,
  client?: QueryClient,
) {
  return claimProgress.prepare({ spaceId, identityId, claim, traceId, ...recordedNow() }, client)
}

/** Whether the word of a target ("tgt_…", or its UUID) is marked as known. */
export async function readManualMastery(spaceId: string, targetId: string): Promise<boolean> {
  await initializeUserData()
  const row = await powerSyncDatabase.getOptional(
    'SELECT id FROM manual_mastery WHERE space_id = ? AND identity_id = ? AND mastered = 1',
    [decodeId('spc_', spaceId), decodeId('tgt_', targetId)],
  )
  return row !== null
}

/** The UUIDs of the words that are marked as known. */
export async function manualMasteryIds(spaceId: string): Promise<Set<string>> {
  await initializeUserData()
  const rows = await powerSyncDatabase.getAll<{ identity_id: string }>(
    'SELECT identity_id FROM manual_mastery WHERE space_id = ? AND mastered = 1',
    [decodeId('spc_', spaceId)],
  )
  return new Set(rows.map(({ identity_id }) => identity_id))
}

/** A mark, set or taken back, also ends an earlier claim. Tells whether anything had to change. */
export async function writeManualMastery(
  store: SqlWriter,
  input: MasteryWriteInput,
): Promise<boolean> {
  const userId = await loadSpaceOwner(store, input.spaceId, 'Account learning data is unavailable.')
  const row = await loadRow(store, input)
  const mastered = input.mastered ? 1 : 0
  if (row.mastered === mastered && row.progress_override === null) return false
  await writeRow(store, {
    ...input,
    ...row,
    userId,
    claim: { mastered, progress_override: null },
  })
  return true
}

type RowIdentity = { id: string; updated_at: string | null }
type MasteryRow = ProgressClaim & RowIdentity

/** The word's row, or the one that it would get. */
async function loadRow(store: SqlWriter, { spaceId, identityId }: WordAction): Promise<MasteryRow> {
  const row = await store.getOptional<MasteryRow>(
    `SELECT id, updated_at, coalesce(mastered, 0) AS mastered, progress_override FROM manual_mastery
     WHERE space_id = ? AND identity_id = ?`,
    [spaceId, identityId],
  )
  return row ?? { id: crypto.randomUuid(), updated_at: null, mastered: 0, progress_override: null }
}

function writeRow(store: SqlWriter, row: ProgressClaimInput & RowIdentity & { userId: string }) {
  // The server keeps the newest row, and the one replaced may carry the time of a clock that was ahead.
  const replacedAt = Date.parse(row.updated_at ?? '') || 0
  const updatedAt = Math.max(Date.parse(row.recordedAt), replacedAt + 1)
  return replaceRows(store, 'manual_mastery', [
    {
      id: row.id,
      user_id: row.userId,
      space_id: row.spaceId,
      identity_id: row.identityId,
      mastered: row.claim.mastered,
      progress_override: row.claim.progress_override,
      updated_at: new Date(updatedAt).toISOString(),
    },
  ])
}

function decodeAction(raw: unknown): WordAction | null {
  const input = asRecord(raw)
  const spaceId = decodeId('spc_', input.spaceId)
  const identityId = decodeId('idn_', input.identityId)
  const recordedAt = decodeTime(input.recordedAt)
  return spaceId && identityId && recordedAt ? { spaceId, identityId, recordedAt } : null
}
