import { resourceVersionsOf, type ResourceVersions } from '@/lib/replica/resourceVersions'
import { LISTED, replaceRows, type SqlReader, type SqlWriter } from '@/lib/replica/rowBatches'
import { mergeResourceVersions } from './staleClipResources'

/** The newest that the device knows of a clip. */
export type ClipVersionRow = {
  /** The clip's UUID. */
  id: string
  revision: number
  /** 0 once the server has withdrawn the clip. */
  available: number
  /** JSON: for each resource the highest version that was ever seen. */
  resources: string
}

export async function loadClipVersions(
  store: SqlReader,
  clipUuids: readonly string[],
): Promise<Map<string, ClipVersionRow>> {
  const rows = await store.getAll<ClipVersionRow>(
    `SELECT id, revision, available, resources FROM local_clip_versions WHERE id IN ${LISTED}`,
    [JSON.stringify(clipUuids)],
  )
  return new Map(rows.map((row) => [row.id, row]))
}

export type ClipNews = {
  id: string
  revision: number
  available: boolean
  resources: ResourceVersions
}

export function withNews(before: ClipVersionRow | undefined, news: ClipNews): ClipVersionRow {
  const resources = mergeResourceVersions(resourceVersionsOf(before?.resources), news.resources)
  return {
    id: news.id,
    revision: Math.max(before?.revision ?? 0, news.revision),
    available: Number(news.available),
    resources: JSON.stringify(resources),
  }
}

/** Adds news to what is known of their clips. Versions never fall, and only changes are written. */
export async function recordClipVersions(
  store: SqlWriter,
  known: ReadonlyMap<string, ClipVersionRow>,
  news: readonly ClipNews[],
): Promise<void> {
  const changed = new Map<string, ClipVersionRow>()
  for (const each of news) {
    const before = changed.get(each.id) ?? known.get(each.id)
    const after = withNews(before, each)
    const isSame =
      before?.revision === after.revision &&
      before.available === after.available &&
      before.resources === after.resources
    if (!isSame) changed.set(each.id, after)
  }
  await replaceRows(store, 'local_clip_versions', [...changed.values()])
}
