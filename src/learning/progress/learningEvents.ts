import { deferredAccountAction } from '@/lib/actions/deferredAccountActions'
import { learningOperationContracts } from '@/lib/actions/operationContracts'
import { errorText } from '@/lib/errors/errorText'
import { accessTokenOwner, currentSessionId } from '@/lib/http/accessTokens'
import { appApi } from '@/lib/http/appApi'
import { asUuid } from '@/lib/ids/publicIds'
import { AccountStateUnavailableError } from '@/lib/state/accountState'
import { debugFail } from '@/lib/telemetry/debugLog'
import { crypto } from '@/platform/crypto'
import { FEED_STATE_KEY, patchFeedState } from './feedState'
import { DAILY_READS, GROWTH_READS, invalidateReads, STUDY_TIME_READ } from './invalidateReads'
import { signedInAccount } from './signedInAccount'
import { withLearningEvents } from './withLearningEvents'

export type LearningResolution =
  | { action: 'advance_no_question'; watchCompletion: 'ended' }
  | {
      action: 'recall_meaning'
      taskId: string
      assessmentKey: string
      displayedRevision: number
      recalled: boolean
    }
  | { action: 'record_listening'; elapsedMs: number }

/** Something that the learner did. Listening has no word, clip or digest. */
export type LearningEvent = {
  /** Also the key by which the server knows an event that it gets twice. */
  eventId: string
  identityId?: string
  clipId?: string
  contentProjectionDigest?: string
  resolution: LearningResolution
  reviewedAt: string
}

export type WordEvent = LearningEvent & { identityId: string; clipId: string }

type QueuedEvent = { space: string; event: LearningEvent }

const { operation, scenarios } = learningOperationContracts.recordLearningEvent

export const learningEventAction = deferredAccountAction<QueuedEvent>({
  key: operation,
  send: scenarios.submit.fields.send,
  decode: (input) => input as QueuedEvent,
  idFor: ({ event }) => event.eventId,
  async submit({ space, event }, _id, signal) {
    await appApi.recordLearningEvent(space, event, signal)
    // The event leaves the queue now, and the next feed state may be long in coming.
    if (event.identityId) patchFeedState(space, (state) => withLearningEvents(state, [event]))
  },
  onConfirmed: ({ event }) =>
    invalidateReads({
      first: [
        FEED_STATE_KEY,
        ...GROWTH_READS,
        'feed-replica',
        // Listening is reported with every swipe, and changes nothing in a pool of many pages.
        ...(event.identityId ? ['recall-pool'] : []),
        'study-snapshot',
        'study-local',
        'study-summary-web',
      ],
      anywhere: [...DAILY_READS, STUDY_TIME_READ],
    }),
})

/** Queues what became of a word. Saving the same event again changes nothing. */
export async function saveLearningEvent(space: string, event: WordEvent) {
  const receipt = await learningEventAction.save({
    space: requireUuid('spc_', space),
    event: {
      ...event,
      eventId: requireUuid('rev_', event.eventId),
      identityId: requireUuid('idn_', event.identityId),
      clipId: requireUuid('clp_', event.clipId),
    },
  })
  invalidateReads({ anywhere: ['daily-progress', 'recall-entry'] })
  return receipt
}

/** What the server doesn't have yet, in order. All ids are UUIDs. */
export async function pendingLearningEvents(space: string): Promise<LearningEvent[]> {
  const accountId = signedInAccount()
  const spaceUuid = requireUuid('spc_', space)
  const entries = await learningEventAction.pending(accountId)
  return entries.flatMap(({ input }) => (input.space === spaceUuid ? [input.event] : []))
}

export type Listening = { spaceId: string; elapsedMs: number; recordedAt: string }

export const recordListening = {
  /** In the background. Time that can't be saved is lost, and the learner isn't troubled with it. */
  emit(listening: Listening): void {
    saveListening(listening).catch((error: unknown) =>
      debugFail('state', 'listening_save_failed', { reason: errorText(error) }),
    )
  },
}

async function saveListening({ spaceId, elapsedMs, recordedAt }: Listening): Promise<void> {
  const owner = accessTokenOwner()
  await Promise.resolve() // clocks report while their screen goes, which may be because of a sign-out
  if (!currentSessionId() || owner !== accessTokenOwner()) throw new AccountStateUnavailableError()
  await learningEventAction.save({
    space: requireUuid('spc_', spaceId),
    event: {
      eventId: crypto.randomUuid(),
      reviewedAt: recordedAt,
      resolution: { action: 'record_listening', elapsedMs },
    },
  })
}

function requireUuid(prefix: string, id: string): string {
  const uuid = asUuid(prefix, id)
  if (!uuid) throw new Error('Invalid learning action identity.')
  return uuid
}
