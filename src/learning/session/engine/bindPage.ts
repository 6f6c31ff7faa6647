/*
 * Rebinds a feed page to the clip content stored on the device now. The stored body is projected
 * to a material, then its stale resources and the withdrawn state decide the content flags. When
 * flags, material and error all match the page, the very same object comes back, so a caller can
 * tell a change by identity. Otherwise the step is rebuilt around the material, and player
 * progress survives only if the same cut is as available as before.
 */
import type { ClipMaterial } from '@/learning/content/ClipMaterial'
import { bodyOf, type StoredClip } from '@/learning/content/loadCachedClipMaterials'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import { mediaResourcesStale, staleClipResources } from '@/learning/content/staleClipResources'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { asUuid } from '@/lib/ids/publicIds'
import { buildStep } from '../buildStep'
import type { TargetContract } from '../LearningStep'
import type { StreamEntry } from '../sessionState'

const UNSEEN = { playerReady: false, firstFrameReady: false, watchedToEnd: false }

/** A page with the content that is cached now. The same page when that changes nothing. */
export function bindPage(page: StreamEntry, contract: TargetContract, clip: StoredClip) {
  const { head } = clip
  const { clipId, identityId, eventId, card } = contract
  const saved = new Set(page.material.isClipSaved ? [asUuid('clp_', clipId) ?? ''] : [])
  const projected = projectClipMaterial(clipId, bodyOf(clipId, clip), identityId, saved)
  // It is usually what the page came with, which the contract keeps: a feed needn't hold it twice.
  const material = isEqual(projected, page.material) ? page.material : projected
  // Only an explicit 0 withdraws the clip. A missing head counts as not withdrawn.
  const contentWithdrawn = head?.available === 0
  const wasWithdrawn = page.contentWithdrawn ?? false
  const errorWhilePending = () => {
    // An error already on the page stands until the withdrawn state flips. Going to withdrawn sets
    // the message, and coming back clears it.
    if (contentWithdrawn === wasWithdrawn) return page.contentError
    return contentWithdrawn ? new LocalizedError('视频暂不可用') : undefined
  }

  if (!material) {
    // Without a material the page keeps its old one and its step, and is only flagged as pending
    // and unavailable.
    if (page.contentUnavailable && contentWithdrawn === wasWithdrawn) return page
    const missing = { contentPending: true, contentUnavailable: true, contentWithdrawn }
    return { ...page, ...missing, ...UNSEEN, contentError: errorWhilePending() }
  }

  const staleResources = staleClipResources(material.resourceVersions, head?.resources)
  const contentUnavailable = contentWithdrawn || mediaResourcesStale(staleResources)
  const contentPending = contentWithdrawn || staleResources.length > 0
  const content = { material, staleResources, contentUnavailable, contentPending, contentWithdrawn }
  const contentError = contentPending ? errorWhilePending() : undefined
  // A field that the page lacks differs from false, so a page without contentPending is copied
  // once even if nothing is pending.
  const isSame = (Object.keys(content) as (keyof typeof content)[]).every((field) =>
    isEqual(content[field], page[field]),
  )
  if (isSame && contentError === page.contentError) return page

  // The rebuilt step takes over the page's stepId, because pages are looked up by it.
  const { step } = buildStep({ ...card, clip: { ...card.clip, material } }, eventId)
  const playsTheSame =
    contentUnavailable === page.contentUnavailable && isSameCut(material, page.material)
  return {
    ...page,
    ...content,
    ...(!playsTheSame && UNSEEN),
    contentError,
    step: { ...step, stepId: page.step.stepId },
  }
}

/**
 * The JSON comparison depends on key order, so equal fields in another order count as a change.
 */
const isEqual = (a: unknown, b: unknown) => a === b || JSON.stringify(a) === JSON.stringify(b)

const isSameCut = (a: ClipMaterial, b: ClipMaterial) =>
  a.mediaDigest === b.mediaDigest &&
  a.playbackStartMs === b.playbackStartMs &&
  a.playbackEndMs === b.playbackEndMs
