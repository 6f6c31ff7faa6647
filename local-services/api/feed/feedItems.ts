import { withFirstClip } from '../../content/firstDay.ts'
import type { ClipDelivery } from '../clips/clipDelivery.ts'
import type { Learning } from '../learning/learning.ts'
import type { Space } from '../learning/spaces.ts'
import { UNMET, type WordState } from '../learning/wordProgress.ts'
import type { FeedItem } from './feedCursors.ts'
import { type FeedMode, feedQueue } from './feedQueue.ts'

export type FeedItems = ReturnType<typeof createFeedItems>

/** The words that a learner's feed has to show, each with one of its clips. */
export function createFeedItems(learning: Learning, delivery: ClipDelivery) {
  const { books, progress, events, promises } = learning

  function queue(
    mode: FeedMode,
    space: Space,
    { issued = [], among = books.studiedWords(space) }: QueueOptions,
  ) {
    const promised = promises.firstClips(space.accountId)
    const playable = delivery.playableClips(space.accountId)
    const clipsOf = (wordId: string) => withFirstClip(playable(wordId), promised, wordId)
    const words = among.filter((id) => clipsOf(id).length > 0)
    const states = progress.states(space, words)
    const watched = events.list(space, space.calendar.todayBegins).map(({ clipId }) => clipId)
    // A mark doesn't tell on which clip it was made.
    const marked = words.filter((id) => isMarkedToday(space, states.get(id))).flatMap(clipsOf)
    return feedQueue(mode, {
      space,
      words,
      clipsOf,
      issued,
      states,
      introducedToday: progress.introductions(space).length,
      shownToday: new Set([...watched, ...marked]),
    })
  }

  const answerWith = (space: Space, { wordId, clipId, kind, revision }: FeedItem) => ({
    identityId: wordId,
    clipId,
    kind,
    cardRevision: revision,
    material: delivery.material(clipId, space.language),
    playback: delivery.grant(clipId),
  })

  return {
    queue,
    answerWith,
    /** How a word is asked in recall, if it can be asked now. */
    questionOf(space: Space, wordId: string) {
      const among = books.studiedWords(space).filter((id) => id === wordId)
      const [question] = queue('recall', space, { among })
      return question ? answerWith(space, question) : null
    },
  }
}

const isMarkedToday = ({ calendar }: Space, state: WordState = UNMET) =>
  state.manual && calendar.isToday(state.masteredAt)

type QueueOptions = {
  /** The items on the earlier pages of this run. */
  issued?: readonly FeedItem[]
  among?: readonly string[]
}
