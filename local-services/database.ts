/*
 * Opens the SQLite database that the local services share and brings its tables into being. The
 * fixed tables come from one SQL text, while those that are replicated to devices are generated
 * from their descriptions in `replicaTables`. Every statement can run again on an existing file,
 * so opening is the same for a new database and an old one. The signing key lives in the database
 * too, and can be asked for once `openDatabase` has made its table.
 */
import { randomBytes } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import SqliteDatabase from 'better-sqlite3'
import { replicaTables, type TableName } from './sync/tables.ts'

export type Database = SqliteDatabase.Database

/** Opens the servers' one file, or a database in memory when no file is named. */
export function openDatabase(file?: string): Database {
  // It holds what signs the tokens.
  if (file) mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
  // Without a file, each call gets an empty database of its own, which is gone when it is closed.
  const database = new SqliteDatabase(file ?? ':memory:')
  database.pragma('journal_mode = WAL')
  // Together with the log this syncs at checkpoints rather than at each commit. A power cut may
  // cost the latest commits but doesn't corrupt the file, and the end of the process alone loses
  // none.
  database.pragma('synchronous = NORMAL')
  // This holds for the connection, not for the file. Without enforcement, `ON DELETE CASCADE`
  // would do nothing, and rows of deleted users would stay behind.
  database.pragma('foreign_keys = ON')
  // `IF NOT EXISTS` leaves a table that is already there as it is. A column added to the schema
  // therefore doesn't reach an existing file.
  database.exec(SCHEMA)
  // Their rows refer to `accounts`, which the schema has just created.
  for (const table of Object.keys(replicaTables) as TableName[]) {
    database.exec(replicaTableSql(table))
  }
  return database
}

/** A key that stays the same for the life of the file, so that a restart signs nobody out. */
export function signingKey(database: Database): Buffer {
  // A new key is drawn on each call, but `name` is the primary key, so the insert is ignored once
  // a key is stored. The first one wins, even when two processes start on the same file together.
  database
    .prepare('INSERT OR IGNORE INTO server_values (name, value) VALUES (?, ?)')
    .run('signing-key', randomBytes(32).toString('hex'))
  // Read back instead of using the bytes drawn above, which are only the real key on the very
  // first call.
  const kept = database
    .prepare<[string], { value: string }>('SELECT value FROM server_values WHERE name = ?')
    .get('signing-key')!
  // The 64 hex digits become 32 bytes again.
  return Buffer.from(kept.value, 'hex')
}

/**
 * Names can't be bound as parameters, so they go into the SQL as they are and have to come from
 * `replicaTables`, never from a request. A table needs at least one column of its own, or the
 * joined list would leave a stray comma. The index on the natural key speeds up the search but
 * isn't unique: it doesn't keep two rows with the same key apart.
 */
function replicaTableSql(table: TableName): string {
  const { text, integer = [], naturalKey = [] } = replicaTables[table]
  // These columns may all be null; only `account_id` and `id` are required.
  const columns = [
    ...text.map((name) => `${name} TEXT`),
    ...integer.map((name) => `${name} INTEGER`),
  ]
  // The id comes first in the key: SQLite would else read all rows of an account through the key,
  // and leave the index aside.
  return `
    CREATE TABLE IF NOT EXISTS ${table} (
      account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
      id TEXT NOT NULL,
      ${columns.join(', ')},
      PRIMARY KEY (id, account_id)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS ${table}_of_account
      ON ${table} (${['account_id', ...naturalKey].join(', ')});`
}

/**
 * Deleting a user takes the account along, and with it each row that refers to either.
 * `sync_operations` refers to neither, so its rows remain. The partial unique indexes let several
 * users enter the same address, but only one have it verified. Usernames are unique regardless of
 * ASCII case, though any number of users may have none. `AUTOINCREMENT` never hands out an `op_id`
 * twice, even after rows are deleted, so a larger one is always a later operation. Most primary
 * keys begin with the account, which lets its rows be found together.
 */
