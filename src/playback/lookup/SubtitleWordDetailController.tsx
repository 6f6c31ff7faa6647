/*
 * Shows the full dictionary entry chosen in a subtitle lookup, once that lookup is ready and holds
 * the entry. A save carries the clip and the subtitle token that led there as its source.
 */
import { WordDetailController } from '@/dictionary/detail/WordDetailController'
import { revalidatingLookup } from '@/dictionary/detail/wordDetailQuery'
import { wordOfEntry } from '@/dictionary/detail/wordLayers'
import { findEntry, type SubtitleLookupState } from './SubtitleLookupState'

type SubtitleWordDetailControllerProps = {
  state: SubtitleLookupState
  spaceId: string
  clipId: string
  readOnly?: boolean
  onBack: () => void
  onSaved: (identityId: string, saved: boolean) => void
}

/** The full entry that was opened from a word's card. */
export function SubtitleWordDetailController(props: SubtitleWordDetailControllerProps) {
  const { state, spaceId, clipId } = props
  // A state that isn't ready gives false and an identity without a loaded entry gives undefined;
  // both render nothing.
  const found = state.status === 'ready' && findEntry(state.items, state.dictionaryIdentityId)
  if (!found) return null
  const { identityId, headword, reading = '' } = found.entry
  // The key builds a new detail view for another identity, so no state carries over.
  return (
    <WordDetailController
      key={identityId}
      spaceId={spaceId}
      word={wordOfEntry({ id: identityId, word: headword, reading }, found.entry)}
      loadDetail={revalidatingLookup(spaceId)}
      saveEnabled={!props.readOnly}
      saveSource={{ identityId, clipId, tokenId: found.word.tokenId }}
      onSaved={({ id }, saved) => props.onSaved(id, saved)}
      onBack={props.onBack}
    />
  )
}
