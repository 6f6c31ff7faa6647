import { getClip } from '../../content/contentById.ts'
import type { WordCard } from '../learning/scheduleWord.ts'
import type { Space } from '../learning/spaces.ts'
import { nextReviewOf, UNMET, type WordStates } from '../learning/wordProgress.ts'
import type { FeedItem } from './feedCursors.ts'

export const FEED_MODES = ['plan', 'extra_new', 'recall'] as const
export type FeedMode = (typeof FEED_MODES)[number]

export type FeedSituation = {
  space: Space
  /** The words of the selected books that have a clip, in the order in which they are taught. */
  words: readonly string[]
  states: WordStates
  clipsOf(wordId: string): readonly string[]
  introducedToday: number
  shownToday: ReadonlySet<string | null>
  /** The items on the earlier pages of this run. */
  issued: readonly FeedItem[]
}

/** What is left to show in a mode, in order. Clips are chosen as the items are taken. */
export function* feedQueue(mode: FeedMode, situation: FeedSituation): Generator<FeedItem> {
  const issued = new Set(situation.issued.map(({ wordId }) => wordId))
  const left = situation.words
    .filter((id) => !issued.has(id))
    .map((id) => ({ id, state: situation.states.get(id) ?? UNMET }))
  const fresh = left.filter(({ state }) => !state.card && !state.manual).map(({ id }) => id)
  const due = left.flatMap(({ state }) => {
    const next = nextReviewOf(state)
    return state.card && next && next <= situation.space.calendar.now ? [state.card] : []
  })
  const { introduce, review, ask } = createClipChoice(situation)
  const planned = newWordsLeft(situation)

  if (mode === 'recall') {
    yield* due.sort(earliest('askable_at')).values().map(ask)
  } else if (mode === 'extra_new') {
    // The plan's own words may still stand in the learner's feed, skipped or not yet uploaded.
    yield* introduce(fresh).drop(planned)
  } else {
    const unseen = due.filter((card) => !situation.space.calendar.isToday(card.last_met_at))
    yield* inTurns(
      introduce(fresh).take(planned),
      unseen.sort(earliest('last_met_at')).values().take(reviewsLeft(situation)).map(review),
    )
  }
}

/** Words that were handed out hold their place in the plan, though no event has come for them yet. */
function newWordsLeft({ space, introducedToday, issued, states }: FeedSituation): number {
  const waiting = issued.filter(({ wordId, kind }) => {
    const { card, manual } = states.get(wordId) ?? UNMET
    return kind === 'new' && !card && !manual
  })
  return Math.max(0, space.dailyNewTarget - introducedToday - waiting.length)
}

function reviewsLeft({ space, issued, states }: FeedSituation): number {
  const { isToday } = space.calendar
  const taken = new Set(issued.flatMap(({ wordId, kind }) => (kind === 'review' ? [wordId] : [])))
  for (const [id, { card }] of states) {
    if (isToday(card?.last_met_at) && !isToday(card?.introduced_at)) taken.add(id)
  }
  return Math.max(0, (space.dailyReviewCap ?? Infinity) - taken.size)
}

function createClipChoice({ clipsOf, issued, shownToday }: FeedSituation) {
  const shown = new Set(issued.map(({ clipId }) => clipId))
  const isNews = (clipId: string) => !shown.has(clipId) && !shownToday.has(clipId)
  const choose = (clips: readonly string[]) => {
    const clipId = clips.find(isNews) ?? clips.find((id) => !shown.has(id))
    if (clipId) shown.add(clipId)
    return clipId
  }

  /** Each meeting brings the word's next clip, so that the word is learned and not the sentence. */
  function meetAgain(card: WordCard, clips: readonly string[]): FeedItem {
    const { identity_id: wordId, meetings, revision } = card
    const turn = meetings % clips.length
    const clipId = choose([...clips.slice(turn), ...clips.slice(0, turn)]) ?? clips[turn]!
    return { wordId, clipId, kind: 'review', revision }
  }

  function* meetFirst(wordId: string): Generator<FeedItem> {
    const clipId = choose(clipsOf(wordId))
    if (clipId) yield { wordId, clipId, kind: 'new', revision: 0 }
  }

  return {
    /**
     * Devices drop a new word whose clip they have shown already, and the day would be a word short.
     * So words without another clip come last.
     */
    *introduce(wordIds: readonly string[]): Generator<FeedItem> {
      const withoutNews: string[] = []
      for (const id of wordIds) {
        if (clipsOf(id).some(isNews)) yield* meetFirst(id)
        else withoutNews.push(id)
      }
      for (const id of withoutNews) yield* meetFirst(id)
    },

    review: (card: WordCard) => meetAgain(card, clipsOf(card.identity_id)),

    /** With a picture that doesn't give the answer away, where there is one. */
    ask(card: WordCard): FeedItem {
      const clips = clipsOf(card.identity_id)
      const fair = clips.filter((id) => !getClip(id)?.drawnWordIds.includes(card.identity_id))
      return meetAgain(card, fair.length > 0 ? fair : clips)
    },
  }
}

const earliest = (time: 'askable_at' | 'last_met_at') => (a: WordCard, b: WordCard) =>
  Date.parse(a[time]) - Date.parse(b[time])

function* inTurns<T>(...sources: Iterator<T>[]): Generator<T> {
  for (let source = sources.shift(); source; source = sources.shift()) {
    const { done, value } = source.next()
    if (done) continue
    yield value
    sources.push(source)
  }
}
