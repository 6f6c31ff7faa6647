import { prepareLazyPronunciations } from '@/media/speech/lazyPronunciations'
import { SPEECH_LANGUAGE, type SpeechRequest } from '@/media/speech/speechRequest'
import { preloadSpeech } from '@/media/speech/speechSource'
import type { RecallItem } from '../recallItem'

export type RecallWord = {
  identityId: string
  writtenForm: string
  /** As it stands in the clip. */
  surface: string
  reading?: string
}

const WORDS_PREPARED = 6
const WORDS_PRELOADED = 3

export const recallWordOf = ({ task, card: { identity } }: RecallItem): RecallWord => ({
  identityId: identity.identityId,
  writtenForm: identity.writtenForm,
  surface: task.surface,
  reading: identity.reading,
})

/** A question is asked with a recording or in silence: the voice of the device may misread it. */
export function recallSpeechRequest(word: RecallWord, context: string): SpeechRequest | undefined {
  const text = (word.writtenForm || word.surface).trim()
  if (!text) return undefined
  return {
    text,
    reading: word.reading || undefined,
    language: SPEECH_LANGUAGE,
    identityId: word.identityId || undefined,
    context,
    noSystemFallback: true,
  }
}

/** Fetches the recordings of the first of these questions ahead. Returns its stop. */
export function startSpeechWarmUp(upcoming: readonly RecallItem[]): () => void {
  const requests = upcoming
    .slice(0, WORDS_PREPARED)
    .map(recallWordOf)
    .filter((word, at, words) => words.findIndex((w) => w.identityId === word.identityId) === at)
    .flatMap((word) => recallSpeechRequest(word, 'recall-warmup') ?? [])

  let isStopped = false
  const warmUp = async () => {
    await prepareLazyPronunciations(requests)
    for (const request of requests.slice(0, WORDS_PRELOADED)) {
      if (!isStopped) await preloadSpeech(request).catch(() => {})
    }
  }
  warmUp().catch(() => {}) // each question fetches its word by itself, only later
  return () => void (isStopped = true)
}
