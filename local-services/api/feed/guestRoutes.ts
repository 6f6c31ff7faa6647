import type { Language } from '../../content/Content.ts'
import { firstDayOf } from '../../content/firstDay.ts'
import { type Call, readRecord } from '../../http/call.ts'
import { invalid, notFound, unauthenticated } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import type { ClipDelivery } from '../clips/clipDelivery.ts'
import { publicId, readId } from '../ids.ts'
import { readInteger, readLanguage } from '../requests.ts'
import { guestWords, isGuest } from './guests.ts'

const LARGEST_PAGE = 20

/** The feed of those who haven't signed in. They have no cache to turn UUIDs into public ids. */
export function guestRoutes(delivery: ClipDelivery) {
  const guestClip = (clipId: string, language: Language) => {
    const { transcript, identityIds, ...material } = delivery.material(clipId, language)
    const tokens = transcript.tokens.map((token) => ({
      ...token,
      identityId: publicId('idn_', token.identityId),
    }))
    return {
      ...material,
      clipId: publicId('clp_', clipId),
      identityIds: identityIds.map((id) => publicId('idn_', id)),
      transcript: { ...transcript, tokens },
      playback: delivery.grant(clipId),
    }
  }

  return [
    route('POST', '/v1/guest/feed/vertical', async (call) => {
      const { language, words } = await readGuestRequest(call)
      const clipsOf = delivery.playableClips()
      const rows = words
        .filter(({ id }) => clipsOf(id).length > 0)
        .map(({ id, word, reading, senses, accent, authorityKey }) => ({
          targetId: publicId('idn_', id),
          writtenForm: word,
          reading,
          authorityKey,
          gloss: senses[0]?.[language],
          pitchAccent: accent?.toString(),
        }))
      return { json: { limit: rows.length, rows } }
    }),

    route('POST', '/v1/guest/feed/horizontal', async (call) => {
      const { body, language, words } = await readGuestRequest(call)
      const wordId = readId('idn_', body.targetId)
      const limit = readInteger('limit', body.limit, [1, LARGEST_PAGE])
      const all = words.find(({ id }) => id === wordId)?.clipIds
      if (!all) throw notFound('This word is not in the guest feed.')

      // The place is looked up among all clips: the one named may have been withdrawn since.
      const start = body.after == null ? 0 : all.indexOf(readId('clp_', body.after)) + 1
      if (body.after != null && start === 0) throw invalid('"after" is no clip of this word.')
      const playable = delivery.playableClips()(wordId)
      const left = all.slice(start).filter((id) => playable.includes(id))
      const clips = left.slice(0, limit).map((id) => guestClip(id, language))
      const nextCursor = left.length > limit ? clips.at(-1)!.clipId : null
      return { json: { targetId: body.targetId, clips, nextCursor } }
    }),
  ]
}

async function readGuestRequest(call: Call) {
  if (!isGuest(call)) throw unauthenticated('This feed needs a guest token.')
  const body = await readRecord(call)
  const words = guestWords(firstDayOf(call.url.searchParams.get('level')))
  return { body, words, language: readLanguage(body.supportLanguage) }
}
