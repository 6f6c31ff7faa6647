import type { QueryClient } from '@tanstack/react-query'
import type { PreparedChange } from '../commands/commandInputs'
import { prepareProgressClaim } from '../commands/manualMastery'
import {
  prepareCreatePersonalWordbook,
  preparePersonalMembership,
  preparePersonalRename,
} from '../commands/personalWordbooks'
import type { ProgressClaim, StudyWriteReceipt } from '../commands/studyWriteReceipt'
import {
  prepareVocabularyRemoval,
  prepareVocabularySaved,
  type VocabularySource,
} from '../commands/vocabularySaves'
import type { StudyStatus, StudyWord } from '../reads/StudySnapshot'
import { studyIdentity } from '../studyIdentity'

export type ProgressWrite = {
  kind: 'progress'
  word: StudyWord
  target: StudyStatus
  /** For an undo: the state to go back to. */
  restore?: ProgressClaim
  /** The state before the first of several changes of this word, which is what an undo restores. */
  baseline?: ProgressClaim
  /** The word as the screen first showed it. */
  original?: StudyWord
  traceId?: string
  /** The screen's own notes, which come back with the operation. */
  undo?: boolean
  index?: number
}

export type StudyWriteCommand =
  | ProgressWrite
  | { kind: 'saved'; identity: string; saved: boolean; source?: VocabularySource }
  | { kind: 'membership'; identity: string; book: string; present: boolean }
  | { kind: 'create'; title: string; initialIdentity?: string }
  | { kind: 'rename'; book: string; title: string }
  | { kind: 'delete'; ids: readonly string[] }
  | { kind: 'selection'; ids: readonly string[] }

export type StudyWriteTask = PreparedChange<StudyWriteReceipt>

/** What a write changes. Of each resource only one write is under way at a time. */
export function resourceOf(command: StudyWriteCommand): string {
  if ('identity' in command) return wordResource(command.kind, command.identity)
  if (command.kind === 'progress') return wordResource(command.kind, command.word.id)
  return `${command.kind}:${'book' in command ? command.book : ''}`
}

export const wordResource = (kind: StudyWriteCommand['kind'], identityId: string): string =>
  `${kind}:${studyIdentity(identityId)}`

/** Whether the later of two writes may have undone the earlier one. */
export function areRelated(left: StudyWriteCommand, right: StudyWriteCommand): boolean {
  const saved = new Set(savedWordsOf(left))
  return resourceOf(left) === resourceOf(right) || savedWordsOf(right).some((id) => saved.has(id))
}

/** The account command of a write. A selection has none yet: its books are installed first. */
export function prepareStudyWrite(
  spaceId: string,
  command: StudyWriteCommand,
  client: QueryClient,
): StudyWriteTask | undefined {
  switch (command.kind) {
    case 'progress':
      return prepareProgressClaim(
        spaceId,
        command.word.id,
        claimOf(command),
        command.traceId,
        client,
      )
    case 'saved': {
      const { identity: identityId, saved, source } = command
      return prepareVocabularySaved({ scopeId: spaceId, identityId, saved, source }, client)
    }
    case 'membership':
      return preparePersonalMembership(
        spaceId,
        command.book,
        command.identity,
        command.present,
        client,
      )
    case 'create':
      return prepareCreatePersonalWordbook(spaceId, command.title, command.initialIdentity, client)
    case 'rename':
      return preparePersonalRename(spaceId, command.book, command.title, client)
    case 'delete':
      return prepareVocabularyRemoval(spaceId, command.ids, client)
    case 'selection':
      return undefined
  }
}

export function claimOf({ restore, target }: ProgressWrite): ProgressClaim {
  if (restore) return restore
  return target === 'mastered'
    ? { mastered: 1, progress_override: null }
    : { mastered: 0, progress_override: target }
}

function savedWordsOf(command: StudyWriteCommand): string[] {
  if (command.kind === 'saved') return [studyIdentity(command.identity)]
  return command.kind === 'delete' ? command.ids.map(studyIdentity) : []
}
