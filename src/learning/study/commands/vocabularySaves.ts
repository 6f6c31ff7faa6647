import type { QueryClient } from '@tanstack/react-query'
import { t } from '@/i18n/translator'
import { accountCommand } from '@/lib/commands/accountCommand'
import { parseJson } from '@/lib/ids/publicIds'
import { LISTED, type SqlWriter } from '@/lib/replica/rowBatches'
import { publishStudyChange } from '@/lib/replica/studyChanges'
import { ContractError } from '@/lib/errors/contractFault'
import type { WaitOptions } from '@/lib/state/operationWait'
import { asRecord, isWritten } from '@/lib/valueChecks'
import { crypto } from '@/platform/crypto'
import {
  decodeId,
  decodeTime,
  preparedChange,
  type PreparedChange,
  recordedNow,
} from './commandInputs'
import { answeredRequests, forgetRequest, wasRequested } from './missingContent'
import { studyWriteReceipt, type StudyWriteReceipt } from './studyWriteReceipt'

/** Where in a clip's subtitle a word was saved. */
export type VocabularySource = { clipId: string; tokenId: string }

export type VocabularySave = {
  scopeId: string
  identityId: string
  saved: boolean
  source?: VocabularySource
}

type SetInput = VocabularySave & { kind: 'set'; saveId: string; recordedAt: string }
export type VocabularyWriteInput =
  SetInput | { kind: 'delete'; scopeId: string; identityIds: readonly string[]; recordedAt: string }

const writeVocabulary = accountCommand<VocabularyWriteInput, StudyWriteReceipt>({
  key: 'learning.vocabulary.write',
  version: 1,
  decode: decodeWrite,
  orderingKey: ({ scopeId }) => `vocabulary:${scopeId}`,
  async apply({ store }, input) {
    const owner = await store.getOptional<{ user_id: string }>(
      `SELECT user_id FROM learning_spaces
       WHERE id = ? AND user_id IN (SELECT user_id FROM account_preferences)`,
      [input.scopeId],
    )
    if (!owner) throw notYetAvailable()
    if (input.kind === 'set' && input.saved) await save(store, input, owner.user_id)
    else await remove(store, input)
    return { committedAt: Date.now() }
  },
  result: studyWriteReceipt,
  committed(input) {
    const { scopeId: spaceId } = input
    const identityIds = wordsOf(input)
    if (input.kind === 'set') {
      forgetRequest({ spaceId, wordId: input.identityId })
      if (input.source) forgetRequest({ spaceId, clipId: input.source.clipId })
    }
    publishStudyChange({ kind: 'saved', spaceId, identityIds })
  },
})

export function prepareVocabularySaved(input: VocabularySave, client?: QueryClient) {
  const write = { ...input, kind: 'set', saveId: crypto.randomUuid(), ...recordedNow() }
  return prepare(write, client)
}

export function prepareVocabularyRemoval(
  scopeId: string,
  identityIds: Iterable<string>,
  client?: QueryClient,
) {
  const write = { kind: 'delete', scopeId, identityIds: [...identityIds], ...recordedNow() }
  return prepare(write, client)
}

/** The content that a commit waits for is fetched while it waits. */
function prepare(write: unknown, client?: QueryClient): PreparedChange<StudyWriteReceipt> {
  const operation = writeVocabulary.prepare(write, client)
  return Object.freeze({
    ...preparedChange(operation),
    async commit(wait?: WaitOptions) {
      const known = new Set<string>()
      for (;;) {
        try {
          return await operation.commit(wait)
        } catch (error) {
          const answered = isNotYetAvailable(error) ? await answeredRequests() : []
          if (answered.every((request) => known.has(request))) throw error
          answered.forEach((request) => known.add(request))
        }
      }
    },
  })
}

