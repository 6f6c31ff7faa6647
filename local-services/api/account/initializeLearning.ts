/*
 * Gives an account its preferences, its learning space and the books to begin with, and returns
 * what the app needs to show them. Each part is created only if it isn't there, so a repeated call
 * returns what the first one made. The writes depend on each other, and the caller provides the
 * transaction around them.
 */
import { randomUUID } from 'node:crypto'
import { DEFAULT_DAILY_WORD_GOAL } from '../../../src/learning/progress/dailyGoals.ts'
import type { Level } from '../../content/Content.ts'
import { loadContent } from '../../content/loadContent.ts'
import type { ReplicaRows } from '../../sync/replicaRows.ts'
import { publicId } from '../ids.ts'
import { TARGET_LANGUAGE } from '../learning/spaces.ts'
import { isLanguage } from '../requests.ts'
import { selectWordbook } from './selectWordbook.ts'

/** `levels` are the books that a new space begins with. */
type Beginning = {
  supportLanguage: string
  timeZone: string
  dailyWords?: number
  levels: readonly Level[]
}

/** Creates the account's preferences and its learning space, unless they are there already. */
export function initializeLearning(
  rows: ReplicaRows,
  accountId: string,
  { supportLanguage, timeZone, dailyWords = DEFAULT_DAILY_WORD_GOAL, levels }: Beginning,
) {
  const now = new Date().toISOString()
  let [preferences] = rows.list(accountId, 'account_preferences')
  if (!preferences) {
    preferences = {
      id: accountId,
      user_id: accountId,
      support_language: supportLanguage,
      revision: 1,
      updated_at: now,
    }
    rows.put(accountId, 'account_preferences', preferences)
  }
  let [space] = rows.list(accountId, 'learning_spaces', { target_language: TARGET_LANGUAGE })
  if (!space) {
    space = {
      id: randomUUID(),
      user_id: accountId,
      target_language: TARGET_LANGUAGE,
      time_zone: timeZone,
      daily_new_target: dailyWords,
      daily_clip_target: 10,
      active_wordbook_revision: 1,
      revision: 1,
      created_at: now,
      updated_at: now,
    }
    rows.put(accountId, 'learning_spaces', space)
    // Books are chosen for a new space only, so a later call doesn't bring back one that is no
    // longer active.
    for (const level of levels) selectWordbook(rows, { accountId, id: space.id }, level)
  }
  // What is stored wins over the argument: opened with 'en' and called again with 'zh-CN', the
  // answer stays 'en' unless the space has an override.
  const language = space.support_language_override ?? preferences.support_language
  return {
    scopeId: publicId('spc_', space.id),
    targetLanguage: TARGET_LANGUAGE,
    supportLanguage: language,
    activeWordbooks: activeWordbooks(rows, accountId, space.id, language),
  }
}

function activeWordbooks(rows: ReplicaRows, accountId: string, spaceId: string, tag: unknown) {
  const language = isLanguage(tag) ? tag : 'en'
  return rows.list(accountId, 'space_active_wordbooks', { space_id: spaceId }).flatMap((row) => {
    const book = loadContent().books.find(({ id }) => id === row.wordbook_id)
    // A row whose book is not in the content is left out of the answer, but stays stored.
    if (!book) return []
    const [title, description] = [book.title[language], book.description[language]]
    return { wordbookId: publicId('wbk_', book.id), title, description }
  })
}
