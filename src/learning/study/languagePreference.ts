/*
 * Changes and reads the one language that an account's interface and translations share.
 * prepareInterfaceLanguage checks the tag and wraps the command changeLanguage; committing it runs
 * applyLanguage, which writes the account's row, clears what the spaces had set for themselves and
 * drops translated content. languagePreferenceRead then finds the new value through
 * loadPreferenceRow, in the tables that the command has written. Tags are checked against a
 * narrower list when they are chosen than when a recorded change is decoded.
 */
import {
  AVAILABLE_INTERFACE_LANGUAGES,
  INTERFACE_LANGUAGES,
  type InterfaceLanguageOption,
} from '@/i18n/languages'
import { t } from '@/i18n/translator'
import { contentInvalidated } from '@/learning/content/contentRequests'
import { clearTranslatedContent } from '@/learning/content/invalidateContent'
import { accountCommand } from '@/lib/commands/accountCommand'
import type { CommandApplyContext } from '@/lib/commands/commandStore'
import { replicaRead, type ReadContract } from '@/lib/query/reads'
import { effectiveSupportLanguage } from '@/lib/replica/replicaViews'
import { ContractError } from '@/lib/errors/contractFault'
import { asRecord } from '@/lib/valueChecks'
import { preparedChange, recordedNow, type PreparedChange } from './commands/commandInputs'
import {
  decodePreferenceInput,
  loadPreferenceRow,
  PREFERENCE_TABLES,
  preferencesUnavailable,
  requireOwnPreferences,
  type PreferenceInput,
} from './learningPreferences'

/** The language of the interface, of subtitle translations and of glosses. */
export type LanguagePreference = { effectiveSupportLanguage: string }

export type PreparedLanguageChange = PreparedChange<LanguagePreference>

const changeLanguage = accountCommand<PreferenceInput, LanguagePreference>({
  key: 'learning.preferences.language',
  version: 1,
  // The shared decoder checks the space, the time and that the value is text; whether that text is
  // a language is decided here.
  decode(raw) {
    const input = decodePreferenceInput(raw)
    return { ...input, value: decodeLanguage(input.value) }
  },
  apply: applyLanguage,
  result: (raw) => ({
    effectiveSupportLanguage: decodeLanguage(asRecord(raw).effectiveSupportLanguage),
  }),
  committed: contentInvalidated,
})

/** Nothing changes before the caller commits it. Only a language on offer can be chosen. */
export function prepareInterfaceLanguage(
  scopeId: string,
  languageTag: string,
): PreparedLanguageChange {
  // Throws before a command is prepared, so the caller gets the refusal at once and not as a
  // rejected commit.
  if (!offers(AVAILABLE_INTERFACE_LANGUAGES, languageTag)) throw invalidLanguage()
  return preparedChange(changeLanguage.prepare({ scopeId, value: languageTag, ...recordedNow() }))
}

export function languagePreferenceRead(scopeId: string): ReadContract<LanguagePreference> {
  return replicaRead(
    ['language-preference', scopeId],
    PREFERENCE_TABLES,
    async () => {
      // Null becomes a fault with the recovery "wait", since the rows may still arrive.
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
  const row = await loadPreferenceRow(scopeId)
  return row && { effectiveSupportLanguage: effectiveSupportLanguage(row.language) }
}

async function applyLanguage(
  { store }: CommandApplyContext,
  { scopeId, value, recordedAt }: PreferenceInput,
): Promise<LanguagePreference> {
  // Comes before the writes: for missing rows or another learner's space it throws, and nothing
  // has been changed yet.
  const { preferencesId, userId } = await requireOwnPreferences(store, scopeId)
  // A revision that is null counts as 0, so it becomes 1, and 4 becomes 5.
  await store.execute(
    `UPDATE account_preferences
     SET support_language = ?, revision = coalesce(revision, 0) + 1, updated_at = ?
     WHERE id = ?`,
    [value, recordedAt, preferencesId],
  )
  // Covers all of the user's spaces, not just the one in scope, so that none keeps a language of
  // its own. Spaces without an override keep their revision and time.
  await store.execute(
    `UPDATE learning_spaces
     SET support_language_override = NULL, revision = coalesce(revision, 0) + 1, updated_at = ?
     WHERE user_id = ? AND support_language_override IS NOT NULL`,
    [recordedAt, userId],
  )
  // Clips are kept with their translations, in the language in which they were delivered.
  await clearTranslatedContent(store)
  return { effectiveSupportLanguage: value }
}

/** A change that was written down before a language was switched off still counts. */
function decodeLanguage(tag: unknown): string {
  // Either list is enough, which is wider than the check in prepareInterfaceLanguage.
  const isKnown = offers(INTERFACE_LANGUAGES, tag) || offers(AVAILABLE_INTERFACE_LANGUAGES, tag)
  if (!isKnown) throw invalidLanguage()
  return String(tag)
}

/**
 * Compares exactly: "zh-hant" doesn't match "zh-Hant", and a value that isn't a string matches
 * nothing.
 */
const offers = (options: readonly InterfaceLanguageOption[], tag: unknown) =>
  options.some(({ languageTag }) => languageTag === tag)

/**
 * A function, so that the message is translated when the error is thrown and not when the module
 * loads.
 */
const invalidLanguage = () =>
  new ContractError({
    code: 'invalid-interface-language',
    category: 'validation',
    recovery: 'change-input',
    message: t('无法保存账号语言偏好。'),
  })
