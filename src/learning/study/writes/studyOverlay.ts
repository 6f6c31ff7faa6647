import type { StudyWord } from '../reads/StudySnapshot'
import { claimOf, wordResource, type StudyWriteCommand } from './StudyWriteCommand'
import type { StudyWriteOperation, StudyWriteView } from './StudyWriteView'

type Kind = StudyWriteCommand['kind']
export type OperationOf<K extends Kind> = StudyWriteOperation<
  Extract<StudyWriteCommand, { kind: K }>
>

/**
 * Lays writes over what a screen has read. `dataTime` is when that was read, in milliseconds: a
 * write is shown until the data is newer than its commit, and a failed one isn't shown at all.
 */
export function studyOverlay(
  operations: readonly StudyWriteOperation[],
  { view, keepReceipts }: { view: StudyWriteView; keepReceipts: boolean },
) {
  const live = operations.filter(({ status }) => status !== 'error')
  const writesOf = <K extends Kind>(kind: K, identityId: string) => {
    const resource = wordResource(kind, identityId)
    return live.filter(({ intent }) => intent.resource === resource) as OperationOf<K>[]
  }
  const ownProgress = live.filter(
    ({ intent }) => intent.view === view && intent.command.kind === 'progress',
  ) as OperationOf<'progress'>[]

  return {
    word(word: StudyWord, dataTime = 0): StudyWord {
      const latest = writesOf('progress', word.id).at(-1)
      if (!latest) return word
      const { command } = latest.intent
      // A list that offers an undo goes on showing the word that has left it.
      const isKept = keepReceipts && latest.intent.view === view && command.original
      if (!isKept && isReflected(latest, dataTime)) return word
      return { ...word, status: command.target, manual: claimOf(command).mastered === 1 }
    },

    saved(identityId: string, fallback: boolean, dataTime: number): boolean {
      const latest = writesOf('saved', identityId).at(-1)
      return latest && !isReflected(latest, dataTime) ? latest.intent.command.saved : fallback
    },

    memberships(identityId: string, bookIds: readonly string[], dataTime: number): string[] {
      const books = new Set(bookIds)
      const writes = writesOf('membership', identityId)
      for (const write of lastOfEach(writes, ({ intent }) => intent.command.book)) {
        if (isReflected(write, dataTime)) continue
        const { book, present } = write.intent.command
        if (present) books.add(book)
        else books.delete(book)
      }
      return [...books]
    },

    title(book: { id: string; title: string }, dataTime: number): string {
      const isRename = ({ intent: { command } }: StudyWriteOperation) =>
        command.kind === 'rename' && command.book === book.id
      const latest = live.findLast(isRename) as OperationOf<'rename'> | undefined
      return latest && !isReflected(latest, dataTime) ? latest.intent.command.title : book.title
    },

    /** In any view of the space. */
    pending(kind: Kind, identityId?: string): boolean {
      return (identityId ? writesOf(kind, identityId) : live).some(
        ({ status, intent }) => status === 'pending' && intent.command.kind === kind,
      )
    },

    /** The view's latest change of progress for each word, which is what an undo needs. */
    receipts: keepReceipts ? lastOfEach(ownProgress, ({ intent }) => intent.resource) : [],
  }
}

const isReflected = (
  { receipt }: Pick<StudyWriteOperation, 'receipt'>,
  dataTime: number,
): boolean => receipt !== undefined && dataTime > receipt.committedAt

const lastOfEach = <T>(items: readonly T[], keyOf: (item: T) => string): T[] => [
  ...new Map(items.map((item) => [keyOf(item), item])).values(),
]
