import { isClipQualityReason } from '../../../src/lib/actions/clipQualityReasons.ts'
import type { Sessions } from '../../auth/sessions.ts'
import type { Database } from '../../database.ts'
import { type Call, noContent, readRecord } from '../../http/call.ts'
import { invalid, problem } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import { createClipReports } from './clipReports.ts'
import type { Clips, Window } from './clips.ts'
import { readId } from '../ids.ts'

/** The reports on a clip, and changes to it that every learner sees. For managers only. */
export function clipRoutes(database: Database, sessions: Sessions, clips: Clips) {
  const reports = createClipReports(database)

  const requireManager = (call: Call) => {
    const { accountId } = sessions.signedIn(call)
    const account = database
      .prepare<[string], { manager: number }>('SELECT manager FROM accounts WHERE id = ?')
      .get(accountId)
    if (account?.manager !== 1) throw problem(403, 'MANAGERS_ONLY', 'This is for managers only.')
  }

  return [
    route('GET', '/v1/clips/:clip/review', (call) => {
      requireManager(call)
      const id = readId('clp_', call.params.clip)
      const qualified = clips.isQualified(id)
      return { json: { qualified, ...reports.summary(id), playbackWindow: clips.window(id) } }
    }),

    route('POST', '/v1/clips/:clip/playback-window', async (call) => {
      requireManager(call)
      const { startMs, endMs, expectedStartMs, expectedEndMs } = await readRecord(call)
      const next = readWindow(startMs, endMs)
      const expected = readWindow(expectedStartMs, expectedEndMs)
      return { json: clips.revise(readId('clp_', call.params.clip), next, expected) }
    }),

    route('POST', '/v1/clips/:clip/qualification', async (call) => {
      requireManager(call)
      const { qualified, expectedQualified, reason } = await readRecord(call)
      const reasoned = qualified === true ? reason === undefined : isClipQualityReason(reason)
      if (typeof qualified !== 'boolean' || typeof expectedQualified !== 'boolean' || !reasoned) {
        throw invalid('A clip that does not qualify needs one of the known reasons.')
      }
      const verdict = qualified ? { qualified } : { qualified, reason: String(reason) }
      const id = readId('clp_', call.params.clip)
      clips.qualify(id, verdict, expectedQualified)
      reports.settle(id)
      return noContent
    }),
  ]
}

function readWindow(startMs: unknown, endMs: unknown): Window {
  if (!Number.isSafeInteger(startMs) || !Number.isSafeInteger(endMs)) {
    throw invalid('A window is given in whole milliseconds.')
  }
  const window = { startMs: startMs as number, endMs: endMs as number }
  if (window.startMs < 0 || window.endMs <= window.startMs) throw invalid('This window is empty.')
  return window
}
