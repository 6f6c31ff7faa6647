import { UploadRefused } from './uploadErrors'

/** Who owns and writes a table, how the server merges it, and where its rows come from when lost. */
export type PersistentState = {
  readonly kind: 'replicated' | 'upload-only' | 'cache' | 'session' | 'device-local'
  readonly owner: 'account' | 'space' | 'device'
  readonly write: 'server' | 'client' | 'local'
  readonly source?: string
  readonly stream?: string
  readonly merge?: string
  readonly deletion?: string
  readonly acknowledgement?: string
  readonly rebuild?: string
  /** A label of the owner, shared with the server's records; not a path to open. */
  readonly repository: string
}

type Replicated = Required<Pick<PersistentState, 'owner' | 'merge' | 'deletion'>> & {
  source: string
  write?: 'server'
}

const replicated = (repository: string, state: Replicated): PersistentState =>
  Object.freeze({ kind: 'replicated', write: 'client', stream: 'account', ...state, repository })

const local = (repository: string, state: Omit<PersistentState, 'repository'>): PersistentState =>
  Object.freeze({ ...state, repository })

const STUDY_CACHE = {
  kind: 'cache',
  owner: 'space',
  write: 'local',
  rebuild: 'versioned-content-api',
} as const

const DEVICE_VALUES = {
  kind: 'device-local',
  owner: 'device',
  write: 'local',
  rebuild: 'durable-installation-state-and-atomic-operation-receipts',
} as const

/** One record for every table of the replica. */
export const persistentStateRegistry: Readonly<Record<string, PersistentState>> = Object.freeze({
  sync_login_sessions: replicated('src/lib/sync/database', {
    owner: 'account',
    write: 'server',
    source: 'account_login_sessions',
    merge: 'authorization-marker',
    deletion: 'server-revocation',
  }),
  account_preferences: replicated('src/lib/learning-replica/from-sync-account', {
    owner: 'account',
    source: 'account_preferences',
    merge: 'revision-cas',
    deletion: 'retain',
  }),
  learning_spaces: replicated('src/lib/learning-replica/from-sync-account', {
    owner: 'account',
    source: 'learning_spaces',
    merge: 'revision-cas',
    deletion: 'owned-delete',
  }),
  space_active_wordbooks: replicated('src/lib/learning-replica/study-center', {
    owner: 'space',
    source: 'space_active_wordbooks',
    merge: 'explicit-selection',
    deletion: 'explicit-delete',
  }),
  personal_wordbooks: replicated('src/lib/learning-replica/personal-wordbooks', {
    owner: 'space',
    source: 'personal_wordbooks',
    merge: 'owned-update',
    deletion: 'cascade-members',
  }),
  personal_wordbook_members: replicated('src/lib/learning-replica/personal-wordbooks', {
    owner: 'space',
    source: 'personal_wordbook_members',
    merge: 'unique-membership',
    deletion: 'explicit-delete',
  }),
  manual_mastery: replicated('src/lib/learning-replica/mastery', {
    owner: 'space',
    source: 'manual_mastery',
    merge: 'timestamp-override',
    deletion: 'explicit-delete',
  }),
  clip_quality_reports: replicated('src/lib/learning-replica/from-sync', {
    owner: 'space',
    source: 'clip_quality_reports',
    merge: 'unique-report',
    deletion: 'retain',
  }),
  vocabulary_saves: replicated('src/lib/learning-replica/from-sync-lookup', {
    owner: 'space',
    source: 'vocabulary_saves',
    merge: 'unique-save',
    deletion: 'explicit-delete',
  }),
  clip_saves: replicated('src/lib/learning-replica/clip-saves', {
    owner: 'space',
    source: 'clip_saves',
    merge: 'unique-save',
    deletion: 'explicit-delete',
  }),
  account_settings: replicated('src/lib/state/adapters/account-setting', {
    owner: 'account',
    source: 'account_settings',
    merge: 'server-order-per-key-with-idempotent-receipts',
    deletion: 'explicit-value-tombstone',
  }),
  state_operation_markers: local('src/lib/state/adapters/account-commands', {
    kind: 'upload-only',
    owner: 'account',
    write: 'client',
    merge: 'immutable-operation-id',
    acknowledgement: 'validated-state-transaction-receipt',
    rebuild: 'powersync-crud-queue',
  }),
  local_state_commands: local('src/lib/state/adapters/account-commands', {
    kind: 'session',
    owner: 'account',
    write: 'local',
    rebuild: 'replay-accepted-local-commands',
  }),
  local_clip_versions: local('src/lib/sync/clip-versions', {
    kind: 'cache',
    owner: 'device',
    write: 'local',
    rebuild: 'content-version-subscription',
  }),
  content_cache_entries: local('src/lib/learning-replica/content', {
    kind: 'cache',
    owner: 'account',
    write: 'local',
    rebuild: 'content-api',
  }),
  cache_wordbooks: local('src/lib/learning-replica/study-cache', STUDY_CACHE),
  cache_target_clips: local('src/lib/learning-replica/study-cache', STUDY_CACHE),
  cache_space_clip_materials: local('src/lib/learning-replica/study-cache', STUDY_CACHE),
  local_device_values: local('src/lib/state/adapters/device-value-store', DEVICE_VALUES),
  local_device_receipts: local('src/lib/state/adapters/device-value-store', DEVICE_VALUES),
})

/** Refuses the upload of a table that isn't the application's to write on the server. */
export function requireUploadPolicy(table: string): PersistentState {
  const state = Object.hasOwn(persistentStateRegistry, table)
    ? persistentStateRegistry[table]
    : undefined
  if (!state) throw uploadNotAllowed(`Unregistered persistent state: ${table}`)
  const { kind, write, merge } = state
  if ((kind === 'replicated' || kind === 'upload-only') && write === 'client' && merge) return state
  throw uploadNotAllowed(`Persistent state is not client-uploadable: ${table}`)
}

function uploadNotAllowed(message: string): UploadRefused {
  return new UploadRefused({ code: 'upload-state-not-allowed', category: 'validation', message })
}
