/** What the learner asks about. */
export type AssistantContext = WordContext | SearchContext | ClipContext

type WordContext = { kind: 'word'; headword: string; reading?: string; gloss?: string }

type SearchContext = { kind: 'search_intent'; query: string }

export type ClipContext = {
  kind: 'clip'
  clipId: string
  /** The one that was being said. */
  sentence: string
  previousSentence?: string
  /** Of everything that is said in the clip. */
  translation?: string
  sourceTitle?: string
  episode?: number
}
