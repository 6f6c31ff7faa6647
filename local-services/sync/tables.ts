/** The version of the shared state that client and server must agree on. Compared, never parsed. */
export const STATE_CONTRACT =
  'state-v1:fea76beaa77dc6065b163195ddf04e05b2d80d66419562bcf8f9976b01ce0031'

export type TableName = keyof typeof replicaTables

type TableDefinition = {
  text: readonly string[]
  integer?: readonly string[]
  /** Who may write: the learner's devices, or this server alone. */
  writer: 'client' | 'server'
  /** Each change must be newer than what is held, by `revision`; this code refuses an older one. */
  revisionConflict?: string
  /**
   * Columns of which no two rows have the same values. A second row, made on another device, joins
   * the first.
   */
  naturalKey?: readonly string[]
  /** What a second write for the same natural key does. The default replaces the values. */
  onSecond?: 'keep-first' | 'keep-newest'
  /** Rows that stay for good. */
  retained?: true
}

const definitions = {
  sync_login_sessions: { text: ['session_id', 'state_contract'], writer: 'server' },
  account_settings: {
    text: ['key', 'value', 'updated_at'],
    integer: ['deleted', 'import_only'],
    writer: 'client',
    naturalKey: ['key'],
  },
  manual_mastery: {
    text: ['user_id', 'space_id', 'identity_id', 'progress_override', 'updated_at'],
    integer: ['mastered'],
    writer: 'client',
    naturalKey: ['space_id', 'identity_id'],
    onSecond: 'keep-newest',
  },
  account_preferences: {
    text: ['user_id', 'support_language', 'updated_at'],
    integer: ['revision'],
    writer: 'client',
    revisionConflict: 'PREFERENCE_REVISION_CONFLICT',
    retained: true,
  },
  learning_spaces: {
    text: [
      'user_id',
      'target_language',
      'support_language_override',
      'time_zone',
      'pending_time_zone',
      'created_at',
      'updated_at',
    ],
    integer: ['daily_new_target', 'daily_clip_target', 'active_wordbook_revision', 'revision'],
    writer: 'client',
    revisionConflict: 'LEARNING_SPACE_REVISION_CONFLICT',
  },
  space_active_wordbooks: {
    text: ['space_id', 'user_id', 'wordbook_id', 'selected_at'],
    writer: 'client',
    naturalKey: ['space_id', 'wordbook_id'],
  },
  personal_wordbooks: {
    text: ['user_id', 'space_id', 'title', 'selected_at', 'created_at', 'updated_at'],
    writer: 'client',
  },
  personal_wordbook_members: {
    text: ['user_id', 'space_id', 'wordbook_id', 'identity_id', 'created_at'],
    writer: 'client',
    naturalKey: ['wordbook_id', 'identity_id'],
    onSecond: 'keep-first',
  },
  clip_saves: {
    text: ['user_id', 'space_id', 'clip_id', 'saved_at'],
    writer: 'client',
    naturalKey: ['space_id', 'clip_id'],
    onSecond: 'keep-first',
  },
  clip_quality_reports: {
    text: ['user_id', 'space_id', 'clip_id', 'reason', 'note', 'reported_at'],
    writer: 'client',
    retained: true,
  },
  vocabulary_saves: {
    text: ['user_id', 'space_id', 'identity_id', 'source_clip_id', 'source_token_id', 'saved_at'],
    writer: 'client',
    naturalKey: ['space_id', 'identity_id'],
    onSecond: 'keep-first',
  },
} as const satisfies Record<string, TableDefinition>

/** The tables that every account's devices hold a copy of. */
export const replicaTables: Readonly<Record<keyof typeof definitions, TableDefinition>> =
  definitions

/** Uploaded by each command that changed no row, so that it gets a receipt too. Never stored. */
export const MARKER_TABLE = 'state_operation_markers'

export const isReplicaTable = (name: string): name is TableName => Object.hasOwn(definitions, name)

export const columnsOf = (table: TableName): readonly string[] => [
  ...replicaTables[table].text,
  ...(replicaTables[table].integer ?? []),
]
