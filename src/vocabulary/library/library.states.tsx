/*
 * Shows the list and the word page of the library in their gallery states. Two small wrappers hold
 * a complete set of ordinary props, and each state names just what differs from it.
 */
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { PageFrame, SAMPLE_WORDS, nothing } from '../samples.fixture'
import { LibraryList } from './LibraryList'
import { SavedWordPage, type SavedWordPageProps } from './SavedWordPage'

/**
 * The error is widened from null, so that a state may pass a text through the Partial type.
 */
const LIST = {
  items: SAMPLE_WORDS,
  hasSnapshot: true,
  loading: false,
  loadingMore: false,
  refreshing: false,
  error: null as string | null,
  load: nothing,
  retry: nothing,
}
/**
 * There is no source clip, so neither a sentence nor the button to the clip is drawn.
 */
const CAT = {
  identityId: '',
  targetWord: '猫',
  supportLanguage: 'en',
  supportMeaning: 'cat',
  savedAt: '',
}

const List = (list: Partial<typeof LIST>) => (
  <PageFrame>
    <LibraryList
      title={t('个人词汇')}
      emptyText={t('还没有收藏词汇。')}
      list={{ ...LIST, ...list }}
      rowOf={({ id, word, meaning }) => ({ id, label: word, description: meaning })}
      onOpen={nothing}
      onBack={nothing}
    />
  </PageFrame>
)
/**
 * The given props are spread last, so an explicit undefined detail replaces the sample and gives
 * the page without a word.
 */
const Word = (props: Partial<SavedWordPageProps>) => (
  <PageFrame>
    <SavedWordPage
      detail={CAT}
      loading={false}
      removing={false}
      error={null}
      onBack={nothing}
      onOpenClip={nothing}
      onRemove={nothing}
      onRetry={nothing}
      {...props}
    />
  </PageFrame>
)

/**
 * The failed page keeps its sample rows, which puts the notice under them; the loading state needs
 * empty items, or no skeleton would show.
 */
export const libraryStates: ComponentStates = {
  name: 'Library',
  ground: 'sheet',
  states: {
    'a list whose next page failed': () => <List error={t('无法读取学习资料。')} />,
    'a list that loads': () => <List items={[]} loading />,
    'an empty list': () => <List items={[]} />,
    'a word': () => <Word />,
    'a word that failed': () => <Word detail={undefined} error={t('无法读取释义，请重试。')} />,
  },
}
