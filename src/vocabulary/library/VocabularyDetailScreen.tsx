/*
 * Joins a saved word's query and its removal to the page that draws them. A removal goes through
 * the study writes, which also supply the pending state and the error text, and onRemoved follows
 * only if the write gave a receipt and the same view is still there.
 */
import { useQuery } from '@tanstack/react-query'
import { useStudyWrites } from '@/learning/study/writes/useStudyWrites'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import { vocabularyDetailQuery } from './libraryQueries'
import { SavedWordPage, type SavedWordPageProps } from './SavedWordPage'

type VocabularyDetailScreenProps = Pick<SavedWordPageProps, 'onBack' | 'onOpenClip'> & {
  spaceId: string
  identityId: string
  /** Not called once the learner has left the page. */
  onRemoved: () => void
}

const useVocabularyDetail = (spaceId: string, identityId: string) =>
  useQuery(vocabularyDetailQuery(spaceId, identityId))

export function VocabularyDetailScreen({
  spaceId,
  identityId,
  onRemoved,
  ...navigation
}: VocabularyDetailScreenProps) {
  const detail = useVocabularyDetail(spaceId, identityId)
  const writes = useStudyWrites(spaceId, identityId)
  const remove = async () => {
    // Taken before the wait, so that the check after it compares with the view in which the button
    // was pressed.
    const isCurrent = writes.captureView()
    try {
      const receipt = await writes.write({ kind: 'saved', identity: identityId, saved: false })
      if (receipt && isCurrent()) onRemoved()
    } catch (error) {
      // This also catches what onRemoved throws. It is only logged, as the page takes its error
      // text from writes.error.
      debugFail('library', 'vocabulary removal or notification failed', {
        identityId,
        reason: errorText(error),
      })
    }
  }
  return (
    <SavedWordPage
      {...navigation}
      detail={detail.data}
      loading={detail.isPending}
      removing={writes.pending('saved', identityId)}
      error={writes.error ?? optionalErrorMessage(detail.error, '无法读取释义，请重试。')}
      onRemove={() => void remove()}
      onRetry={() => void detail.refetch()}
    />
  )
}
