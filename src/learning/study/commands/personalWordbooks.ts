import type { QueryClient } from '@tanstack/react-query'
import { accountCommand } from '@/lib/commands/accountCommand'
import { accountStore } from '@/lib/commands/accountStore'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { stableUuid } from '@/lib/ids/stableUuid'
import type { SqlWriter } from '@/lib/replica/rowBatches'
import { runAccountOperation } from '@/lib/query/accountState'
import { asRecord } from '@/lib/valueChecks'
import { crypto } from '@/platform/crypto'
import { decodeId, decodeTime, loadSpaceOwner, recordedNow } from './commandInputs'
import { studyWriteReceipt, type StudyWriteReceipt } from './studyWriteReceipt'

type Book = { spaceId: string; bookId: string; recordedAt: string }

export type WordbookWriteInput = Book &
  (
    | { kind: 'create'; title: string; initialIdentity?: string }
    | { kind: 'rename'; title: string }
    | { kind: 'member'; identityId: string; present: boolean }
  )

/** In code points: an emoji is one character to the learner. */
export const LONGEST_WORDBOOK_TITLE = 50

const writeWordbook = accountCommand<WordbookWriteInput, StudyWriteReceipt>({
  key: 'learning.wordbook.write',
  version: 1,
  decode: decodeWrite,
  orderingKey: ({ spaceId, bookId }) => `book:${spaceId}:${bookId}`,
  async apply({ store }, input) {
    await applyWrite(store, input)
    return { committedAt: Date.now(), ...(input.kind === 'create' && { id: input.bookId }) }
  },
  result: studyWriteReceipt,
})

export function prepareCreatePersonalWordbook(
  spaceId: string,
  title: string,
  initialIdentity?: string,
  client?: QueryClient,
) {
  const book = { spaceId, bookId: crypto.randomUuid(), ...recordedNow() }
  return writeWordbook.prepare({ kind: 'create', ...book, title, initialIdentity }, client)
}

export function preparePersonalRename(
  spaceId: string,
  bookId: string,
  title: string,
  client?: QueryClient,
) {
  return writeWordbook.prepare({ kind: 'rename', spaceId, bookId, title, ...recordedNow() }, client)
}

export function preparePersonalMembership(
  spaceId: string,
  bookId: string,
  identityId: string,
  present: boolean,
  client?: QueryClient,
) {
  const book = { spaceId, bookId, ...recordedNow() }
  return writeWordbook.prepare({ kind: 'member', ...book, identityId, present }, client)
}

/** The UUIDs of the learner's own books that hold this word. */
export function personalMemberships(spaceId: string, identityId: string): Promise<string[]> {
  return runAccountOperation(async (lease) => {
    const store = await accountStore(lease)
    const rows = await store.getAll<{ wordbook_id: string }>(
      'SELECT wordbook_id FROM personal_wordbook_members WHERE space_id = ? AND identity_id = ?',
      [decodeId('spc_', spaceId), decodeId('idn_', identityId)],
    )
    return rows.map(({ wordbook_id }) => wordbook_id)
  })
}

async function applyWrite(store: SqlWriter, input: WordbookWriteInput): Promise<void> {
  const { spaceId, bookId, recordedAt } = input
  const userId = await loadSpaceOwner(store, spaceId)
  const exists = await store.getOptional(
    'SELECT id FROM personal_wordbooks WHERE id = ? AND space_id = ?',
    [bookId, spaceId],
  )
  if (input.kind === 'create') {
    if (!exists) {
      await store.execute(
        `INSERT INTO personal_wordbooks (id, user_id, space_id, title, created_at, updated_at)
         VALUES (?, ?, ?, ?, ?, ?)`,
        [bookId, userId, spaceId, input.title, recordedAt, recordedAt],
      )
    }
    const identityId = decodeId('idn_', input.initialIdentity)
    if (identityId) await addMember(store, { ...input, userId, identityId })
  } else if (!exists) {
    throw new Error('Collection is unavailable.')
  } else if (input.kind === 'rename') {
    await store.execute('UPDATE personal_wordbooks SET title = ?, updated_at = ? WHERE id = ?', [
      input.title,
      recordedAt,
      bookId,
    ])
  } else if (input.present) {
    await addMember(store, { ...input, userId })
  } else {
    await store.execute(
      `DELETE FROM personal_wordbook_members
       WHERE space_id = ? AND wordbook_id = ? AND identity_id = ?`,
      [spaceId, bookId, input.identityId],
    )
  }
}

async function addMember(store: SqlWriter, member: Book & { userId: string; identityId: string }) {
  const { userId, spaceId, bookId, identityId, recordedAt } = member
  // Two devices that add the same word write the same row.
  const id = stableUuid(['member', bookId, identityId].join('\0'))
  await store.execute(
    `INSERT INTO personal_wordbook_members
       (id, user_id, space_id, wordbook_id, identity_id, created_at)
     SELECT ?, ?, ?, ?, ?, ? WHERE NOT EXISTS
       (SELECT 1 FROM personal_wordbook_members WHERE wordbook_id = ? AND identity_id = ?)`,
    [id, userId, spaceId, bookId, identityId, recordedAt, bookId, identityId],
  )
}

function decodeWrite(raw: unknown): WordbookWriteInput {
  const input = asRecord(raw)
  const spaceId = decodeId('spc_', input.spaceId)
  const bookId = decodeId('wbk_', input.bookId)
  const recordedAt = decodeTime(input.recordedAt)
  if (!spaceId || !bookId || !recordedAt) throw new Error('Invalid collection operation.')
  const book = { spaceId, bookId, recordedAt }
  const { kind, present, initialIdentity } = input

  if (kind === 'rename') return { kind, ...book, title: decodeTitle(input.title) }
  if (kind === 'create') {
    const title = decodeTitle(input.title)
    if (initialIdentity == null) return { kind, ...book, title }
    if (!decodeId('idn_', initialIdentity)) throw new Error('Invalid identity.')
    return { kind, ...book, title, initialIdentity: String(initialIdentity) }
  }
  const identityId = decodeId('idn_', input.identityId)
  if (kind !== 'member' || !identityId || typeof present !== 'boolean') {
    throw new Error('Invalid collection member.')
  }
  return { kind, ...book, identityId, present }
}

function decodeTitle(value: unknown): string {
  const title = typeof value === 'string' ? value.trim() : ''
  if (title && [...title].length <= LONGEST_WORDBOOK_TITLE) return title
  throw new LocalizedError('词集名称须为 1–50 个字符')
}
