import { contentCatalog } from '@/learning/content/contentCatalog'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { localizedWordbookCopy } from './localizedWordbookCopy'
import type { StudySpaceContext } from './studySpace'

export type SelectableStudyBook = {
  id: string
  title: string
  artwork_url: string | null
  /** Only the learner's own books have these two. */
  personal?: true
  selected?: boolean
}

/** The official books that have words to offer, the easiest first, and then the learner's own. */
export async function loadSelectableBooks(
  space: StudySpaceContext,
): Promise<SelectableStudyBook[]> {
  const [available, official, personal] = await Promise.all([
    loadAvailableIds(),
    loadOfficialBooks(space),
    loadPersonalBooks(space),
  ])
  return [...official.filter(({ id }) => available.has(id)), ...personal]
}

/** What is installed knows better than the catalog: a retired book is installed with no words. */
async function loadAvailableIds(): Promise<Set<string>> {
  const { packages } = await contentCatalog()
  const ids = new Set(packages.flatMap((each) => each?.wordbookIds ?? []))
  const installed = await powerSyncDatabase.getAll<{ id: string; words: number }>(
    'SELECT wordbook_id AS id, max(entry_count) AS words FROM cache_study_packages GROUP BY 1',
  )
  for (const { id, words } of installed) {
    if (words > 0) ids.add(id)
    else ids.delete(id)
  }
  return ids
}

type OfficialRow = SelectableStudyBook & { wordbook_key: string | null; translations: unknown }

async function loadOfficialBooks(space: StudySpaceContext): Promise<SelectableStudyBook[]> {
  const rows = await powerSyncDatabase.getAll<OfficialRow>(
    `SELECT id, wordbook_key, title, translations, artwork_url FROM cache_wordbooks
     WHERE language_tag = ?`,
    [space.target_language],
  )
  return rows
    .map((row) => {
      const { title } = localizedWordbookCopy(row, space.support_language)
      return {
        id: row.id,
        title,
        artwork_url: row.artwork_url,
        rank: rankOf(row.wordbook_key, title),
      }
    })
    .sort((a, b) => a.rank - b.rank || a.title.localeCompare(b.title) || a.id.localeCompare(b.id))
    .map(({ id, title, artwork_url }) => ({ id, title, artwork_url }))
}

const RANK_WITHOUT_LEVEL = 100

/** From 10 for N5 to 50 for N1. */
function rankOf(key: string | null, title: string): number {
  const level = /^ja-jlpt-n([1-5])$/.exec(key ?? '') ?? /N([1-5])/i.exec(title)
  return level ? (6 - Number(level[1])) * 10 : RANK_WITHOUT_LEVEL
}

export async function loadPersonalBooks(space: StudySpaceContext): Promise<SelectableStudyBook[]> {
  const rows = await powerSyncDatabase.getAll<{ id: string; title: string; selected: number }>(
    `SELECT id, title, selected_at IS NOT NULL AS selected FROM personal_wordbooks
     WHERE space_id = ? ORDER BY created_at, id`,
    [space.id],
  )
  return rows.map((row) => ({
    ...row,
    artwork_url: null,
    personal: true,
    selected: row.selected === 1,
  }))
}