const SCHEMA = `
  CREATE TABLE IF NOT EXISTS server_values (name TEXT PRIMARY KEY, value TEXT NOT NULL);

  -- Who signs in. An account is the learning data that belongs to a user.
  CREATE TABLE IF NOT EXISTS users (
    id TEXT PRIMARY KEY,
    username TEXT UNIQUE COLLATE NOCASE,
    password TEXT,
    second_factor INTEGER NOT NULL DEFAULT 0,
    primary_email_id TEXT,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS email_addresses (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    address TEXT NOT NULL,
    verified INTEGER NOT NULL DEFAULT 0
  );
  CREATE UNIQUE INDEX IF NOT EXISTS verified_address ON email_addresses (address) WHERE verified = 1;
  CREATE TABLE IF NOT EXISTS external_accounts (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    provider TEXT NOT NULL,
    address TEXT NOT NULL DEFAULT '',
    verified INTEGER NOT NULL DEFAULT 0
  );
  CREATE UNIQUE INDEX IF NOT EXISTS verified_external
    ON external_accounts (provider, address) WHERE verified = 1;
  CREATE TABLE IF NOT EXISTS sessions (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    secret_digest TEXT NOT NULL UNIQUE,
    created_at INTEGER NOT NULL,
    last_verified_at INTEGER NOT NULL,
    -- The app API can be left before the login itself ends.
    left_app INTEGER NOT NULL DEFAULT 0
  );

  CREATE TABLE IF NOT EXISTS accounts (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL UNIQUE REFERENCES users (id) ON DELETE CASCADE,
    manager INTEGER NOT NULL DEFAULT 0,
    ai_consent_version TEXT,
    created_at TEXT NOT NULL
  );

  -- Every change of a row that some device may hold, in order.
  CREATE TABLE IF NOT EXISTS sync_operations (
    op_id INTEGER PRIMARY KEY AUTOINCREMENT,
    bucket TEXT NOT NULL,
    op TEXT NOT NULL,
    object_type TEXT NOT NULL,
    object_id TEXT NOT NULL,
    data TEXT,
    checksum INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS bucket_operations ON sync_operations (bucket, op_id, checksum);
  CREATE TABLE IF NOT EXISTS checkpoint_requests (
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    client_id TEXT NOT NULL,
    request_id INTEGER NOT NULL,
    PRIMARY KEY (account_id, client_id)
  ) WITHOUT ROWID;

  -- What was answered under an idempotency key, so that a repeated request changes nothing twice.
  CREATE TABLE IF NOT EXISTS receipts (
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    key TEXT NOT NULL,
    request_digest TEXT NOT NULL,
    answer TEXT NOT NULL,
    PRIMARY KEY (account_id, key)
  ) WITHOUT ROWID;
  -- A row that joined an older one with the same natural key: later changes find it by its own id.
  CREATE TABLE IF NOT EXISTS joined_rows (
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    table_name TEXT NOT NULL,
    id TEXT NOT NULL,
    joined_id TEXT NOT NULL,
    PRIMARY KEY (account_id, table_name, id)
  ) WITHOUT ROWID;

  CREATE TABLE IF NOT EXISTS challenge_reports (
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    id TEXT NOT NULL,
    challenge_id TEXT NOT NULL,
    report TEXT NOT NULL,
    created_at TEXT NOT NULL,
    PRIMARY KEY (account_id, id)
  ) WITHOUT ROWID;
  -- What a learner did. Times are ISO texts in UTC, so that they compare as texts.
  CREATE TABLE IF NOT EXISTS study_events (
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    id TEXT NOT NULL,
    space_id TEXT NOT NULL,
    fact TEXT NOT NULL,
    at TEXT NOT NULL,
    identity_id TEXT,
    clip_id TEXT,
    ms INTEGER,
    afresh INTEGER NOT NULL,
    UNIQUE (id, account_id)
  );
  CREATE INDEX IF NOT EXISTS events_by_time ON study_events (account_id, space_id, at);
  CREATE INDEX IF NOT EXISTS listening_by_time ON study_events (account_id, space_id, at)
    WHERE fact = 'listening';
  CREATE INDEX IF NOT EXISTS events_of_word ON study_events (account_id, space_id, identity_id, at);
  -- What follows from a word's events. It is worked out anew with each of them.
  CREATE TABLE IF NOT EXISTS word_cards (
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    space_id TEXT NOT NULL,
    identity_id TEXT NOT NULL,
    phase TEXT NOT NULL,
    due_at TEXT NOT NULL,
    due_queue TEXT NOT NULL,
    stability REAL NOT NULL,
    difficulty REAL NOT NULL,
    scheduled_days INTEGER NOT NULL,
    scheduled_secs INTEGER NOT NULL,
    remaining_steps INTEGER,
    reps INTEGER NOT NULL,
    lapses INTEGER NOT NULL,
    last_review_at TEXT NOT NULL,
    revision INTEGER NOT NULL,
    introduced_at TEXT NOT NULL,
    last_met_at TEXT NOT NULL,
    last_recall_at TEXT,
    mastered_at TEXT,
    askable_at TEXT NOT NULL,
    meetings INTEGER NOT NULL,
    PRIMARY KEY (account_id, space_id, identity_id)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS course_completions (
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    space_id TEXT NOT NULL,
    lesson_id TEXT NOT NULL,
    attempt TEXT NOT NULL,
    completed_at TEXT NOT NULL,
    PRIMARY KEY (account_id, space_id, lesson_id)
  ) WITHOUT ROWID;

  CREATE TABLE IF NOT EXISTS reached_goals (
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    space_id TEXT NOT NULL,
    day TEXT NOT NULL,
    at TEXT NOT NULL,
    PRIMARY KEY (account_id, space_id, day)
  ) WITHOUT ROWID;

  -- The reports of learners that a manager's verdict has answered.
  CREATE TABLE IF NOT EXISTS settled_reports (
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    id TEXT NOT NULL,
    PRIMARY KEY (account_id, id)
  ) WITHOUT ROWID;
  -- A clip gets its row when it is first handed out.
  CREATE TABLE IF NOT EXISTS clips (
    id TEXT PRIMARY KEY,
    media_digest TEXT NOT NULL,
    start_ms INTEGER NOT NULL,
    end_ms INTEGER NOT NULL,
    available INTEGER NOT NULL DEFAULT 1,
    qualified INTEGER NOT NULL DEFAULT 1,
    disqualified_for TEXT,
    revision INTEGER NOT NULL DEFAULT 1,
    resources TEXT NOT NULL
  );
`
