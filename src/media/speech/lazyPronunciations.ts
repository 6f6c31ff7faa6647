/*
 * Gets recordings that the server makes on demand and keeps them in a saved store. A single
 * request passes the eligibility check, the store, the pause after a failure and any run already
 * under way for its key before the server is asked. Preparation sends many texts in one call
 * instead. Both read their answers through `answerOf`, so a change of voice is noticed whichever
 * way it arrives.
 */
import { appApi } from '@/lib/app-api/appApi'
import { asRecord } from '@/lib/valueChecks'
import { isLazyPronunciationEligible } from './lazyPronunciationEligibility'
import { openLazyPronunciationStore } from './lazyPronunciationStore'
import { pronunciationKey } from './speechKeys'
import { isPronunciationRecording, type PronunciationRecording } from './speechRecording'
import { SPEECH_LANGUAGE, type SpeechRequest } from './speechRequest'

const BACKOFF_MS = 15_000
const ATTEMPTS_WHEN_ASKED = 3
const ATTEMPT_DELAY_MS = 1500
const MOST_PREPARED = 50

type Found = PronunciationRecording | undefined

let opened: ReturnType<typeof openLazyPronunciationStore> | undefined
/**
 * Opening reads the saved file, which is put off until the first use.
 */
const store = () => (opened ??= openLazyPronunciationStore())
/**
 * The time, in milliseconds, before which a key is not asked for again.
 */
const retryAfter = new Map<string, number>()
const running = new Map<string, Promise<Found>>()

/** Tells whether the server speaks in another voice now. */
export function syncPronunciationVoiceVersion(version: unknown): boolean {
  const changed = store().adoptVersion(version)
  // The failures belong to the former voice, and the store is now empty, so texts may be asked for
  // again at once.
  if (changed) retryAfter.clear()
  return changed
}

export function cachedLazyPronunciation(request: SpeechRequest): Found {
  return isLazyPronunciationEligible(request) ? store().get(pronunciationKey(request)) : undefined
}

/** Has the server record a text. Never rejects. */
export async function resolveLazyPronunciation(request: SpeechRequest): Promise<Found> {
  if (!isLazyPronunciationEligible(request)) return undefined
  const key = pronunciationKey(request)
  const stored = store().get(key)
  if (stored) return stored
  // After a failure a key rests for 15 seconds, unless the request bypasses that.
  if (!request.bypassBackoff && Date.now() < (retryAfter.get(key) ?? 0)) return undefined

  const earlier = running.get(key)
  if (earlier) {
    const found = await earlier
    // The earlier run may have made just one attempt, so a request with `bypassBackoff` does not
    // settle for its failure.
    if (found || !request.bypassBackoff) return found
  }
  // Several may have waited for the same failure: the first of them tries again for all.
  const resolution = running.get(key) ?? resolve(request, key).finally(() => running.delete(key))
  // Nothing is awaited between the lookup and this line, so two callers cannot both start a run.
  // The deletion in `finally` comes later, even if `resolve` returns early.
  running.set(key, resolution)
  return resolution
}

/** Has the server record what will be needed soon. Never rejects. */
export async function prepareLazyPronunciations(requests: readonly SpeechRequest[]): Promise<void> {
  const missing = new Map<string, SpeechRequest>()
  for (const request of requests.filter(isLazyPronunciationEligible)) {
    const key = pronunciationKey(request)
    // Duplicates are dropped before the cut to 50, so they take no places from other texts.
    if (!store().get(key) && !missing.has(key)) missing.set(key, request)
  }
  if (missing.size === 0) return
  const items = [...missing.values()].slice(0, MOST_PREPARED).map(itemOf)
  // After a failed call `recordings` is undefined, and nothing is added.
  store().add((await answerOf(appApi.preparePronunciations(items))).recordings)
}

async function resolve(request: SpeechRequest, key: string): Promise<Found> {
  const attempts = request.bypassBackoff ? ATTEMPTS_WHEN_ASKED : 1
  for (let attempt = 0; attempt < attempts; attempt += 1) {
    if (attempt > 0) await new Promise((wake) => setTimeout(wake, ATTEMPT_DELAY_MS))
    // A preparation may have brought the recording during the wait.
    const meanwhile = store().get(key)
    if (meanwhile) return meanwhile
    const { status, recording } = await answerOf(appApi.resolvePronunciation(itemOf(request)))
    if (status === 'ready' && isPronunciationRecording(recording)) {
      retryAfter.delete(key)
      store().add({ [key]: recording })
      return recording
    }
    // Another attempt is made only for 'pending'. Three attempts include two waits, 3000 ms
    // together.
    if (status !== 'pending') break
  }
  retryAfter.set(key, Date.now() + BACKOFF_MS)
  return undefined
}

/** A failure is an empty answer. A new voice is taken first, or it would wipe what came with it. */
async function answerOf(request: Promise<unknown>): Promise<Record<string, unknown>> {
  const answer = asRecord(await request.catch(() => undefined))
  syncPronunciationVoiceVersion(answer.voiceVersion)
  return answer
}

function itemOf({ text, reading, language, pitchAccent }: SpeechRequest) {
  return {
    text,
    reading,
    language: language || SPEECH_LANGUAGE,
    pitchAccent: pitchAccent || undefined,
  }
}
