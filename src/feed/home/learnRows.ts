import type { LearningPagerGroup } from '@/feed/pager/LearningPagerGroup'
import { EMPTY_FEED_ENTRY_ID, type StreamGroup } from '@/learning/session/LearningStream'

/** The id of the page that ends a batch, and of its row. */
export const LEARN_BOUNDARY_PAGE_ID = '__pelto_learn_boundary__'

const WORD_CARD = 'wordcard:'

const BOUNDARY_ROW: LearningPagerGroup = {
  id: LEARN_BOUNDARY_PAGE_ID,
  ids: [LEARN_BOUNDARY_PAGE_ID],
  selectedId: LEARN_BOUNDARY_PAGE_ID,
}

export const wordCardId = (groupId: string): string => WORD_CARD + groupId

/** The group that a word card leads, or nothing for any other page. */
export const groupOfWordCard = (pageId: string): string | undefined =>
  pageId.startsWith(WORD_CARD) ? pageId.slice(WORD_CARD.length) : undefined

/** Each word's row with its card in front, and the end of the batch below them. */
export function learnRows(
  groups: readonly StreamGroup[],
  { cardGroupId, boundaryDue }: { cardGroupId: string | undefined; boundaryDue: boolean },
) {
  const wordRows = groups.map((group): LearningPagerGroup => {
    if (group.id === EMPTY_FEED_ENTRY_ID) return group
    const card = wordCardId(group.id)
    const selectedId = group.id === cardGroupId ? card : group.selectedId
    return { id: group.id, ids: [card, ...group.ids], selectedId, hasLeadingCard: true }
  })
  const cards = wordRows.flatMap(({ id, hasLeadingCard }) => (hasLeadingCard ? wordCardId(id) : []))
  return boundaryDue
    ? { rows: [...wordRows, BOUNDARY_ROW], readyPageIds: [...cards, LEARN_BOUNDARY_PAGE_ID] }
    : { rows: wordRows, readyPageIds: cards }
}
