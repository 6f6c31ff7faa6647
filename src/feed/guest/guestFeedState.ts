import type { ClipPoster, ClipProjection } from '@/learning/content/ClipMaterial'
import type { PlaybackGrant } from '@/lib/http/playbackSource'

export type GuestClip = Omit<ClipProjection, 'poster'> & {
  mediaDigest: string
  playbackStartMs: number
  playbackEndMs: number
  playback?: PlaybackGrant | null
  poster?: ClipPoster | null
  /** The cursor of the read that brought it. None on a row's first page. */
  pageAfter?: string
}

export type GuestClipPage = { clips: readonly GuestClip[]; nextCursor: string | null }

/** One word of the feed. */
export type GuestRow = {
  targetId: string
  writtenForm: string
  reading?: string
  /** Null until they are loaded, and after a failure. */
  clips: readonly GuestClip[] | null
  error: Error | null
  nextCursor?: string | null
  /** The server added it while the feed was open: it is shown only once its video is here. */
  needsMedia?: boolean
}

export type GuestFeedState = {
  token: string
  rows: readonly GuestRow[]
  /** The `targetId` of a row. */
  selectedId: string
  /** The `clipId` that is selected in a row, by its `targetId`. */
  selectedClips: Readonly<Record<string, string>>
}

export const rowOf = (feed: GuestFeedState, targetId: string): GuestRow | undefined =>
  feed.rows.find((row) => row.targetId === targetId)

export const rowIndexOf = (feed: GuestFeedState, targetId: string): number =>
  feed.rows.findIndex((row) => row.targetId === targetId)

/** The row's clip with this id, or its first clip when that one isn't loaded. */
export const clipOrFirst = (row: Pick<GuestRow, 'clips'> | undefined, clipId: string | undefined) =>
  row?.clips?.find((clip) => clip.clipId === clipId) ?? row?.clips?.[0]

export const selectedClipOf = (feed: GuestFeedState, row: GuestRow | undefined) =>
  row && clipOrFirst(row, feed.selectedClips[row.targetId])

export function withRow(
  feed: GuestFeedState,
  targetId: string,
  change: (row: GuestRow) => GuestRow,
): GuestFeedState {
  return { ...feed, rows: feed.rows.map((row) => (row.targetId === targetId ? change(row) : row)) }
}

/** Takes over what a load has found for a row, unless that has got its clips in another way. */
export const withSettledRow = (feed: GuestFeedState, settled: GuestRow): GuestFeedState =>
  withRow(feed, settled.targetId, (row) =>
    row.clips ? row : { ...settled, needsMedia: row.needsMedia },
  )

/** A row and the next one wait again, instead of showing an old failure. */
export function withSelection(
  feed: GuestFeedState,
  targetId: string,
  clipId: string | undefined,
): GuestFeedState {
  const index = rowIndexOf(feed, targetId)
  const waitsAgain = (row: GuestRow, at: number) => row.error && (at === index || at === index + 1)
  const clip = feed.rows[index]?.clips?.find((loaded) => loaded.clipId === clipId)
  return {
    ...feed,
    selectedId: targetId,
    rows: feed.rows.map((row, at) => (waitsAgain(row, at) ? { ...row, error: null } : row)),
    selectedClips: { ...feed.selectedClips, ...(clip && { [targetId]: clip.clipId }) },
  }
}

/** The server's new order, with what is loaded already. The learner's word stays even when it was dropped. */
export function withRefreshedRows(
  feed: GuestFeedState,
  fresh: readonly GuestRow[],
  isNew: (row: GuestRow) => boolean,
): GuestFeedState {
  const rows = fresh.map((row) => rowOf(feed, row.targetId) ?? { ...row, needsMedia: isNew(row) })
  const selected = rowOf(feed, feed.selectedId)
  return { ...feed, rows: selected && !rows.includes(selected) ? [selected, ...rows] : rows }
}

/** Only while the row still has the cursor that was read: so no page is appended twice. */
export function withMoreClips(row: GuestRow, after: string, page: GuestClipPage): GuestRow {
  const { clips } = row
  if (!clips || row.nextCursor !== after) return row
  const added = page.clips.filter(({ clipId }) => !clips.some((clip) => clip.clipId === clipId))
  return { ...row, clips: [...clips, ...added], nextCursor: page.nextCursor }
}

export function withRenewedClips(row: GuestRow, page: GuestClipPage): GuestRow {
  const renewed = (clip: GuestClip) =>
    page.clips.find(
      (fresh) =>
        fresh.clipId === clip.clipId && fresh.pageAfter === clip.pageAfter && fresh.playback?.view,
    )
  return { ...row, clips: row.clips?.map((clip) => renewed(clip) ?? clip) ?? null }
}
