import { cachePolicy } from '@/lib/query/cachePolicy'
import { countProgress } from '../countProgress'
import { belongsToList, passesFilters } from './studyFilters'
import type { StudyAnchor, StudyPage, StudyPageQuery } from './StudyPage'
import type { StudySnapshot, StudyWord } from './StudySnapshot'

/** The page after the anchor, or before it. Without one, or with nothing before it, the first. */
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
  if (!anchor) return [0, pageSize]
  // Its word may have left the list. The place where it stood is still known by the order.
  const found = words.findIndex((word) => word.id === anchor.id)
  const place = found < 0 ? words.filter((word) => precedes(word, anchor)).length : found
  if (anchor.direction === 'before' && place > 0) return [Math.max(0, place - pageSize), place]
  const start = anchor.direction === 'before' || found < 0 ? place : place + 1
  return [start, start + pageSize]
}

const precedes = (word: StudyWord, anchor: StudyAnchor) =>
  word.word < anchor.word || (word.word === anchor.word && word.id < anchor.id)
