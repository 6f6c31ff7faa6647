import {
  AVAILABLE_INTERFACE_LANGUAGES,
  INTERFACE_LANGUAGES,
  type InterfaceLanguageOption,
} from '@/i18n/languages'
import { t } from '@/i18n/translator'
import { accountCommand } from '@/lib/commands/accountCommand'
import type { CommandOperation } from '@/lib/commands/commandOperation'
import type { CommandApplyContext } from '@/lib/commands/commandStore'
import { asUuid } from '@/lib/ids/publicIds'
import { replicaRead, type ReadContract } from '@/lib/query/reads'
import { ensureAccountData } from '@/lib/replica/accountSync'
import { effectiveSupportLanguage } from '@/lib/replica/replicaViews'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { ContractError } from '@/lib/state/contractFault'
import { asRecord, isTime } from '@/lib/valueChecks'

/** The language of the interface, of subtitle translations and of glosses. */
export type LanguagePreference = { effectiveSupportLanguage: string }

type LanguageChange = { scopeId: string; value: string; recordedAt: string }

/** What a caller may do with a change that it has prepared. */
export type PreparedLanguageChange = Pick<
  CommandOperation<LanguagePreference>,
  'id' | 'commit' | 'cloud' | 'snapshot' | 'subscribe'
>

const TABLES = ['account_preferences', 'learning_spaces']

const changeLanguage = accountCommand<LanguageChange, LanguagePreference>({
  key: 'learning.preferences.language',
  version: 1,
  decode: decodeChange,
  apply: applyLanguage,
  result: decodePreference,
})

/** Nothing changes before the caller commits it. Only a language on offer can be chosen. */
export function prepareInterfaceLanguage(
  scopeId: string,
  languageTag: string,
): PreparedLanguageChange {
  if (!offers(AVAILABLE_INTERFACE_LANGUAGES, languageTag)) throw invalidLanguage()
  const recordedAt = new Date().toISOString()
  const { id, commit, cloud, snapshot, subscribe } = changeLanguage.prepare({
    scopeId,
    value: languageTag,
    recordedAt,
  })
  return Object.freeze({ id, commit, cloud, snapshot, subscribe })
}

export function languagePreferenceRead(scopeId: string): ReadContract<LanguagePreference> {
  return replicaRead(
    ['language-preference', scopeId],
    TABLES,
    async () => {
      const preference = await loadLearningPreferencesFromSync(scopeId)
      if (!preference) throw preferencesUnavailable()
      return preference
    },
    { languageIndependent: true },
  )
}

/** Null while this device doesn't know both the account's preferences and its space. */
export async function loadLearningPreferencesFromSync(
  scopeId: string,
): Promise<LanguagePreference | null> {
  await ensureAccountData()
  const spaceId = asUuid('spc_', scopeId)
  if (!spaceId) return null
  const row = await powerSyncDatabase.getOptional<{ language: string | null }>(
    `SELECT coalesce(preferences.support_language, space.target_language) AS language
     FROM learning_spaces AS space
     JOIN (SELECT * FROM account_preferences LIMIT 1) AS preferences
       ON preferences.user_id = space.user_id
     WHERE space.id = ?`,
    [spaceId],
  )
  return row && { effectiveSupportLanguage: effectiveSupportLanguage(row.language) }
}

async function applyLanguage(
  { store }: CommandApplyContext,
  { scopeId, value, recordedAt }: LanguageChange,
): Promise<LanguagePreference> {
  const preferences = await store.getOptional<{ id: string; user_id: string }>(
    'SELECT id, user_id FROM account_preferences LIMIT 1',
  )
  const space = await store.getOptional<{ user_id: string }>(
    'SELECT user_id FROM learning_spaces WHERE id = ?',
    [scopeId],
  )
  if (!preferences || !space) throw preferencesUnavailable()
  if (preferences.user_id !== space.user_id) throw ownerMismatch()

  await store.execute(
    `UPDATE account_preferences
     SET support_language = ?, revision = coalesce(revision, 0) + 1, updated_at = ?
     WHERE id = ?`,
    [value, recordedAt, preferences.id],
  )
  await store.execute(
    `UPDATE learning_spaces
     SET support_language_override = NULL, revision = coalesce(revision, 0) + 1, updated_at = ?
     WHERE user_id = ? AND support_language_override IS NOT NULL`,
    [recordedAt, preferences.user_id],
  )
  // Clips are kept with their translations, in the language in which they were delivered.
  await store.execute('DELETE FROM cache_space_clip_materials')
  await store.execute(
    "DELETE FROM content_cache_entries WHERE key GLOB 'clip:*' OR key GLOB 'window:*'",
  )
  return { effectiveSupportLanguage: value }
}

function decodeChange(raw: unknown): LanguageChange {
  const { scopeId, value, recordedAt } = asRecord(raw)
  const spaceId = typeof scopeId === 'string' ? asUuid('spc_', scopeId) : null
  if (!spaceId || typeof value !== 'string' || !isTime(recordedAt)) throw invalidPreference()
  if (!isKnownLanguage(value)) throw invalidLanguage()
  return { scopeId: spaceId, value, recordedAt: new Date(recordedAt).toISOString() }
}

function decodePreference(raw: unknown): LanguagePreference {
  const language = asRecord(raw).effectiveSupportLanguage
  if (!isKnownLanguage(language)) throw invalidLanguage()
  return { effectiveSupportLanguage: language }
}

/** A change that was written down before a language was switched off still counts. */
function isKnownLanguage(tag: unknown): tag is string {
  return offers(INTERFACE_LANGUAGES, tag) || offers(AVAILABLE_INTERFACE_LANGUAGES, tag)
}

const offers = (options: readonly InterfaceLanguageOption[], tag: unknown) =>
  options.some(({ languageTag }) => languageTag === tag)

const invalidPreference = () =>
  new ContractError({
    code: 'invalid-learning-preference',
    category: 'validation',
    recovery: 'change-input',
    message: t('无法同步学习副本。'),
  })

const invalidLanguage = () =>
  new ContractError({
    code: 'invalid-interface-language',
    category: 'validation',
    recovery: 'change-input',
    message: t('无法保存账号语言偏好。'),
  })

const preferencesUnavailable = () =>
  new ContractError({
    code: 'learning-preferences-unavailable',
    category: 'dependency',
    recovery: 'wait',
    message: t('无法同步学习副本。'),
  })

const ownerMismatch = () =>
  new ContractError({
    code: 'learning-preferences-owner-mismatch',
    category: 'authorization',
    recovery: 'none',
    message: t('无法同步学习副本。'),
  })
