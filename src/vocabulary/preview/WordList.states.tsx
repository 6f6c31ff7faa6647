import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { PageFrame, SAMPLE_WORDS, nothing } from '../samples.fixture'
import { WordList, type WordListProps } from './WordList'

const STATE: WordListProps['state'] = {
  words: SAMPLE_WORDS,
  progress: { mastered: 1, total: 4, percent: 25 },
  filter: 'all',
  day: 'all',
  query: '',
  filtersOpen: false,
  masked: false,
  revealed: [],
}
const ACTIONS = {
  onBack: nothing,
  onToggleFilters: nothing,
  onQuery: nothing,
  onFilter: nothing,
  onDay: nothing,
  onMask: nothing,
  onReveal: nothing,
  onWord: nothing,
  onSpeak: nothing,
}

const List = ({ pending, ...state }: Partial<WordListProps['state']> & { pending?: boolean }) => (
  <PageFrame>
    <WordList
      {...ACTIONS}
      active={false}
      title="JLPT N5"
      pending={pending}
      state={{ ...STATE, ...state }}
    />
  </PageFrame>
)

export const wordListStates: ComponentStates = {
  name: 'WordList',
  ground: 'sheet',
  states: {
    words: () => <List />,
    'masked, with the filters open': () => <List filtersOpen masked revealed={['猫']} />,
    empty: () => <List words={[]} progress={{ mastered: 0, total: 0, percent: 0 }} />,
    loading: () => <List pending words={[]} />,
    failed: () => <List words={[]} error={t('无法读取学习资料。')} />,
  },
}
