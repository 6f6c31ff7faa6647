import { withSoundEntries } from '@/dictionary/store/dictionaryEntry'
import { installTargetPage } from '@/learning/content/installContent'
import { loadCachedClipMaterials } from '@/learning/content/loadCachedClipMaterials'
import { learningHorizontalPagination } from '@/learning/content/pagination'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import type { TargetClipsResponse } from '@/learning/content/loadTargetClips'
import { currentAccountId } from '@/lib/http/accessTokens'
import { contentApi } from '@/lib/app-api/appApi'
import { asPublicId, asUuid } from '@/lib/ids/publicIds'
import { requestQuery } from '@/lib/query/requestQuery'
import { effectiveSupportLanguage } from '@/lib/replica/replicaViews'
import { accountDeviceSetting } from '@/lib/device/deviceSettings'
import { asRecord } from '@/lib/valueChecks'
import type { FeedClip, FeedEntry } from '../FeedEntry'
import { feedReadCatalog } from './feedReadCatalog'
import { grantOf, readFeedPlaybackGrants, type PlaybackGrants } from './playbackGrants'

/** The cursor is null when the word has no more clips. */
export type HorizontalClips = { clips: readonly FeedClip[]; cursor: number | null }

type HorizontalClipsPage = {
  ids: readonly string[]
  cursor: number | null
  verifiedAt: number
  /** Its clips play only with fresh grants. */
  scoped: boolean
}

type Row = ReturnType<typeof rowOf>

/**
 * Further clips of a word, from a cursor on. The first page is kept on the device, shown from there,
 * and checked with the server in the background.
 */
export async function readHorizontalClips(
  spaceId: string,
  entry: FeedEntry,
  cursor: number | undefined,
  signal: AbortSignal,
): Promise<HorizontalClips> {
  const row = rowOf(spaceId, entry)
  const kept = cursor === undefined ? await row.firstPage.get() : null
  if (kept) {
    const needsGrants = kept.scoped && kept.ids.length > 0
    const grants = needsGrants ? await readFeedPlaybackGrants(kept.ids, signal) : {}
    const ids = kept.ids.filter((id) => !needsGrants || grantOf(grants, id))
    const clips = await present(row, { ids, grants }, signal)
    if (clips.length > 0 || kept.ids.length === 0) {
      const { staleTime } = feedReadCatalog.getTargetClipFeed.scenarios.validateFirstPage
      const isOld = Date.now() - kept.verifiedAt >= staleTime
      if (isOld || clips.length < kept.ids.length) fetchPage(row).catch(() => {})
      return { clips, cursor: kept.cursor }
    }
  }
  const { page, grants } = await fetchPage(row, cursor, signal)
  return { clips: await present(row, { ids: page.ids, grants }, signal), cursor: page.cursor }
}

function rowOf(spaceId: string, { identity: { identityId }, clip }: FeedEntry) {
  const accountId = currentAccountId()
  const space = asUuid('spc_', spaceId)
  const word = asUuid('idn_', identityId)
  if (!accountId || !space || !word) throw new Error('A learning target requires an account.')
  const language = effectiveSupportLanguage(clip.material.transcript.supportLanguage)
  const key = ['learning-horizontal', accountId, space, language, word, clip.clipId]
  const firstPage = accountDeviceSetting(accountId, {
    key: JSON.stringify(key),
    defaultValue: null,
    decode: (value) => (Array.isArray(asRecord(value).ids) ? (value as HorizontalClipsPage) : null),
  })
  return { key, space, word, identityId, language, feedClipId: clip.clipId, firstPage }
}

function fetchPage(row: Row, cursor?: number, signal?: AbortSignal) {
  const isFirst = cursor === undefined
  return requestQuery(
    [...row.key, cursor ?? 0, isFirst],
    async (shared) => {
      const fetched = await collectClips(row, cursor, shared)
      if (isFirst) await row.firstPage.set(fetched.page).commit()
      return fetched
    },
    signal,
  )
}

async function collectClips(row: Row, from: number | undefined, signal: AbortSignal) {
  // The word's own clip stands first in its row, and takes a place of the first page.
  const excluded = from === undefined ? [row.feedClipId] : []
  const wanted = learningHorizontalPagination.pageSize - excluded.length
  const ids = new Set<string>()
  const grants: PlaybackGrants = {}
  let cursor: number | null = from ?? 0
  while (cursor !== null && ids.size < wanted) {
    const targets = [{ targetId: row.word, cursor, count: wanted - ids.size }]
    const response = await contentApi.targetClips(row.space, 1, targets, row.language, signal)
    const answer = response as TargetClipsResponse
    await installTargetPage(row.space, withSoundEntries(answer), signal)
    const target = answer.targets?.find(({ identityId }) => identityId === row.word)
    for (const clipId of target?.clipIds ?? []) {
      const id = asPublicId('clp_', clipId)
      if (id && !excluded.includes(id)) ids.add(id)
    }
    Object.assign(grants, answer.playbackByClip)
    // A cursor that doesn't advance would be followed for ever.
    cursor = target?.hasMore && target.cursor > cursor ? target.cursor : null
  }
  const scoped = [...ids].some((id) => grantOf(grants, id)?.view)
  const page: HorizontalClipsPage = { ids: [...ids], cursor, verifiedAt: Date.now(), scoped }
  return { page, grants }
}

async function present(
  { space, identityId }: Row,
  { ids, grants }: { ids: readonly string[]; grants: PlaybackGrants },
  signal: AbortSignal,
): Promise<FeedClip[]> {
  signal.throwIfAborted()
  const { bodies } = await loadCachedClipMaterials(space, ids)
  signal.throwIfAborted()
  return ids.flatMap((clipId) => {
    const material = projectClipMaterial(clipId, bodies.get(clipId), identityId, new Set())
    return material ? { clipId, material, playback: grantOf(grants, clipId) } : []
  })
}
