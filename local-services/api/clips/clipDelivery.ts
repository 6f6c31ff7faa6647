import { clipMaterial } from '../../content/clipMaterial.ts'
import type { Language } from '../../content/Content.ts'
import type { Database } from '../../database.ts'
import { notFound } from '../../http/errors.ts'
import { getClip, getWord } from '../../content/contentById.ts'
import type { Media } from '../media/media.ts'
import type { Clips } from './clips.ts'

export type ClipDelivery = ReturnType<typeof createClipDelivery>

/** Clips as learners get them: the content, with what managers have changed since it was built. */
export function createClipDelivery(database: Database, clips: Clips, media: Media) {
  const hidden = database
    .prepare<{ accountId: string }, string>(
      `SELECT id FROM clips WHERE available = 0 OR (qualified = 0
         AND NOT EXISTS (SELECT 1 FROM accounts WHERE id = @accountId AND manager = 1))
       UNION SELECT clip_id FROM clip_quality_reports WHERE account_id = @accountId`,
    )
    .pluck()

  return {
    /** Tells an account's clips of each word: without those it reported and, unless it is a manager's, those revoked. */
    playableClips(accountId = ''): (wordId: string) => string[] {
      const unwanted = new Set(hidden.all({ accountId }))
      return (wordId) => getWord(wordId)?.clipIds.filter((id) => !unwanted.has(id)) ?? []
    },

    isAvailable: (clipId: string) =>
      getClip(clipId) !== undefined && clips.window(clipId).available,

    material(clipId: string, language: Language) {
      const clip = getClip(clipId)
      if (!clip) throw notFound('No such clip.')
      const { startMs, endMs, resourceVersions, notificationRevision } = clips.window(clipId)
      return {
        ...clipMaterial(clip, language),
        playbackStartMs: startMs,
        playbackEndMs: endMs,
        resourceVersions,
        notificationRevision,
      }
    },

    grant: (clipId: string) => media.grant(clips.window(clipId).mediaDigest),
  }
}
