/*
 * Answers a tap on a word with what the local cache holds, going to the server only where the
 * caller allows it. The word is first settled to one identity, then its row is loaded and
 * projected into the shape for display, with stored JSON filtered on the way. Recording the use
 * and renewing a cached entry run beside the answer, and their failures are only logged.
 */
import { onlineManager } from '@tanstack/react-query'
import { errorText } from '@/lib/errors/errorText'
import { asPublicId, asUuid, parseJson } from '@/lib/ids/publicIds'
import { ensureSpaceData } from '@/lib/account-sync/accountSync'
import { effectiveSupportLanguage } from '@/lib/replica/replicaViews'
import { loadSpaceLanguages } from '@/lib/replica/spaceLanguages'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { debugFail } from '@/lib/telemetry/debugLog'
import { isFilled, isRecord } from '@/lib/valueChecks'
import { findExactDictionaryIdentity } from './dictionaryContent'
import { projectDictionaryExtensions, projectSenseAnnotations } from './dictionaryEntry'
import type { DictionaryEntryRow } from './dictionaryEntryRow'
import { touchStudyEntries } from './studyCache'
import { ensureStudyEntries, refreshStudyEntry } from './studyEntries'
import type { WordLookupEntry, WordLookupResult, WordLookupSense } from './WordLookupResult'
import { loadEntryRows } from './writeStudyEntries'

/** Stands before the text of a word whose identity isn't known. */
export const TEXT_REFERENCE = 'query:'

/**
 * What a word means in the learner's language. `word` is its identity, or a text reference. Null
 * when it isn't exactly one word, or has no entry. With `revalidate` the cached entry is given at
 * once, and a newer one is announced as a study change.
 */
export async function loadWordLookupFromSync(
  spaceId: string,
  word: string,
  query: string,
  mayFetch = false,
  { revalidate = false }: { revalidate?: boolean } = {},
): Promise<WordLookupResult | null> {
  // Comes before the languages are read, since they are taken from the local data of this space.
  await ensureSpaceData(spaceId)
  const space = asUuid('spc_', spaceId)
  const languages = space && query ? await loadSpaceLanguages(powerSyncDatabase, space) : null
  if (!languages) return null
  const supportLanguage = effectiveSupportLanguage(languages.preferredLanguage)
  const options = { supportLanguage, mayFetch, revalidate }

  // For a text reference the text looked up is `query`; what follows the prefix in `word` is not
  // read.
  const identity = word.startsWith(TEXT_REFERENCE)
    ? await identify(query, options)
    : asUuid('idn_', word)
  const row = identity ? await loadEntry(identity, options) : undefined
  const identityId = asPublicId('idn_', row?.identity_id)
  if (!row || !identityId) return null

  // Looks in this space alone, so a word saved in another space can still be saved here.
  const save = await powerSyncDatabase.getOptional(
    'SELECT id FROM vocabulary_saves WHERE space_id = ? AND identity_id = ?',
    [space, row.identity_id],
  )
  // Not waited for: the learner has just tapped, and a write may have to queue behind others.
  powerSyncDatabase
    .writeTransaction((store) => touchStudyEntries(store, [row.identity_id], supportLanguage))
    .catch(logFailure('study_cache_touch_failed'))
  return {
    query,
    targetLanguage: languages.targetLanguage,
    supportLanguage,
    entries: [projectEntry(identityId, row)],
    canSaveVocabulary: !save,
  }
}

/** The senses that can be shown of stored ones, however those look. */
export function projectSenses(stored: unknown): WordLookupSense[] {
  // Anything but a list gives no senses, and a sense left without glosses after filtering is
  // dropped. What remains keeps its order, which projectEntry relies on when it takes the reading
  // of the first.
  if (!Array.isArray(stored)) return []
  return stored
    .filter(isRecord)
    .map((sense) => ({
      annotations: projectSenseAnnotations(sense.annotations),
      explanation: isFilled(sense.explanation) ? sense.explanation : undefined,
      partsOfSpeech: textsOf(sense.parts_of_speech),
      glosses: textsOf(sense.gloss),
      examples: [],
    }))
    .filter(({ glosses }) => glosses.length > 0)
}

/**
 * Made once per lookup and handed to both identify and loadEntry, so that they work in the same
 * language and under the same permission.
 */
type LookupOptions = { supportLanguage: string; mayFetch: boolean; revalidate: boolean }

async function identify(text: string, { supportLanguage, mayFetch }: LookupOptions) {
  // UNION merges equal ids, so an entry whose word and reading are both the text counts once. Two
  // rows are enough to see that the text is ambiguous: if two words are read はし, both come back
  // and the answer is null.
  const found = await powerSyncDatabase.getAll<{ id: string }>(
    `SELECT identity_id AS id FROM cache_study_entries WHERE support_language = ? AND word = ?
     UNION SELECT identity_id FROM cache_study_entries WHERE support_language = ? AND reading = ?
     LIMIT 2`,
    [supportLanguage, text, supportLanguage, text],
  )
  // The server is asked only when nothing matches here. Several local matches stay ambiguous and
  // cause no request.
  if (found.length === 0 && mayFetch) return findExactDictionaryIdentity(text, supportLanguage)
  return found.length === 1 ? found[0]!.id : null
}

async function loadEntry(
  identity: string,
  { supportLanguage, mayFetch, revalidate }: LookupOptions,
) {
  const read = async () => (await loadEntryRows(powerSyncDatabase, [identity], supportLanguage))[0]
  const row = await read()
  // Not waited for: the caller gets the row read above, and the refresh publishes a study change
  // when it is done.
  if (row && revalidate && onlineManager.isOnline()) {
    refreshStudyEntry(identity, supportLanguage).catch(
      logFailure('dictionary_entry_refresh_failed'),
    )
  }
  // A stored row is enough, even one without a gloss; only a missing row leads to a fetch.
  if (row || !mayFetch) return row
  await ensureStudyEntries([identity], supportLanguage)
  // Read again because the fetch gives nothing back itself. Still undefined when the server
  // doesn't know the word.
  return read()
}

/**
 * The reading of the first sense that can be shown goes before that of the row, and empty texts
 * become undefined. Without such a sense there is no definition at all, rather than one with an
 * empty list.
 */
function projectEntry(identityId: string, row: DictionaryEntryRow): WordLookupEntry {
  const senses = projectSenses(parseJson(row.senses))
  const source = row.definition_source
  return {
    identityId,
    headword: row.word,
    reading: senses[0]?.annotations?.reading || row.reading || undefined,
    pitchAccent: row.pitch_accent || undefined,
    extensions: projectDictionaryExtensions(parseJson(row.extensions)),
    tags: [],
    frequencies: [],
    definitions: senses.length > 0 ? [{ ...(source && { source }), senses }] : [],
  }
}

const textsOf = (value: unknown): string[] => (Array.isArray(value) ? value.filter(isFilled) : [])

/**
 * Takes the event first and the error later, so that the result can be passed straight to catch.
 */
const logFailure = (event: string) => (error: unknown) =>
  debugFail('content', event, { reason: errorText(error) })
