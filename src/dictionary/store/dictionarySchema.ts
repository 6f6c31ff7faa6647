/** The name under which every connection to an account's file has the dictionary attached. */
export const DICTIONARY_SCHEMA = 'dictionary'

/** A new file has version 0. */
export const DICTIONARY_VERSION = 1

/** The tables whose changes renew the queries that declare them. */
export const DICTIONARY_TABLES = [
  'cache_study_entries',
  'cache_study_members',
  'cache_study_packages',
] as const

/** What makes a new file, in this order. */
export const dictionaryTables: readonly string[] = [
  `CREATE TABLE ${DICTIONARY_SCHEMA}.cache_study_entries (
    id TEXT PRIMARY KEY, identity_id TEXT NOT NULL, support_language TEXT NOT NULL,
    package_revision TEXT, word TEXT, reading TEXT, gloss TEXT, senses TEXT, forms TEXT,
    search_document TEXT, authority_key TEXT, definition_source TEXT, pitch_accent TEXT,
    extensions TEXT)`,
  index('entry_identity', 'cache_study_entries (identity_id, support_language)'),
  index('entry_word', 'cache_study_entries (support_language, word, identity_id)'),
  index('entry_reading', 'cache_study_entries (support_language, reading, identity_id)'),
  index('entry_word_identity', 'cache_study_entries (word, identity_id)'),
  `CREATE TABLE ${DICTIONARY_SCHEMA}.cache_study_members (
    id TEXT PRIMARY KEY, wordbook_id TEXT NOT NULL, support_language TEXT NOT NULL,
    identity_id TEXT NOT NULL)`,
  index('member_book', 'cache_study_members (wordbook_id, support_language, identity_id)'),
  index('member_identity', 'cache_study_members (identity_id, support_language, wordbook_id)'),
  `CREATE TABLE ${DICTIONARY_SCHEMA}.cache_study_packages (
    id TEXT PRIMARY KEY, wordbook_id TEXT NOT NULL, support_language TEXT NOT NULL,
    revision TEXT NOT NULL, entry_count INTEGER NOT NULL)`,
  `CREATE TABLE ${DICTIONARY_SCHEMA}.dictionary_search_rows (
    rowid INTEGER PRIMARY KEY, entry_id TEXT NOT NULL UNIQUE)`,
  `CREATE VIRTUAL TABLE ${DICTIONARY_SCHEMA}.dictionary_search_fts
    USING fts5(terms, content='', contentless_delete=1, tokenize='unicode61')`,
]

/**
 * Builds the statement for one index of the dictionary file. Both arguments go into the SQL as
 * they are, so they must be fixed text from this module. There is no IF NOT EXISTS: a second run
 * on the same file fails, and `create` avoids that by looking at the version again inside its
 * transaction.
 */
function index(name: string, columns: string): string {
  // SQLite wants the schema before the index name and none before the table, which it looks for in
  // that same schema. So 'member_book' becomes `CREATE INDEX dictionary.member_book ON
  // cache_study_members (...)`. Without the schema the index would be made for the main file, and
  // the entry for the table must come earlier in the list.
  return `CREATE INDEX ${DICTIONARY_SCHEMA}.${name} ON ${columns}`
}
