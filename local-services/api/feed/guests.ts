import { loadContent } from '../../content/loadContent.ts'
import { type Call, header } from '../../http/call.ts'
import { lazy } from '../../lazy.ts'
import { type FirstClip, firstDays, withFirstClip } from '../../content/firstDay.ts'
import { getClip, getWord } from '../../content/contentById.ts'

const GUEST_WORDS = 12
const GUEST_BEARER = /^Bearer guest_[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/

/** A guest's token is made up by the device. It proves nothing, so it opens only what is on show. */
export const isGuest = (call: Call) =>
  !call.credentialsExpired && GUEST_BEARER.test(header(call, 'authorization') ?? '')

/** The words of the first day that the guest was promised, and then those that are taught first. */
export function guestWords(promised: readonly FirstClip[]) {
  const taught = loadContent().books.flatMap((book) => book.wordIds)
  return [...new Set([...promised.map(({ wordId }) => wordId), ...taught])]
    .slice(0, GUEST_WORDS)
    .flatMap((id) => getWord(id) ?? [])
    .map((word) => ({ ...word, clipIds: withFirstClip(word.clipIds, promised, word.id) }))
}

const guestMedia = lazy(() => {
  const words = Object.values(firstDays()).flatMap(guestWords)
  const clips = words.flatMap(({ clipIds }) => clipIds.flatMap((id) => getClip(id) ?? []))
  return new Set(clips.flatMap(({ media, poster }) => [media.digest, poster.digest]))
})

export const isGuestMedia = (digest: string) => guestMedia().has(digest)
