import { LocalizedError } from '@/lib/errors/errorMessage'
import { asRecord, isFilled, isRecord, isTextList } from '@/lib/valueChecks'

export type ContentRow = Readonly<Record<string, unknown>>

/** Rows for the cache tables of the replica, by table. */
export type ContentTables = Readonly<Record<string, readonly ContentRow[]>>

/** The entries of the words in the clips that came with it. They are checked when they are stored. */
export type ContentDictionary = { supportLanguage: string; entries: unknown }

export type ContentTablesResponse = {
  supportLanguage?: string
  dictionary?: ContentDictionary | null
  tables: ContentTables
}

/** Refuses an answer that isn't in the language that was asked for. */
export function requireContentLanguage(
  answer: unknown,
  language: string,
): asserts answer is ContentTablesResponse {
  const { supportLanguage, dictionary } = asRecord(answer)
  const languages = [supportLanguage, ...(dictionary ? [asRecord(dictionary).supportLanguage] : [])]
  if (languages.some((each) => each !== language)) throw wrongLanguageError()
}

export const wrongLanguageError = () => new LocalizedError('内容语言与当前选择不一致，请重试。')

/** Refuses an answer whose frame is broken. Materials and entries have checks of their own. */
export function requireContentTables(answer: unknown): asserts answer is ContentTablesResponse {
  const { tables, dictionary, targets = [], skipped = [] } = asRecord(answer)
  const isSound =
    (!dictionary || isFilled(asRecord(dictionary).supportLanguage)) &&
    isRecord(tables) &&
    Object.values(tables).every((rows) => Array.isArray(rows) && rows.every(isRecord)) &&
    Array.isArray(targets) &&
    targets.every(isTarget) &&
    isTextList(skipped)
  if (!isSound) throw new Error('Invalid content response.')
}

function isTarget(target: unknown): boolean {
  const { identityId, clipIds, cursor } = asRecord(target)
  return isFilled(identityId) && isTextList(clipIds) && typeof (cursor ?? 0) === 'number'
}
