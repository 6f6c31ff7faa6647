import { useEffect, useState } from 'react'
import {
  WordDetailController,
  type WordDetailControllerProps,
} from '@/dictionary/detail/WordDetailController'
import type { StudyPageQuery } from '@/learning/study/reads/StudyPage'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { useStudyPage } from '@/learning/study/reads/useStudyPage'
import { useStudyWrites } from '@/learning/study/writes/useStudyWrites'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { useWordSpeech } from '@/media/speech/useWordSpeech'
import { useBackKey } from '@/ui/useBackKey'
import { withoutHalfSyllable } from '../search/withoutHalfSyllable'
import { WordList, type WordListView } from './WordList'

export type WordListControllerProps = Pick<
  WordDetailControllerProps,
  'loadDetail' | 'saveEnabled'
> & {
  active?: boolean
  spaceId: string
  title: string
  baseQuery: StudyPageQuery
  onBack: () => void
  /** While a sheet is open, the page under it must not be swiped away. */
  onNavigationLockChange: (locked: boolean) => void
}

const FIRST_VIEW: WordListView = {
  filter: 'all',
  day: 'all',
  query: '',
  filtersOpen: false,
  masked: false,
  revealed: [],
}
const NO_PROGRESS = { mastered: 0, total: 0, percent: 0 }

/** A list of words to read, hear and look up. It changes none of them. */
export function WordListController(props: WordListControllerProps) {
  const { active = true, spaceId, baseQuery, onBack, onNavigationLockChange } = props
  const [view, setView] = useState(FIRST_VIEW)
  const { filter, day, query, revealed } = view
  const change = (part: Partial<WordListView>) => setView((now) => ({ ...now, ...part }))
  const page = useStudyPage(
    spaceId,
    { ...baseQuery, status: filter, day, search: withoutHalfSyllable(query) },
    active,
    true,
  )
  const writes = useStudyWrites(spaceId, JSON.stringify([baseQuery, filter, day, query]), active)
  const [speechMessage, setSpeechMessage] = useState<string | null>(null)
  const speech = useWordSpeech(setSpeechMessage)
  const [detail, setDetail] = useState<{ word?: StudyWord; isOpen: boolean }>({ isOpen: false })

  useBackKey(active && !detail.isOpen, onBack)
  useEffect(() => {
    if (!detail.isOpen) return
    onNavigationLockChange(true)
    return () => onNavigationLockChange(false)
  }, [detail.isOpen, onNavigationLockChange])

  return (
    <>
      <WordList
        active={active}
        title={props.title}
        state={{
          ...view,
          words: page.data?.words.map((word) => writes.word(word, page.updatedAt)) ?? [],
          progress: page.data?.progress ?? NO_PROGRESS,
          speaking: speech.speaking,
          loadingSpeech: speech.loading,
          error:
            speechMessage ?? writes.error ?? optionalErrorMessage(page.error, '无法读取学习资料。'),
        }}
        pending={page.pending}
        preparationLabel={page.preparationLabel}
        updating={page.transitioning}
        loadingMore={page.loadingMore}
        loadingPrevious={page.loadingPrevious}
        hasPrevious={Boolean(page.data?.previous)}
        hasMore={Boolean(page.data?.next)}
        onPrevious={page.previous}
        onMore={page.more}
        onRetry={page.retry}
        onBack={onBack}
        onToggleFilters={() => change({ filtersOpen: !view.filtersOpen })}
        onQuery={(query) => change({ query })}
        onFilter={(filter) => change({ filter })}
        onDay={(day) => change({ day })}
        onMask={() => change({ masked: !view.masked, revealed: [] })}
        onReveal={(id) =>
          change({
            revealed: revealed.includes(id)
              ? revealed.filter((each) => each !== id)
              : [...revealed, id],
          })
        }
        onWord={(word) => {
          speech.stop()
          setSpeechMessage(null)
          setDetail({ word, isOpen: true })
        }}
        onSpeak={(word) =>
          [speech.speaking, speech.loading].includes(word.id) ? speech.stop() : speech.speak(word)
        }
      />
      <WordDetailController
        spaceId={spaceId}
        word={detail.word}
        isOpen={active && detail.isOpen}
        sourceWords={page.data?.words}
        loadDetail={props.loadDetail}
        saveEnabled={props.saveEnabled}
        onBack={() => setDetail({ ...detail, isOpen: false })}
      />
    </>
  )
}
