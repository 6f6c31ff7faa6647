/*
 * Turns the JSON of a dictionary package into a StudyPackage, or throws. The header is compared
 * with the manifest first, then the entries are validated, and the memberships come last because
 * they are checked against the ids of those entries. The parsed object itself is returned, not a
 * copy.
 */
import { asRecord, isRecord } from '@/lib/valueChecks'
import { validateEntries, type DictionaryEntry } from './dictionaryEntry'

export type StudyPackageManifest = {
  schemaVersion: number
  supportLanguage: string
  wordbookIds: readonly string[]
  entryCount: number
}

/** The words of some official wordbooks, and which of them is in which book. */
export type StudyPackage = {
  schemaVersion: 2
  targetLanguage: 'ja'
  supportLanguage: string
  wordbooks: readonly { id: string; identityIds: readonly string[] }[]
  entries: readonly DictionaryEntry[]
}

export function parseStudyPackage(manifest: StudyPackageManifest, json: string): StudyPackage {
  const content: unknown = JSON.parse(json)
  if (!isRecord(content) || !matches(manifest, content)) {
    throw new Error('Incompatible dictionary package.')
  }
  // matches has already made sure that both are arrays, which the cast of wordbooks below relies
  // on.
  const { entries, wordbooks } = content
  validateEntries(entries)
  const identities = new Set(entries.map(({ id }) => id))
  if (!hasMembers(manifest.wordbookIds, wordbooks as unknown[], identities)) {
    throw new Error('Invalid dictionary membership.')
  }
  return content as StudyPackage
}

function matches(manifest: StudyPackageManifest, content: Record<string, unknown>): boolean {
  return (
    manifest.schemaVersion === 2 &&
    content.schemaVersion === 2 &&
    content.targetLanguage === 'ja' &&
    Array.isArray(content.wordbooks) &&
    Array.isArray(manifest.wordbookIds) &&
    content.supportLanguage === manifest.supportLanguage &&
    Array.isArray(content.entries) &&
    content.entries.length === manifest.entryCount
  )
}

/** Whether these are the expected wordbooks, and none names a word that isn't here. */
function hasMembers(
  expectedIds: readonly string[],
  wordbooks: readonly unknown[],
  identities: ReadonlySet<string>,
): boolean {
  // A repeated book makes the set smaller than the list: books a and a give 1 against 2 and are
  // refused. Books a and b against an expected a fail at the next comparison, 2 against 1.
  const ids = new Set(wordbooks.map((wordbook) => asRecord(wordbook).id))
  return (
    ids.size === wordbooks.length &&
    ids.size === expectedIds.length &&
    expectedIds.every((id) => ids.has(id)) &&
    wordbooks.every((wordbook) => {
      // A word may be in several books but only once in each. An empty list passes.
      const members = asRecord(wordbook).identityIds
      return (
        Array.isArray(members) &&
        new Set(members).size === members.length &&
        members.every((id) => identities.has(id))
      )
    })
  )
}
