import { getClip } from '../../content/contentById.ts'
import type { Database } from '../../database.ts'
import { invalid, notFound, problem } from '../../http/errors.ts'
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
  const select = database.prepare<[string], ClipRow>('SELECT * FROM clips WHERE id = ?')

  const announce = (id: string) => {
    const { revision, available, resources } = select.get(id)!
    log.append(clipBucket(id), 'clip_content_versions', id, { revision, available, resources })
  }

  /** New media under a known id raise every version, so that devices drop what they hold. */
  const add = database.transaction(({ id, mediaDigest, startMs, endMs }: NewClip): void => {
    const { media = 0, clip = 0, poster = 0 } = versionsOf(select.get(id))
    const resources = JSON.stringify({ media: media + 1, clip: clip + 1, poster: poster + 1 })
    database
      .prepare(
        `INSERT INTO clips (id, media_digest, start_ms, end_ms, resources)
         VALUES (@id, @mediaDigest, @startMs, @endMs, @resources)
         ON CONFLICT DO UPDATE SET media_digest = @mediaDigest, start_ms = @startMs,
           end_ms = @endMs, resources = @resources, revision = revision + 1`,
      )
      .run({ id, mediaDigest, startMs, endMs, resources })
    announce(id)
  })

  function find(id: string): ClipRow {
    const media = getClip(id)?.media
    if (media && media.digest !== select.get(id)?.media_digest) {
      add({ id, mediaDigest: media.digest, startMs: 0, endMs: media.durationMs })
    }
    const clip = select.get(id)
    if (!clip) throw notFound('No such clip.')
    return clip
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
      resourceVersions: versionsOf(clip),
    }
  }

  return {
    add,
    window,
    isQualified: (id: string) => find(id).qualified === 1,

    /** Moves the window, if it still is where the editor saw it. */
    revise(id: string, next: Window, expected: Window) {
      const clip = find(id)
      if (clip.start_ms !== expected.startMs || clip.end_ms !== expected.endMs) {
        throw problem(409, 'PLAYBACK_WINDOW_CONFLICT', 'The window was changed meanwhile.')
      }
      if (next.endMs > (getClip(id)?.media.durationMs ?? Infinity)) {
        throw invalid('This window ends after the video.')
      }
      const versions = versionsOf(clip)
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

    /** Feeds offer a clip that doesn't qualify to managers only, who must see it to release it. */
    qualify(id: string, next: { qualified: boolean; reason?: string }, expected: boolean): void {
      if ((find(id).qualified === 1) !== expected) {
        throw problem(409, 'QUALIFICATION_CONFLICT', 'Somebody else has judged this clip.')
      }
      database
        .prepare('UPDATE clips SET qualified = ?, disqualified_for = ? WHERE id = ?')
        .run(next.qualified ? 1 : 0, next.reason ?? null, id)
    },

    /** Makes a clip unavailable, also on devices that have it already. */
    withdraw: database.transaction((id: string): void => {
      database
        .prepare('UPDATE clips SET available = 0, revision = revision + 1 WHERE id = ?')
        .run(find(id).id)
      announce(id)
    }),
  }
}

const versionsOf = (clip: ClipRow | undefined) =>
  JSON.parse(clip?.resources ?? '{}') as Record<string, number>

export type Window = { startMs: number; endMs: number }
