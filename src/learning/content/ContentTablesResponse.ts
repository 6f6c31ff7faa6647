import { LocalizedError } from '@/lib/errors/errorMessage'
import { asRecord } from '@/lib/valueChecks'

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