/** A word that is saved already keeps its first source and time. */
async function save(store: SqlWriter, input: SetInput, userId: string): Promise<void> {
  const { saveId, scopeId, identityId, recordedAt } = input
  const source = input.source && (await findSource(store, input, input.source))
  const saved = 'SELECT id FROM vocabulary_saves WHERE space_id = ? AND identity_id = ?'
  if (await store.getOptional(saved, [scopeId, identityId])) return
  const entry = 'SELECT id FROM cache_study_entries WHERE identity_id = ? LIMIT 1'
  if (!(await store.getOptional(entry, [identityId]))) {
    throw wasRequested({ spaceId: scopeId, wordId: identityId })
      ? invalidWrite()
      : notYetAvailable()
  }
  await store.execute(
    `INSERT INTO vocabulary_saves
       (id, user_id, space_id, identity_id, source_clip_id, source_token_id, saved_at)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
    [
      saveId,
      userId,
      scopeId,
      identityId,
      source?.clipId ?? null,
      source?.tokenId ?? null,
      recordedAt,
    ],
  )
}

/**
 * The source, once its clip shows that the word stands there. Waiting for a clip that never comes
 * back would hold up every later change of the vocabulary, so then there is none.
 */
async function findSource(
  store: SqlWriter,
  { scopeId, identityId }: SetInput,
  source: VocabularySource,
): Promise<VocabularySource | undefined> {
  const { clipId, tokenId } = source
  if (await isGone(store, source)) return undefined
  // Not only among the readable ones: a clip whose poster is outdated still has its words.
  const clip = await store.getOptional<{ material: string }>(
    'SELECT material FROM cache_space_clip_materials WHERE space_id = ? AND clip_id = ?',
    [scopeId, clipId],
  )
  const { tokens } = asRecord(asRecord(parseJson(clip?.material)).transcript)
  if (!Array.isArray(tokens)) {
    if (wasRequested({ spaceId: scopeId, clipId })) return undefined
    throw notYetAvailable()
  }
  const isSource = (token: Record<string, unknown>) =>
    token.tokenId === tokenId && decodeId('idn_', token.identityId) === identityId
  if (!tokens.map(asRecord).some(isSource)) throw invalidWrite()
  return source
}

/** Whether the clip was withdrawn, or reported by the learner. */
async function isGone(store: SqlWriter, { clipId }: VocabularySource): Promise<boolean> {
  const reason = await store.getOptional(
    `SELECT id FROM local_clip_versions WHERE id = ? AND available = 0
     UNION ALL SELECT id FROM clip_quality_reports WHERE clip_id = ?`,
    [clipId, clipId],
  )
  return reason !== null
}

async function remove(store: SqlWriter, input: VocabularyWriteInput): Promise<void> {
  await store.execute(
    `DELETE FROM vocabulary_saves WHERE space_id = ? AND identity_id IN ${LISTED}`,
    [input.scopeId, JSON.stringify(wordsOf(input))],
  )
}

const wordsOf = (input: VocabularyWriteInput) =>
  input.kind === 'set' ? [input.identityId] : input.identityIds

function decodeWrite(raw: unknown): VocabularyWriteInput {
  const { kind, saved, source, identityIds, ...input } = asRecord(raw)
  const scopeId = required(decodeId('spc_', input.scopeId))
  const recordedAt = required(decodeTime(input.recordedAt))
  if (kind === 'delete' && Array.isArray(identityIds)) {
    const words = new Set(identityIds.map((id) => required(decodeId('idn_', id))))
    return { kind, scopeId, recordedAt, identityIds: [...words] }
  }
  if (kind !== 'set' || typeof saved !== 'boolean') throw invalidWrite()
  const identityId = required(decodeId('idn_', input.identityId))
  const saveId = required(decodeId('sav_', input.saveId))
  const write: SetInput = { kind, scopeId, recordedAt, identityId, saved, saveId }
  if (source === undefined) return write
  const { clipId, tokenId } = asRecord(source)
  if (!saved || !isWritten(tokenId)) throw invalidWrite()
  return { ...write, source: { clipId: required(decodeId('clp_', clipId)), tokenId } }
}

function required(value: string | null): string {
  if (value === null) throw invalidWrite()
  return value
}

const invalidWrite = () =>
  new ContractError({
    code: 'invalid-vocabulary-write',
    category: 'validation',
    recovery: 'change-input',
    message: t('无法记入词本。'),
  })

const NOT_YET_AVAILABLE = 'vocabulary-dependency-unavailable'

const isNotYetAvailable = (error: unknown) =>
  error instanceof ContractError && error.fault.code === NOT_YET_AVAILABLE

const notYetAvailable = () =>
  new ContractError({
    code: NOT_YET_AVAILABLE,
    category: 'dependency',
    recovery: 'wait',
    message: t('学习内容尚未准备完整，请重试。'),
  })
