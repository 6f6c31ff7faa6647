/** The version of the synced data that this build understands. The server must name exactly it. */
export const StateContract = Object.freeze({
  contract: 'state-v1:fea76beaa77dc6065b163195ddf04e05b2d80d66419562bcf8f9976b01ce0031',
  sources: Object.freeze([
    'account_login_sessions',
    'account_preferences',
    'account_settings',
    'clip_quality_reports',
    'clip_saves',
    'learning_spaces',
    'manual_mastery',
    'personal_wordbook_members',
    'personal_wordbooks',
    'space_active_wordbooks',
    'vocabulary_saves',
  ]),
} as const)
