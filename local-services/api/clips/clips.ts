import type { Database } from '../../database.ts'
import { notFound, problem } from '../../http/errors.ts'
import type { OperationLog } from '../../sync/operationLog.ts'
import { clipBucket } from '../../sync/syncStream.ts'

type ClipRow = {
  id: string
  media_digest: string
  start_ms: number
  end_ms: number
  available: number
  qualified: number
  revision: number
  resources: string
}

type NewClip = { id: string; mediaDigest: string; startMs: number; endMs: number }

export type Clips = ReturnType<typeof createClips>

/** The clips' windows and versions. Devices that hold a clip hear of every change. */
export function createClips(database: Database, log: OperationLog) {
  const find = (id: string): ClipRow => {
    const clip = database.prepare<[string], ClipRow>('SELECT * FROM clips WHERE id = ?').get(id)
    if (!clip) throw notFound('No such clip.')
    return clip
  }

  const announce = (id: string) => {
    const { revision, available, resources } = find(id)
    log.append(clipBucket(id), 'clip_content_versions', id, { revision, available, resources })
  }

  const window = (id: string) => {
    const clip = find(id)
    return {
      clipId: clip.id,
      startMs: clip.start_ms,
      endMs: clip.end_ms,
      mediaDigest: clip.media_digest,
      available: clip.available === 1,
      notificationRevision: clip.revision,
      resourceVersions: JSON.parse(clip.resources) as Record<string, number>,
    }
  }

  return {
    window,

    add({ id, mediaDigest, startMs, endMs }: NewClip): void {
      const resources = JSON.stringify({ media: 1, clip: 1, poster: 1 })
      database.transaction(() => {
        database
          .prepare(
            `INSERT OR REPLACE INTO clips (id, media_digest, start_ms, end_ms, resources)
             VALUES (?, ?, ?, ?, ?)`,
          )
          .run(id, mediaDigest, startMs, endMs, resources)
        announce(id)
      })()
    },

    /** Moves the window, if it still is where the editor saw it. */
    revise(id: string, next: Window, expected: Window) {
      const { start_ms: startMs, end_ms: endMs, resources } = find(id)
      if (startMs !== expected.startMs || endMs !== expected.endMs) {
        throw problem(409, 'PLAYBACK_WINDOW_CONFLICT', 'The window was changed meanwhile.')
      }
      const versions = JSON.parse(resources) as Record<string, number>
      versions.clip = (versions.clip ?? 0) + 1
      database.transaction(() => {
        database
          .prepare(
            `UPDATE clips SET start_ms = ?, end_ms = ?, resources = ?, revision = revision + 1
             WHERE id = ?`,
          )
          .run(next.startMs, next.endMs, JSON.stringify(versions), id)
        announce(id)
      })()
      return window(id)
    },

    /** A clip that doesn't qualify is withdrawn. */
    qualify(id: string, next: { qualified: boolean; reason?: string }, expected: boolean): void {
      if ((find(id).qualified === 1) !== expected) {
        throw problem(409, 'QUALIFICATION_CONFLICT', 'Somebody else has judged this clip.')
      }
      const flag = next.qualified ? 1 : 0
      database.transaction(() => {
        database
          .prepare(
            `UPDATE clips SET qualified = ?, available = ?, disqualified_for = ?,
                              revision = revision + 1
             WHERE id = ?`,
          )
          .run(flag, flag, next.reason ?? null, id)
        announce(id)
      })()
    },
  }
}

export type Window = { startMs: number; endMs: number }
