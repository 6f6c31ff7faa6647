import { t, useTranslation } from '@/i18n/translator'
import { PageWindow } from '@/ui/PageWindow'
import { ChapterGuide } from './ChapterGuide'
import { useChapterGuide, type ChapterGuideRequest } from './useChapterGuide'

/** Key it by its section: what is unfolded and what plays belong to one chapter. */
export function ChapterGuideController(request: ChapterGuideRequest) {
  useTranslation()
  const guide = useChapterGuide(request)
  return (
    <PageWindow testID="chapter-guide" label={t('本章学什么')} onRequestClose={guide.onClose}>
      <ChapterGuide {...guide} />
    </PageWindow>
  )
}
