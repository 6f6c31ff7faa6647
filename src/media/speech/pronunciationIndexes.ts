/*
 * Finds the recording of a spoken text by looking its key up in published and personal indexes. A
 * request's own indexes, those of a lesson or of wordbooks, come before the shard that the hash of
 * its key selects. One path answers from what the index handles already hold, the other refreshes
 * them first, and both end in the same check of each entry.
 */
import { personalWordbookIndex, PRONUNCIATION_WORDBOOK } from './personalWordbookIndex'
import {
  publishedPronunciationIndex,
  type PronunciationIndex,
  type PronunciationIndexHandle,
} from './publishedPronunciationIndex'
import { clipPronunciationKey, pronunciationKey, pronunciationShard } from './speechKeys'
import { isPronunciationRecording, type PronunciationRecording } from './speechRecording'
import type { SpeechRequest } from './speechRequest'

const PRONUNCIATION_COURSE = /^[A-Za-z\d][\w.:-]{0,199}$/

type Found = PronunciationRecording | undefined

/** Answers at once from the indexes on the device, and refreshes them behind the answer. */
export function cachedPronunciation(request: SpeechRequest, { revalidate = true } = {}): Found {
  const saved = [...ownIndexes(request), shardIndex(request)].map((index) => index.saved)
  if (revalidate) void fetchPronunciation(request)
  return firstRecording(request, saved)
}

/** Never rejects. */
export async function fetchPronunciation(request: SpeechRequest): Promise<Found> {
  // The shard waits until none of these has a usable recording, so a text that its own book covers
  // costs no shard request.
  const own = await Promise.all(ownIndexes(request).map((index) => index.refresh()))
  return (
    firstRecording(request, own) ?? firstRecording(request, [await shardIndex(request).refresh()])
  )
}

/** Fetches the index of a book that is about to be shown. The learner's own books have a scope. */
export function prepareWordbookPronunciation(wordbookId: string, personalScope?: string): void {
  const index = personalScope
    ? personalWordbookIndex(personalScope, wordbookId)
    : wordbookIndex(wordbookId)
  void index?.refresh()
}

/** The indexes of the lesson or the books that the request comes from. */
function ownIndexes(request: SpeechRequest): PronunciationIndexHandle[] {
  const { courseLessonId, wordbookIds = [], personalWordbooks } = request
  // A lesson id that doesn't match falls through to the published wordbooks, but personal ones are
  // still left out.
  if (courseLessonId && PRONUNCIATION_COURSE.test(courseLessonId)) {
    return [publishedPronunciationIndex(`course/${courseLessonId}`)]
  }
  const personal = courseLessonId
    ? []
    : (personalWordbooks?.ids.map((id) => personalWordbookIndex(personalWordbooks.scope, id)) ?? [])
  return [...wordbookIds.map(wordbookIndex), ...personal].filter((index) => index !== undefined)
}

const wordbookIndex = (id: string) =>
  PRONUNCIATION_WORDBOOK.test(id) ? publishedPronunciationIndex(`wordbook/${id}`) : undefined

const shardIndex = (request: SpeechRequest) =>
  publishedPronunciationIndex(pronunciationShard(keyOf(request)))

const keyOf = (request: SpeechRequest) =>
  request.clip ? clipPronunciationKey(request.clip, request.text) : pronunciationKey(request)

function firstRecording(
  request: SpeechRequest,
  indexes: (PronunciationIndex | undefined)[],
): Found {
  const key = keyOf(request)
  // An entry that is malformed, or not approved for a standard request, doesn't end the search: a
  // later index may still have a usable one.
  return indexes
    .map((index) => index?.recordings[key])
    .filter(isPronunciationRecording)
    .find(({ approved }) => approved || !request.standard)
}
