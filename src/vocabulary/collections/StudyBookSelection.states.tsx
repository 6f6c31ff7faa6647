/*
 * Lists the gallery states of the collection chooser. One wrapper supplies inert actions and
 * sample books, so each state names just the props in which it differs.
 */
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { PageFrame, nothing } from '../samples.fixture'
import { StudyBookSelection, type StudyBookSelectionProps } from './StudyBookSelection'

/**
 * Seven books reach categoryChipMinBooks, and Travel and Kitchen add a second kind beside JLPT, so
 * bookLists returns categories. Titles double as ids, which is why selected can name "JLPT N4".
 */
const BOOKS = [
  { title: 'JLPT N5', total: 800, mastered: 800, percent: 100 },
  { title: 'JLPT N4', total: 1500, mastered: 3, percent: 0.2, recentAdded: 12 },
  { title: 'JLPT N3', total: 3000 },
  ...['JLPT N2', 'JLPT N1', 'Travel', 'Kitchen'].map((title) => ({ title })),
].map((book) => ({ ...book, id: book.title }))
const ACTIONS = {
  onRetry: nothing,
  onToggle: nothing,
  onSave: nothing,
  onClose: nothing,
  onOpen: nothing,
  onCreate: async () => {},
}

const Manager = (props: Partial<StudyBookSelectionProps>) => (
  <PageFrame>
    <StudyBookSelection
      {...ACTIONS}
      books={BOOKS}
      selected={['JLPT N4']}
      total={1500}
      busy={false}
      loading={false}
      {...props}
    />
  </PageFrame>
)

export const studyBookSelectionStates: ComponentStates = {
  name: 'StudyBookSelection',
  ground: 'sheet',
  states: {
    'enough books for categories': () => <Manager />,
    loading: () => <Manager books={[]} loading />,
    // Loading stays set beside the error, as in the controller while its query has no data.
    failed: () => <Manager books={[]} loading error={t('无法读取学习资料。')} />,
    'a new collection that failed': () => (
      <Manager initiallyCreate error={t('无法保存学习记录，请重试。')} />
    ),
  },
}
