import { cachePolicy } from '@/lib/query/cachePolicy'
import { countProgress } from '../countProgress'
import { belongsToList, passesFilters } from './studyFilters'
import type { StudyAnchor, StudyPage, StudyPageQuery } from './StudyPage'
import type { StudySnapshot, StudyWord } from './StudySnapshot'

/** The page after the anchor, or before it. Without one, or when its word is gone, the first. */
export function selectStudyPage(
  snapshot: StudySnapshot,
  query: StudyPageQuery,
  anchor: StudyAnchor | null = null,
): StudyPage {
  const listed = snapshot.words.filter(belongsToList(query, Date.parse(snapshot.asOf)))
  const matching = listed.filter(passesFilters(query))
  const [start, end] = boundsOf(matching, anchor)
  const words = matching.slice(start, end)
  const [first, last] = [words[0], words.at(-1)]
  return {
    words,
    previous: first && start > 0 ? { word: first.word, id: first.id, direction: 'before' } : null,
    next: last && end < matching.length ? { word: last.word, id: last.id } : null,
    total: matching.length,
    progress: countProgress(listed),
    nextRefreshAt: Date.parse(snapshot.nextRefreshAt),
  }
}

function boundsOf(words: readonly StudyWord[], anchor: StudyAnchor | null): [number, number] {
  const { pageSize } = cachePolicy.study
  const index = anchor ? words.findIndex(({ id }) => id === anchor.id) : -1
  if (anchor?.direction === 'before' && index >= 0) return [Math.max(0, index - pageSize), index]
  return [index + 1, index + 1 + pageSize]
}
