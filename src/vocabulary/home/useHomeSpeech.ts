/*
 * Gives the home one speech player, its latest error, and a function that says which recordings a
 * word may be spoken from. The collections are split into official and personal ones, because the
 * personal ones are looked up within a space. While the home is active, the indexes of both groups
 * are prepared ahead of the first press.
 */
import { useEffect, useState } from 'react'
import type { PronunciationSources } from '@/dictionary/detail/useDetailSpeech'
import type { StudyBook } from '@/learning/study/reads/StudySnapshot'
import { prepareWordbookPronunciation } from '@/media/speech/pronunciationIndexes'
import { useWordSpeech } from '@/media/speech/useWordSpeech'

type HomeSpeechOptions = {
  spaceId: string
  books: readonly StudyBook[]
  active: boolean
  silenced: boolean
}

/** Speaks the home's words, from the recordings of their collections. */
export function useHomeSpeech({ spaceId, books, active, silenced }: HomeSpeechOptions) {
  const [error, setError] = useState<string | null>(null)
  const speech = useWordSpeech(setError)
  const { stop } = speech
  // Only stop is a dependency, not the whole speech object, so the effect doesn't depend on that
  // object's identity.
  useEffect(() => {
    if (!active || silenced) stop()
  }, [active, silenced, stop])

  // A missing flag counts as official, so each book falls into exactly one group.
  const idsOf = (personal: boolean) =>
    books.filter((book) => Boolean(book.personal) === personal).map(({ id }) => id)
  const [official, personal] = [idsOf(false), idsOf(true)]
  useWarmRecordings(active ? official : [])
  useWarmRecordings(active ? personal : [], spaceId)

  // With official a and personal p, the ids p, x and a give wordbookIds a and personal ids p: x is
  // in neither group and drops out.
  const sourcesOf = (bookIds: readonly string[]): PronunciationSources | undefined => {
    if (bookIds.length === 0) return undefined
    const among = (ids: string[]) => bookIds.filter((id) => ids.includes(id))
    return {
      wordbookIds: among(official),
      personalWordbooks: { scope: spaceId, ids: among(personal) },
    }
  }
  return { speech, error, clearError: () => setError(null), sourcesOf }
}

function useWarmRecordings(bookIds: readonly string[], personalScope?: string): void {
  // As one text, which stays the same for as long as the set of collections does.
  const joined = [...bookIds].sort().join()
  // Splitting an empty text would still give one empty id, hence the check.
  useEffect(() => {
    if (joined !== '')
      for (const id of joined.split(',')) prepareWordbookPronunciation(id, personalScope)
  }, [joined, personalScope])
}
