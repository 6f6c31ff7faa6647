import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { PageFrame, SAMPLE_HOME, SAMPLE_WORDS, nothing } from '../samples.fixture'
import { LearningCenterHome } from './LearningCenterHome'
import type { LearningCenterHomeProps } from './LearningCenterHomeProps'

const Home = (props: Partial<LearningCenterHomeProps>) => (
  <PageFrame>
    <LearningCenterHome {...SAMPLE_HOME} {...props} />
  </PageFrame>
)

export const learningCenterHomeStates: ComponentStates = {
  name: 'LearningCenterHome',
  ground: 'sheet',
  states: {
    'many words': () => <Home speakingId="猫" />,
    'counts too long for the tabs of a small phone': () => (
      <Home counts={{ todo: 8412, learning: 305, known: 1283 }} />
    ),
    loading: () => <Home words={null} counts={null} />,
    'filtered, with nothing left': () => <Home words={[]} filterLabels={['JLPT N5']} />,
    failed: () => (
      <Home words={null} counts={null} error={t('无法读取学习资料。')} onRetry={nothing} />
    ),
    searching: () => (
      <Home
        globalSearch
        query="たべ"
        searchTotal={4}
        words={SAMPLE_WORDS.map((word) => ({ ...word, originLabel: t('在词单中') }))}
      />
    ),
  },
}
