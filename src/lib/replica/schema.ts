import { column, Schema, Table, type TableOptions } from '@powersync/common'

const { text, integer } = column
type Columns = ConstructorParameters<typeof Table>[0]

/** Rows come from the server; local changes are queued for it together with the row they replaced. */
const synced = <C extends Columns>(columns: C, indexes?: TableOptions['indexes']) =>
  new Table(columns, { trackPrevious: true, indexes })
/** Stays on the device. */
const local = <C extends Columns>(columns: C, indexes?: TableOptions['indexes']) =>
  new Table(columns, { localOnly: true, indexes })

const deviceStateTables = {
  local_device_values: local({ payload: text, updated_at: text }),
  local_device_receipts: local(
    {
      resource_id: text,
      input_hash: text,
      version: integer,
      committed_at: text,
      operation: text,
      result: text,
    },
    { resource_receipts: ['resource_id', 'committed_at'] },
  ),
}

const clipSaveColumns = { user_id: text, space_id: text, clip_id: text, saved_at: text }

const replicaTables = {
  ...deviceStateTables,
  // Written by the server alone, so there is never a change to send back.
  sync_login_sessions: new Table({ session_id: text, state_contract: text }),
  account_settings: synced(
    { key: text, value: text, deleted: integer, import_only: integer, updated_at: text },
    { setting_key: ['key'] },
  ),
  state_operation_markers: new Table({ protocol_version: integer }, { insertOnly: true }),
  local_state_commands: local(
    {
      owner: text,
      operation: text,
      ordering_key: text,
      position: integer,
      version: integer,
      payload: text,
      created_at: text,
      accepted_at: text,
      applied_at: text,
      rejected_at: text,
      rejection: text,
      result: text,
      upload_client: text,
      upload_ids: text,
      upload_has_changes: integer,
      upload_receipts: text,
      confirmed_at: text,
      replication_error: text,
    },
    {
      pending_commands: ['owner', 'applied_at', 'rejected_at', 'position'],
      command_order: ['owner', 'position'],
      unconfirmed_commands: ['owner', 'upload_client', 'confirmed_at'],
    },
  ),
  local_clip_versions: local({ revision: integer, available: integer, resources: text }),
  content_cache_entries: local(
    { key: text, fetched_at: integer, payload: text },
    { cache_key: ['key'] },
  ),
  manual_mastery: synced(
    {
      user_id: text,
      space_id: text,
      identity_id: text,
      mastered: integer,
      progress_override: text,
      updated_at: text,
    },
    { study_lookup: ['space_id', 'identity_id'] },
  ),
  account_preferences: synced({
    user_id: text,
    support_language: text,
    revision: integer,
    updated_at: text,
  }),
  learning_spaces: synced({
    user_id: text,
    target_language: text,
    support_language_override: text,
    time_zone: text,
    pending_time_zone: text,
    daily_new_target: integer,
    daily_clip_target: integer,
    active_wordbook_revision: integer,
    revision: integer,
    created_at: text,
    updated_at: text,
  }),
  cache_wordbooks: local({
    language_tag: text,
    wordbook_key: text,
    title: text,
    description: text,
    translations: text,
    artwork_url: text,
    created_at: text,
  }),
  space_active_wordbooks: synced({
    space_id: text,
    user_id: text,
    wordbook_id: text,
    selected_at: text,
  }),
  personal_wordbooks: synced(
    {
      user_id: text,
      space_id: text,
      title: text,
      selected_at: text,
      created_at: text,
      updated_at: text,
    },
    { space: ['space_id'] },
  ),
  personal_wordbook_members: synced(
    { user_id: text, space_id: text, wordbook_id: text, identity_id: text, created_at: text },
    { book: ['wordbook_id', 'identity_id'] },
  ),
  cache_target_clips: local(
    { space_id: text, identity_id: text, position: integer, clip_id: text },
    {
      space_identity_position: ['space_id', 'identity_id', 'position'],
      space_clip: ['space_id', 'clip_id'],
    },
  ),
  clip_saves: synced(clipSaveColumns, {
    space_clip: ['space_id', 'clip_id'],
    saved_order: ['space_id', 'saved_at', 'id'],
  }),
  clip_quality_reports: synced(
    {
      user_id: text,
      space_id: text,
      clip_id: text,
      reason: text,
      note: text,
      reported_at: text,
    },
    { clip_lookup: ['clip_id'] },
  ),
  vocabulary_saves: synced(
    {
      user_id: text,
      space_id: text,
      identity_id: text,
      source_clip_id: text,
      source_token_id: text,
      saved_at: text,
    },
    {
      study_lookup: ['space_id', 'identity_id'],
      saved_order: ['space_id', 'saved_at', 'id'],
    },
  ),
  cache_space_clip_materials: local(
    { space_id: text, user_id: text, clip_id: text, material: text, updated_at: text },
    { space_clip: ['space_id', 'clip_id'], clip_lookup: ['clip_id'] },
  ),
}

/**
 * What every account's replica looks like. An open database that has this very object as its schema
 * has been brought up to date since it was opened; see `retireLearningStorage`.
 */
export const appSyncSchema = new Schema(replicaTables)

/**
 * What an account's file is opened with. Files of earlier versions are moved on before the indexes
 * of saved clips are built.
 */
export const learningStorageBootstrapSchema = new Schema({
  ...replicaTables,
  clip_saves: synced(clipSaveColumns),
})

/** Settings and receipts of this installation, in a file that is never connected to the server. */
export const deviceStateSchema = new Schema(deviceStateTables)
