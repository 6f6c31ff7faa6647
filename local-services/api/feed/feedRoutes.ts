import type { Sessions } from '../../auth/sessions.ts'
import type { Language } from '../../content/Content.ts'
import { isRecord, type JsonRecord, readRecord } from '../../http/call.ts'
import { invalid } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import type { ClipDelivery } from '../clips/clipDelivery.ts'
import { getClip } from '../../content/contentById.ts'
import type { Dictionary } from '../dictionary/dictionary.ts'
import { readId } from '../ids.ts'
import type { Learning } from '../learning/learning.ts'
import { type Space, TARGET_LANGUAGE } from '../learning/spaces.ts'
import { readIds, readInteger, readLanguage, readList } from '../requests.ts'
import { createFeedCursors } from './feedCursors.ts'
import type { FeedItems } from './feedItems.ts'
import { FEED_MODES } from './feedQueue.ts'

const WORDS_IN_ONE_PAGE = 8
const CLIPS_IN_ONE_REQUEST = 40
const TARGETS_IN_ONE_REQUEST = 64

type Services = {
  sessions: Sessions
  learning: Learning
  delivery: ClipDelivery
  dictionary: Dictionary
  feedItems: FeedItems
}

/** The clips of a signed-in learner: down the feed, sideways, and by name. */
export function feedRoutes({ sessions, learning, delivery, dictionary, feedItems }: Services) {
  const { spaces } = learning
  const cursors = createFeedCursors()

  /** The entries travel with the clips, so that a tap on a word works without a network. */
  function wordsOf(clipIds: readonly string[], supportLanguage: Language) {
    const wordIds = new Set(clipIds.flatMap((id) => getClip(id)?.wordIds ?? []))
    const entries = dictionary.entries([...wordIds], supportLanguage)
    return { supportLanguage, dictionary: { supportLanguage, entries } }
  }

  function materialsOf(space: Space, clipIds: readonly string[], language: Language) {
    const rows = clipIds.map((clipId) => ({
      id: clipId,
      space_id: space.id,
      user_id: space.accountId,
      clip_id: clipId,
      material: delivery.material(clipId, language),
      updated_at: space.calendar.now,
    }))
    return { ...wordsOf(clipIds, language), tables: { cache_space_clip_materials: rows } }
  }

  const grantsOf = (clipIds: readonly string[]) =>
    Object.fromEntries(clipIds.map((id) => [id, delivery.grant(id)]))

  const readAvailableClips = ({ clipIds }: JsonRecord) =>
    readIds('clp_', readList('clipIds', clipIds, CLIPS_IN_ONE_REQUEST)).filter(delivery.isAvailable)

  return [
    route('POST', '/v1/me/learning-feed/pages', async (call) => {
      const { accountId } = sessions.signedIn(call)
      const { mode, limit, cursor } = readPageRequest(await readRecord(call))
      const space = spaces.ofAccount(accountId)
      const scope = [accountId, space.id, mode, space.calendar.today].join(' ')
      const issued = cursors.issuedBefore(cursor, scope)

      const upcoming = [...feedItems.queue(mode, space, { issued }).take(limit + 1)]
      const page = upcoming.slice(0, limit)
      const hasMore = upcoming.length > limit
      const items = page.map((item) => feedItems.answerWith(space, item))
      const nextCursor = hasMore ? cursors.after([...issued, ...page], scope) : null
      const clipIds = page.map(({ clipId }) => clipId)
      return { json: { items, nextCursor, hasMore, ...wordsOf(clipIds, space.language) } }
    }),

    route('POST', '/v1/learning-spaces/:space/feed/horizontal', async (call) => {
      const space = spaces.of(call)
      const body = await readRecord(call)
      const language = readLanguage(body.supportLanguage)
      const limit = readInteger('limit', body.limit, [1, WORDS_IN_ONE_PAGE])
      const asked = readList('targets', body.targets, TARGETS_IN_ONE_REQUEST).map(readTarget)
      const clipsOf = delivery.playableClips(space.accountId)

      const targets = []
      const skipped = []
      for (const { identityId, count, cursor } of asked) {
        if (targets.length === limit) break
        const clips = clipsOf(identityId)
        const clipIds = clips.slice(cursor, cursor + count)
        const end = cursor + clipIds.length
        if (clips.length === 0) skipped.push(identityId)
        else targets.push({ identityId, clipIds, cursor: end, hasMore: end < clips.length })
      }
      const clipIds = [...new Set(targets.flatMap((target) => target.clipIds))]
      return {
        json: {
          targets,
          skipped,
          exhausted: targets.length + skipped.length === asked.length,
          playbackByClip: grantsOf(clipIds),
          ...materialsOf(space, clipIds, language),
        },
      }
    }),

    route('POST', '/v1/learning-spaces/:space/materials', async (call) => {
      const space = spaces.of(call)
      const body = await readRecord(call)
      return {
        json: materialsOf(space, readAvailableClips(body), readLanguage(body.supportLanguage)),
      }
    }),

    route('POST', '/v1/me/access/clip-playback', async (call) => {
      sessions.signedIn(call)
      return { json: { grants: grantsOf(readAvailableClips(await readRecord(call))) } }
    }),
  ]
}

function readPageRequest({ targetLanguage, mode: asked, limit, cursor = null }: JsonRecord) {
  const mode = FEED_MODES.find((known) => known === asked)
  if (targetLanguage !== TARGET_LANGUAGE) throw invalid('Only Japanese is taught here.')
  if (!mode) throw invalid(`"mode" is one of ${FEED_MODES.join(', ')}.`)
  if (cursor !== null && typeof cursor !== 'string') throw invalid('"cursor" is a text or null.')
  return { mode, cursor, limit: readInteger('limit', limit, [1, WORDS_IN_ONE_PAGE]) }
}

function readTarget(target: unknown) {
  const { targetId, count, cursor } = isRecord(target) ? target : ({} as JsonRecord)
  return {
    identityId: readId('idn_', targetId),
    count: readInteger('count', count, [1, CLIPS_IN_ONE_REQUEST]),
    cursor: readInteger('cursor', cursor ?? 0, [0, Number.MAX_SAFE_INTEGER]),
  }
}
