/*
 * Reads four study pages side by side, one for each status tab and one for today, and derives the
 * tab counts and header words from them. The source and due filter applies to the tabs alone.
 */
import type { StudyStatus } from '@/learning/study/reads/StudySnapshot'
import { useStudyPage } from '@/learning/study/reads/useStudyPage'

export type WordFilter = { source: string | null; due: boolean }
export const NO_FILTER: WordFilter = { source: null, due: false }

const HEADER_WORDS = 3

/** The words of the three tabs, and a few for the cards of the header's scene. */
export function useStatusPages(spaceId: string, { source, due }: WordFilter, enabled: boolean) {
  const queryOf = (status: StudyStatus) =>
    ({ kind: 'center', status, sourceId: source ?? undefined, dueOnly: due }) as const
  const todo = useStudyPage(spaceId, queryOf('pending'), enabled, true)
  const learning = useStudyPage(spaceId, queryOf('learned'), enabled, true)
  const known = useStudyPage(spaceId, queryOf('mastered'), enabled, true)
  const today = useStudyPage(spaceId, { kind: 'today', day: 'study' }, enabled, true)
  // Today's words come first, then those in learning, so they win the few places. If today has 猫
  // and 犬, and learning has 猫 and 鳥, the header gets 猫, 犬 and 鳥. Pages without data add nothing.
  const first = [today, learning, todo, known].flatMap(
    ({ data }) => data?.words.slice(0, HEADER_WORDS) ?? [],
  )
  return {
    pages: { todo, learning, known },
    tabCounts: {
      todo: todo.data?.total ?? null,
      learning: learning.data?.total ?? null,
      known: known.data?.total ?? null,
    },
    headerWords: [...new Set(first.map(({ word }) => word))].slice(0, HEADER_WORDS),
  }
}
