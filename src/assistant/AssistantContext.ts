/** What the learner asks about. */
export type AssistantContext = WordContext | SearchContext | ClipContext

type WordContext = { kind: 'word'; headword: string; reading?: string; gloss?: string }

type SearchContext = { kind: 'search_intent'; query: string }

export type ClipContext = {
  kind: 'clip'
  clipId: string
  /** The sentence that was playing. */
  sentence: string
  previousSentence?: string
  /** The translation of the whole clip. */
  translation?: string
  sourceTitle?: string
  episode?: number
}
