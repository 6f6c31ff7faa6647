import type { WordLookupEntry, WordLookupResult } from '@/dictionary/store/WordLookupResult'
import type { TranscriptToken } from '@/learning/content/ClipTranscript'
import type { SubtitleSelection } from '@/playback/subtitles/subtitleSelection'

/** A word to learn under the selection, and what the dictionary says of it. */
export type LookupItem = { word: TranscriptToken; result: WordLookupResult | null }

export type OpenLookupState = {
  status: 'loading' | 'ready' | 'failed'
  selection: SubtitleSelection
  items: readonly LookupItem[]
  /** Also while ready, when a later load has failed. */
  error: string | null
  /** The word whose full entry is open, in place of the card. */
  dictionaryIdentityId?: string
}

export type SubtitleLookupState = { status: 'closed' } | OpenLookupState

export const entriesOf = ({ word, result }: LookupItem): WordLookupEntry[] =>
  result?.entries.filter(({ identityId }) => identityId === word.identityId) ?? []

/** The loaded entry of an identity, with the word of the subtitle that led to it. */
export function findEntry(items: readonly LookupItem[], identityId: string | undefined) {
  const item = items.find(({ word }) => word.identityId === identityId)
  const entry = item && entriesOf(item)[0]
  return entry && { entry, word: item.word }
}
