/*
 * Decides which delivered clip materials may be stored. Rows are parsed by `deliveredMaterial`,
 * measured against the recorded versions of their clips, and the news of those admitted is
 * recorded through the same store, so a caller's transaction can cover both.
 */
import { parseJson } from '@/lib/ids/publicIds'
import { resourceVersionsOf } from '@/lib/replica/resourceVersions'
import type { SqlWriter } from '@/lib/replica/rowBatches'
import { asNumber, asRecord, asText } from '@/lib/valueChecks'
import type { StoredClipMaterial } from './ClipMaterial'
import {
  loadClipVersions,
  recordClipVersions,
  withNews,
  type ClipNews,
  type ClipVersionRow,
} from './clipVersions'
import { predatesConfirmedWindow } from './confirmedPlaybackWindow'
import type { ContentRow } from './ContentTablesResponse'
import { staleClipResources } from './staleClipResources'

export type DeliveredMaterial = { row: ContentRow; clipId: string; material: StoredClipMaterial }

export const deliveredMaterial = (row: ContentRow): DeliveredMaterial => ({
  row,
  clipId: asText(row.clip_id),
  material: asRecord(parseJson(row.material)),
})

/** The materials that are no older than what is known of their clips. Their versions are recorded. */
export async function admitMaterials(
  store: SqlWriter,
  delivered: readonly DeliveredMaterial[],
): Promise<DeliveredMaterial[]> {
  if (delivered.length === 0) return []
  const known = await loadClipVersions(
    store,
    delivered.map(({ clipId }) => clipId),
  )
  const newest = new Map(known)
  // An admitted material raises the bar for later ones of the same clip: of clip versions 2, 3 and
  // 1, the first two pass and the third is refused. Order is kept, so the newest comes last.
  const admitted = delivered.filter((each) => {
    const before = newest.get(each.clipId)
    if (!isCurrent(each, before)) return false
    newest.set(each.clipId, withNews(before, newsOf(each)))
    return true
  })
  // Takes `known`, not `newest`: measured against `newest`, the news would look unchanged and not
  // be written.
  await recordClipVersions(store, known, admitted.map(newsOf))
  return admitted
}

const newsOf = ({ clipId, material }: DeliveredMaterial): ClipNews => ({
  id: clipId,
  revision: asNumber(material.notificationRevision),
  available: true,
  resources: resourceVersionsOf(material.resourceVersions),
})

function isCurrent({ clipId, material }: DeliveredMaterial, known?: ClipVersionRow): boolean {
  const revision = asNumber(material.notificationRevision)
  // After a withdrawal at revision 5, a material of revision 5 is refused and one of 6 is let in.
  const isWithdrawn = known?.available === 0 && revision <= known.revision
  return (
    Number.isInteger(revision) &&
    revision >= 1 &&
    !isWithdrawn &&
    !predatesConfirmedWindow(clipId, material) &&
    staleClipResources(material.resourceVersions, known?.resources).length === 0
  )
}
