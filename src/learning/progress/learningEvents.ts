import { deferredAccountAction } from '@/lib/actions/deferredAccountActions'
import { learningOperationContracts } from '@/lib/operationContracts'
import { errorText } from '@/lib/errors/errorText'
import { accessTokenOwner, currentSessionId } from '@/lib/http/accessTokens'
import { appApi } from '@/lib/app-api/appApi'
import { asUuid } from '@/lib/ids/publicIds'
import { createListeners } from '@/lib/state/listeners'
import { AccountStateUnavailableError } from '@/lib/query/accountState'
import { debugFail } from '@/lib/telemetry/debugLog'
import { asRecord } from '@/lib/valueChecks'
import { crypto } from '@/platform/crypto'
import { withEventAnswer, type EventAnswer } from './eventAnswer'
import { patchFeedState, type CardRow } from './feedState'
import { DAILY_READS, GROWTH_READS, invalidateReads, PROGRESS_READS } from './invalidateReads'
import { signedInAccount } from './signedInAccount'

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

const wordAnswers = createListeners<[space: string, card: CardRow, question: unknown]>()

const wordEvents = createListeners<[space: string, event: WordEvent]>()

/** Tells each event of a word once it is queued. */
export const subscribeWordEvents = wordEvents.subscribe

/** Tells a word's new card, and the way in which it can be asked now, if it can. */
export const subscribeWordAnswers = wordAnswers.subscribe

const { feedState, feedReplica, recallPool, studyTime } = PROGRESS_READS
const { studySnapshot, studyPages, studySummary, accountBackup } = PROGRESS_READS
const { operation, scenarios } = learningOperationContracts.recordLearningEvent

export const learningEventAction = deferredAccountAction<QueuedEvent>({
  key: operation,
  send: scenarios.submit.fields.send,
  decode: (input) => input as QueuedEvent,
  idFor: ({ event }) => event.eventId,
  async submit({ space, event }, _id, signal) {
    const answer = asRecord(await appApi.recordLearningEvent(space, event, signal)) as EventAnswer
    // The event leaves the queue now, and the next feed state may be long in coming.
    patchFeedState(space, (state) => withEventAnswer(state, event, answer))
    if (answer.card) wordAnswers.notify(space, answer.card, answer.question)
    else if (event.identityId) invalidateReads({ first: [feedState, recallPool] })
    else if (!answer.listening) invalidateReads({ first: [feedState] })
  },
  reportsRefusal: ({ event }) => event.identityId !== undefined,
  onRefused: () => invalidateReads({ anywhere: [...DAILY_READS, accountBackup] }),
  // A refused word comes again, and the learner makes up for it by reviewing it then.
  replaces: ({ event }, refused) =>
    event.identityId !== undefined && event.identityId === refused.event.identityId,
  onConfirmed: () =>
    invalidateReads({
      first: [...GROWTH_READS, feedReplica, studySnapshot, studyPages, studySummary],
      anywhere: [...DAILY_READS, studyTime, accountBackup],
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
  invalidateReads({ anywhere: DAILY_READS })
  wordEvents.notify(space, event)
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
