import { memo } from 'react'
import { revalidatingLookup } from '@/dictionary/detail/wordDetailQuery'
import { WordListController, type WordListControllerProps } from './WordListController'

type StudyBookPreviewControllerProps = Pick<
  WordListControllerProps,
  'active' | 'spaceId' | 'onBack' | 'onNavigationLockChange'
> & { book: { id: string; title: string } }

/** The words of one collection, whether it is studied or not. */
export const StudyBookPreviewController = memo(function StudyBookPreviewController({
  book,
  ...list
}: StudyBookPreviewControllerProps) {
  return (
    <WordListController
      {...list}
      title={book.title}
      baseQuery={{ kind: 'book', bookId: book.id, preview: true }}
      loadDetail={revalidatingLookup(list.spaceId)}
      saveEnabled
    />
  )
})
