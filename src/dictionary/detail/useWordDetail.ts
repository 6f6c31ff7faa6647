import { useQuery } from '@tanstack/react-query'
import { TEXT_REFERENCE } from '@/dictionary/store/wordLookup'
import type { WordLookupResult } from '@/dictionary/store/WordLookupResult'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { useStudyWrites } from '@/learning/study/writes/useStudyWrites'
import { errorMessage } from '@/lib/errors/errorMessage'
import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import { useHapticScope } from '@/ui/haptics'
import { useRetainedEntries } from './useRetainedEntries'
import { wordDetailQuery } from './wordDetailQuery'
import type { WordDetailState } from './WordDetailState'
import { isSameWord } from './wordLayers'

export type WordDetailInputs = {
  spaceId?: string
  isOpen?: boolean
  /** The caller's own records, which know more than a related word's term. */
  sourceWords?: readonly StudyWord[]
  loadDetail: (word: StudyWord) => Promise<WordLookupResult | null>
  saveEnabled?: boolean
  /** Where a word was met. It goes with a save of that word. */
  saveSource?: { identityId: string; clipId: string; tokenId: string }
  onSaved?: (word: StudyWord, saved: boolean) => void
}

/** The entry of the word on top, and the saving of it. */
export function useWordDetail(current: StudyWord, inputs: WordDetailInputs) {
  const { spaceId, isOpen = true, sourceWords, saveSource } = inputs
  const query = useQuery({
    ...wordDetailQuery(spaceId, current, () => inputs.loadDetail(current)),
    enabled: isOpen,
    subscribed: isOpen,
  })
  const entries = query.data?.entries ?? []
  useRetainedEntries(isOpen ? [current.id, ...entries.map(({ identityId }) => identityId)] : [])
  const writes = useStudyWrites(spaceId ?? '', `word-detail:${current.id}`, isOpen)
  const haptics = useHapticScope(isOpen, current.id)

  const word = writes.word(sourceWords?.find(({ id }) => isSameWord(id, current.id)) ?? current)
  const entry =
    entries.find(({ identityId }) => isSameWord(identityId, current.id)) ??
    (current.id.startsWith(TEXT_REFERENCE) ? entries[0] : undefined)
  // A word that was opened by its text is saved under the identity that was found for it.
  const identity = entry?.identityId ?? current.id
  const saved = query.data
    ? writes.saved(identity, !query.data.canSaveVocabulary, query.dataUpdatedAt)
    : undefined

  let detail: WordDetailState = { status: 'loading' }
  if (query.data !== undefined) detail = { status: 'ready', entry: entry ?? null, saved }
  else if (query.isError) {
    detail = { status: 'failed', error: errorMessage(query.error, '无法读取释义，请重试。') }
  }

  async function toggleSaved(): Promise<void> {
    const next = !saved
    const isSource = next && saveSource && isSameWord(saveSource.identityId, identity)
    const source = isSource ? { clipId: saveSource.clipId, tokenId: saveSource.tokenId } : undefined
    const written = writes.write({ kind: 'saved', identity, saved: next, source })
    if (!written) return
    const feedback = haptics.capture()
    const isSameView = writes.captureView()
    try {
      await written
    } catch {
      return void feedback.emit('reject', 'word-save')
    }
    feedback.emit('action', 'word-save')
    if (isSameView()) inputs.onSaved?.({ ...word, id: identity }, next)
  }
  const save = () =>
    void toggleSaved().catch((error: unknown) =>
      debugFail('study_flow', 'word saved callback failed', { reason: errorText(error) }),
    )

  return {
    word,
    detail,
    identity,
    writeError: writes.error,
    saveBusy: writes.pending('saved', identity),
    save: inputs.saveEnabled && entry && saved !== undefined ? save : undefined,
    retry: () => void query.refetch(),
  }
}
