import type { LearningPagerGroup } from '@/feed/pager/LearningPagerGroup'
import { rowIndexOf, selectedClipOf } from './guestFeedState'
import type { GuestClip, GuestFeedState, GuestRow } from './guestFeedState'

/** Behind the last word. It looks like that word, and settling on it opens sign-in. */
export const SIGN_IN_PAGE = 'guest-login'

export type GuestPage = { id: string; row: GuestRow; clip?: GuestClip; prepared: boolean }

/** A row without clips has one page, which waits for them. */
export const guestPageId = (targetId: string, clipId = 'pending'): string =>
  JSON.stringify([targetId, clipId])

export const selectedPageIdOf = (state: GuestFeedState, row: GuestRow): string =>
  guestPageId(row.targetId, selectedClipOf(state, row)?.clipId)

export function guestGroups(state: GuestFeedState): LearningPagerGroup[] {
  const words = state.rows.map((row) => ({
    id: row.targetId,
    ids: row.clips?.map(({ clipId }) => guestPageId(row.targetId, clipId)) ?? [
      guestPageId(row.targetId),
    ],
    selectedId: selectedPageIdOf(state, row),
  }))
  return [...words, { id: SIGN_IN_PAGE, ids: [SIGN_IN_PAGE], selectedId: SIGN_IN_PAGE }]
}

/** The pages that are drawn, by id: those that are at most one row and one clip away. */
export function nearGuestPages(state: GuestFeedState): Map<string, GuestPage> {
  const rows = besides(state.rows, rowIndexOf(state, state.selectedId))
  const pages = rows.flatMap((row) => nearPagesOfRow(state, row))
  const last = state.rows.at(-1)
  if (last && rows.includes(last)) {
    const prepared = last.targetId === state.selectedId
    pages.push({ id: SIGN_IN_PAGE, row: last, clip: last.clips?.[0], prepared })
  }
  return new Map(pages.map((page) => [page.id, page]))
}

function nearPagesOfRow(state: GuestFeedState, row: GuestRow): GuestPage[] {
  const { targetId, clips } = row
  const selected = selectedClipOf(state, row)
  if (!clips || !selected) return [{ id: guestPageId(targetId), row, prepared: false }]
  return besides(clips, clips.indexOf(selected)).map((clip) => ({
    id: guestPageId(targetId, clip.clipId),
    row,
    clip,
    prepared: targetId === state.selectedId || clip === selected,
  }))
}

const besides = <Item>(items: readonly Item[], index: number) =>
  items.slice(Math.max(0, index - 1), index + 2)

export function findGuestPage(state: GuestFeedState, pageId: string) {
  for (const { targetId, clips } of state.rows) {
    const clip = clips?.find(({ clipId }) => guestPageId(targetId, clipId) === pageId)
    if (clip) return { targetId, clipId: clip.clipId }
  }
  return undefined
}
