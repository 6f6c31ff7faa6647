import { subscribeUploadedTables } from '@/lib/replica/uploadedTables'
import type { Stop } from '@/lib/state/stateScope'
import { holdInFeedState } from './feedState'
import { DAILY_READS, invalidateReads, renewWords } from './invalidateReads'

/** A word that the learner has marked as known, or no longer does. Ids are UUIDs. */
type WordMark = { space: string; word: string; known: boolean }

/** Those since the queue of uploads was last empty. */
let marks: { known: boolean; release: Stop }[] = []
let uploadedMarks = 0

/** Counts a mark at once. The whole state, with thousands of words, needn't be fetched for it. */
export function showWordMark({ space, word, known }: WordMark): void {
  const among = (words: readonly string[]) => {
    const others = words.filter((id) => id !== word)
    return known ? [...others, word] : others
  }
  const release = holdInFeedState(space, ({ masteredIds, knownIdentityIds }) => ({
    masteredIds: among(masteredIds),
    knownIdentityIds: among(knownIdentityIds),
  }))
  marks.push({ known, release })
  invalidateReads({ anywhere: DAILY_READS })
}

subscribeUploadedTables((_tables, { changesByTable, changesLeft }) => {
  uploadedMarks += changesByTable.manual_mastery ?? 0
  if (changesLeft > 0 || uploadedMarks === 0) return
  for (const { release } of marks) release()
  const isAllShown = marks.length === uploadedMarks && marks.every(({ known }) => known)
  marks = []
  uploadedMarks = 0
  // Only the server knows how a word stands whose mark was taken back, and what an earlier run left.
  if (!isAllShown) renewWords()
})
