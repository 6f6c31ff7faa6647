import { t } from '@/i18n/translator'
import type { ClipMaterial, StoredClipMaterial } from '@/learning/content/ClipMaterial'
import { ensureClipContent } from '@/learning/content/ensureClipContent'
import { loadTargetClips } from '@/learning/content/loadTargetClips'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import { readFeedState } from '@/learning/progress/feedState'
import { identityStateOf, type IdentityState } from '@/learning/progress/identityState'
import type { LearningReplica } from '@/learning/progress/learningReplica'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { contentApi } from '@/lib/app-api/appApi'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { asPublicId, asUuid } from '@/lib/ids/publicIds'
import { queryGuard } from '@/lib/query/accountSession'
import { effectiveSupportLanguage } from '@/lib/replica/replicaViews'
import type { FeedClip, FeedEntry, FeedReference } from '../FeedEntry'
import { clipIdFromReference } from './clipIdFromReference'
import { loadReadableClipMaterial } from './loadReadableClipMaterial'
import { grantOf, readFeedPlaybackGrants } from './playbackGrants'

/** There is nothing to play, and trying again won't change that. The message is for the learner. */
export class FeedUnavailableError extends Error {
  override name = 'FeedUnavailableError'
}

type Request = { spaceId: string; signal: AbortSignal; assertCurrent: () => void }
type ReferencedClip = { stored: StoredClipMaterial; material: ClipMaterial }

/** The word and the clips with which a feed opens at a reference. */
export async function loadFeedEntry(
  spaceId: string,
  reference: FeedReference,
  replica: LearningReplica,
  signal: AbortSignal,
): Promise<FeedEntry & { clips: readonly FeedClip[] }> {
  const request = { spaceId, signal, assertCurrent: queryGuard(signal) }
  request.assertCurrent()
  const clipId =
    typeof reference === 'string'
      ? clipIdFromReference(reference)
      : asPublicId('clp_', reference.clipId)
  const referenced = clipId ? await loadReferencedClip(request, clipId) : undefined

  for (const identityId of candidateWords(reference, referenced, replica)) {
    const identity =
      replica.items.find((word) => word.identityId === identityId) ??
      (await loadUnstudiedWord(request, identityId))
    request.assertCurrent()
    if (!identity) continue
    const clips = await loadPlayableClips(request, identityId, referenced)
    const clip = clipId ? clips.find((playable) => playable.clipId === clipId) : clips[0]
    if (clip) return { identity, clip, clips }
  }
  throw new FeedUnavailableError(t('当前没有可用片段。'))
}

/** Whether a material says which media to play, and which stretch of it. */
export const isPlayable = ({ mediaDigest, playbackStartMs, playbackEndMs }: ClipMaterial) =>
  mediaDigest !== undefined && playbackStartMs !== undefined && playbackEndMs !== undefined

export const clipUnavailable = () => new FeedUnavailableError(t('视频暂不可用'))

async function loadReferencedClip(request: Request, clipId: string): Promise<ReferencedClip> {
  const { spaceId, signal, assertCurrent } = request
  await ensureClipContent(spaceId, [clipId], signal).catch((error: unknown) => {
    if (!isRecoverableNetworkError(error)) throw error
  })
  assertCurrent()
  const stored = await loadReadableClipMaterial(spaceId, clipId)
  assertCurrent()
  const material = projectClipMaterial(clipId, stored, '', new Set())
  if (!stored || !material?.mediaDigest) throw clipUnavailable()
  return { stored, material }
}

/** A clip alone is shown for a word that the learner studies, if it has one. */
function candidateWords(
  reference: FeedReference,
  referenced: ReferencedClip | undefined,
  replica: LearningReplica,
): Iterable<string> {
  if (typeof reference !== 'string') {
    const identityId = asPublicId('idn_', reference.identityId)
    return identityId ? [identityId] : []
  }
  const spoken = referenced?.material.identityIds ?? []
  const studied = replica.items.map(({ identityId }) => identityId)
  return new Set([...studied.filter((identityId) => spoken.includes(identityId)), ...spoken])
}

type EntryRow = { id: string; word: string; reading?: string; authorityKey: string }

async function loadUnstudiedWord(
  request: Request,
  identityId: string,
): Promise<IdentityState | null> {
  const uuid = asUuid('idn_', identityId)
  if (!uuid) return null
  const state = await readFeedState(request.spaceId)
  request.assertCurrent()
  const row = state.identities.find(({ identity_id }) => identity_id === uuid)
  if (row) return identityStateOf(row)

  const language = effectiveSupportLanguage(state.supportLanguage)
  const answer = await contentApi.entries([uuid], language, request.signal)
  const entry = (answer as { entries: readonly EntryRow[] }).entries.find(({ id }) => id === uuid)
  if (!entry) return null
  const { id, word, reading, authorityKey } = entry
  return identityStateOf({
    identity_id: id,
    written_form: word,
    reading,
    authority_key: authorityKey,
  })
}

async function loadPlayableClips(
  { spaceId, signal, assertCurrent }: Request,
  identityId: string,
  referenced: ReferencedClip | undefined,
): Promise<FeedClip[]> {
  const found = await loadTargetClips(spaceId, [identityId], { wanted: 1, signal })
  assertCurrent()
  if (found.degraded) {
    // Under this name it is tried again once the connection is back.
    const name = 'NetworkUnavailableError'
    throw Object.assign(new LocalizedError('暂时无法确认，请重试。'), { name })
  }
  if (found.confirmedEmpty.has(identityId)) return []

  const project = (clipId: string, stored: StoredClipMaterial) =>
    projectClipMaterial(clipId, stored, identityId, found.savedClipIds) ?? []
  const listed = found.clips.get(identityId) ?? []
  let materials = listed.flatMap(({ clipId, material }) => project(clipId, material))
  let grants = found.playbackByClip

  if (referenced) {
    const { clipId, identityIds } = referenced.material
    const isAmong = () => materials.some((material) => material.clipId === clipId)
    if (listed.length > 0 && identityIds.includes(identityId) && !isAmong()) {
      materials = [project(clipId, referenced.stored), materials].flat()
    }
    if (isAmong() && !grantOf(grants, clipId)) {
      grants = { ...grants, ...(await readFeedPlaybackGrants([clipId], signal)) } as typeof grants
      assertCurrent()
      if (!grantOf(grants, clipId)) throw clipUnavailable()
    }
  }
  return materials.filter(isPlayable).map((material) => {
    const { clipId } = material
    return { clipId, material, playback: grantOf(grants, clipId) }
  })
}
