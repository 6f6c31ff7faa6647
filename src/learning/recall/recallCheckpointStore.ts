import { errorText } from '@/lib/errors/errorText'
import { currentAccountId } from '@/lib/http/accessTokens'
import { accountDeviceSetting } from '@/lib/device/deviceSettings'
import { debugLog } from '@/lib/telemetry/debugLog'
import {
  decodeRecallCheckpoint,
  snapshotRecallCheckpoint,
  type RecallCheckpoint,
} from './recallCheckpoint'
import {
  decodeRoundResults,
  recallRoundResults,
  type RecallRoundResult,
} from './recallRoundResults'
import type { RecallSession } from './recallSession'

// None of these fails: the worst that a lost checkpoint does is that a session begins anew.

export async function readRecallCheckpoint(
  spaceId: string,
  signal?: AbortSignal,
): Promise<RecallCheckpoint | null> {
  try {
    return await settingOf(spaceId).get({ freshness: 'source-current', signal })
  } catch (error) {
    debugLog('recall', 'checkpoint read skipped', { reason: errorText(error) })
    return null
  }
}

/** What earlier runs of the application have answered of a session. */
export async function readRoundResults(
  spaceId: string,
  sessionId: string,
  signal: AbortSignal,
): Promise<readonly RecallRoundResult[]> {
  try {
    const stored = await resultsOf(spaceId).get({ freshness: 'source-current', signal })
    return stored?.sessionId === sessionId ? stored.results : []
  } catch (error) {
    debugLog('recall', 'results read skipped', { reason: errorText(error) })
    return []
  }
}

/** Clears the checkpoint when there is nothing to go on with. */
export async function saveRecallCheckpoint(
  spaceId: string,
  session: RecallSession,
  limit: number | null,
): Promise<void> {
  const checkpoint = snapshotRecallCheckpoint(session, limit, new Date().toISOString())
  if (!checkpoint) return clearRecallCheckpoint(spaceId)
  const results = { sessionId: session.id, results: recallRoundResults(session) }
  try {
    // Both at once: a clear that comes meanwhile has to come after them.
    await Promise.all([
      resultsOf(spaceId).set(results).commit(),
      settingOf(spaceId).set(checkpoint).commit(),
    ])
  } catch (error) {
    debugLog('recall', 'checkpoint save failed', { reason: errorText(error) })
  }
}

export async function clearRecallCheckpoint(spaceId: string): Promise<void> {
  try {
    await settingOf(spaceId).reset().commit()
  } catch (error) {
    debugLog('recall', 'checkpoint clear failed', { reason: errorText(error) })
  }
}

const settingOf = (spaceId: string) =>
  accountDeviceSetting(currentAccountId() ?? '', {
    key: JSON.stringify(['learning.recall-checkpoint', spaceId]),
    defaultValue: null,
    decode: decodeRecallCheckpoint,
  })

const resultsOf = (spaceId: string) =>
  accountDeviceSetting(currentAccountId() ?? '', {
    key: JSON.stringify(['learning.recall-results', spaceId]),
    defaultValue: null,
    decode: decodeRoundResults,
  })
