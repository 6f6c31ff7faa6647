/*
 * Lays the learner's own changes over a loaded page and builds the write for the next change. Each
 * write carries the word as it first was and its place in the list; listWithChanges later reads
 * both from the receipts to put a vanished word back.
 */
import type { StudyStatus, StudyWord } from '@/learning/study/reads/StudySnapshot'
import type { StudyPageState } from '@/learning/study/reads/useStudyPage'
import { studyIdentity } from '@/learning/study/studyIdentity'
import type { ProgressWrite } from '@/learning/study/writes/StudyWriteCommand'
import type { StudyWrites } from '@/learning/study/writes/useStudyWrites'

/**
 * Words are matched by identity and not by the raw id, and the wanted identity is worked out once
 * for the whole search.
 */
const isWord = (id: string) => {
  const identity = studyIdentity(id)
  return (word: StudyWord) => studyIdentity(word.id) === identity
}

export const findWord = (words: readonly StudyWord[] | undefined, id: string) =>
  words?.find(isWord(id))

export const overlaidWords = ({ data, updatedAt }: StudyPageState, writes: StudyWrites) =>
  data?.words.map((word) => writes.word(word, updatedAt)) ?? null

/** A word that has left the page by a change in this view stays in its place, to be undone. */
export function listWithChanges(page: StudyPageState, writes: StudyWrites): StudyWord[] | null {
  const words = overlaidWords(page, writes) ?? []
  // Lower places go in first, so that each later index still fits: a at 0 and b at 1, put into a
  // page of c, give a, b, c. The map has made a new array, so the sort leaves the receipts alone.
  const changes = writes.receipts
    .map(({ intent }) => intent.command)
    .sort((a, b) => (a.index ?? 0) - (b.index ?? 0))
  for (const { original, index = 0 } of changes) {
    if (original && !findWord(words, original.id))
      words.splice(Math.max(0, index), 0, writes.word(original))
  }
  return page.data || words.length > 0 ? words : null
}

type Change = {
  word: StudyWord
  /** Without one the word is marked as known or to be learned again, or its last change is undone. */
  target?: StudyStatus
  list: readonly StudyWord[]
  receipts: StudyWrites['receipts']
}

export function progressWrite({ word, target, list, receipts }: Change): ProgressWrite {
  const earlier = receipts.find(
    ({ intent: { command } }) => !command.undo && isWord(word.id)(command.word),
  )
  const previous = earlier?.receipt?.previous
  // A second change takes the original and the index from the first, since by now the word may be
  // altered or gone from the page.
  const original = earlier?.intent.command.original ?? findWord(list, word.id)
  const index = earlier?.intent.command.index ?? list.findIndex(({ id }) => id === word.id)
  const write = { kind: 'progress', word, original, index } as const
  if (previous && !target) {
    // Being mastered outranks an override, which outranks the status the word had in the list.
    const before = previous.mastered
      ? 'mastered'
      : (previous.progress_override ?? original?.status ?? 'pending')
    return { ...write, target: before, restore: previous, undo: true }
  }
  const opposite = word.status === 'mastered' ? 'learned' : 'mastered'
  return { ...write, target: target ?? opposite, baseline: previous }
}
