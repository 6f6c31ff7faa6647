import type { SqlReader } from './rowBatches'

export type SpaceLanguages = { targetLanguage: string; preferredLanguage: string | null }

/** What a space teaches, and the language that its owner has chosen, as it is stored. */
export function loadSpaceLanguages(
  store: SqlReader,
  spaceUuid: string,
): Promise<SpaceLanguages | null> {
  return store.getOptional<SpaceLanguages>(
    `SELECT space.target_language AS targetLanguage,
       preferences.support_language AS preferredLanguage
     FROM learning_spaces AS space
     JOIN account_preferences AS preferences ON preferences.user_id = space.user_id
     WHERE space.id = ?`,
    [spaceUuid],
  )
}
