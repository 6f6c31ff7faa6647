import type { LockContext } from '@powersync/common'
import { ensureContentCatalog } from '@/learning/content/contentCatalog'
import { publicSpace, publicWordbook } from '@/lib/ids/publicIds'
import { ensureAccountData } from '@/lib/account-sync/accountSync'
import { effectiveSupportLanguage } from '@/lib/replica/replicaViews'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { localizedWordbookCopy } from './localizedWordbookCopy'

export const TARGET_LANGUAGE = 'ja'

/** The tables that decide what `loadAccountBootstrapFromSync` gives. */
export const BOOTSTRAP_TABLES = [
  'learning_spaces',
  'account_preferences',
  'space_active_wordbooks',
  'personal_wordbooks',
  'cache_wordbooks',
]

export type ActiveWordbook = {
  wordbookId: string
  title: string
  description?: string
  artworkUrl?: string
}

/** Where and in which language somebody learns. */
export type AccountLearning = {
  scopeId: string
  targetLanguage: typeof TARGET_LANGUAGE
  supportLanguage: string
  activeWordbooks: readonly ActiveWordbook[]
}

export type AccountBootstrap = {
  defaultSupportLanguage?: string
  learning: AccountLearning | null
}

type ActiveWordbookRow = {
  wordbook_id: string
  is_personal: number
  title: string | null
  description: string | null
  translations: string | null
  artwork_url: string | null
}

/** The account's set-up as this device knows it; null when it doesn't, or not completely. */
export async function loadAccountBootstrapFromSync(): Promise<AccountBootstrap | null> {
  await ensureAccountData()
  // The first screen waits for this, while others queue up for the database too. So all is read in
  // one turn, and after the catalog only if it is incomplete without.
  const read = () => powerSyncDatabase.readLock(readBootstrap)
  const [known] = await Promise.all([read(), ensureContentCatalog()])
  return known ?? read()
}

async function readBootstrap(replica: LockContext): Promise<AccountBootstrap | null> {
  const preferences = await replica.getOptional<{ support_language: string | null }>(
    'SELECT support_language FROM account_preferences LIMIT 1',
  )
  const space = await replica.getOptional<{ id: string }>(
    'SELECT id FROM learning_spaces WHERE target_language = ? LIMIT 1',
    [TARGET_LANGUAGE],
  )
  const defaultSupportLanguage =
    preferences === null ? undefined : effectiveSupportLanguage(preferences.support_language)
  if (!space) {
    const hasSpaces = await replica.getOptional('SELECT id FROM learning_spaces LIMIT 1')
    return preferences || hasSpaces ? { defaultSupportLanguage, learning: null } : null
  }

  const supportLanguage = effectiveSupportLanguage(preferences?.support_language ?? TARGET_LANGUAGE)
  const wordbooks = await replica.getAll<ActiveWordbookRow>(ACTIVE_WORDBOOKS, [space.id, space.id])
  // A choice whose wordbook hasn't arrived yet: the server knows better.
  if (wordbooks.some(({ title }) => title === null)) return null
  return {
    defaultSupportLanguage,
    learning: {
      scopeId: publicSpace(space.id),
      targetLanguage: TARGET_LANGUAGE,
      supportLanguage,
      activeWordbooks: wordbooks.map((row) => activeWordbook(row, supportLanguage)),
    },
  }
}

function activeWordbook(row: ActiveWordbookRow, supportLanguage: string): ActiveWordbook {
  const title = row.title ?? ''
  const copy = row.is_personal
    ? { title }
    : localizedWordbookCopy({ ...row, title }, supportLanguage)
  return {
    wordbookId: publicWordbook(row.wordbook_id),
    ...copy,
    ...(row.artwork_url && { artworkUrl: row.artwork_url }),
  }
}

const ACTIVE_WORDBOOKS = `
  SELECT active.wordbook_id, 0 AS is_personal,
    book.title, book.description, book.translations, book.artwork_url
  FROM space_active_wordbooks AS active
  LEFT JOIN cache_wordbooks AS book ON book.id = active.wordbook_id
  WHERE active.space_id = ?
  UNION ALL
  SELECT id, 1, title, NULL, NULL, NULL
  FROM personal_wordbooks
  WHERE space_id = ? AND selected_at IS NOT NULL`
