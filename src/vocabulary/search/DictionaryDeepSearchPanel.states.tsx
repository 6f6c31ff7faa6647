import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { nothing } from '../samples.fixture'
import { DictionaryDeepSearchPanel } from './DictionaryDeepSearchPanel'
import { emptyDeepSearchState, type DeepSearchState } from './useDeepSearch'

const SUGGEST = {
  hits: [],
  total: 0,
  intent: 'word',
  deepSearchRecommended: false,
  canDeepSearch: true,
  queryBanner: { from: '食べた', to: '食べる' },
}
const RELATED = [
  {
    id: '',
    authorityKey: '',
    headword: '直す',
    reading: 'なおす',
    primaryGloss: 'to mend',
    pos: [],
  },
]
const ANSWER = {
  terms: [{ headword: '食べる', reading: 'たべる', coreTerms: [] }],
  expressions: [{ expression: 'もう食べた？', reading: 'もうたべた', coreTerms: [] }],
  answerMarkdown: '**食べた** is the plain past of 食べる.',
  linkedTokens: [],
}
const ACTIONS = {
  onTriggerDeep: nothing,
  onOpenAssistant: nothing,
  onRequestConsent: nothing,
  onSpeakText: nothing,
  onOpenToken: nothing,
  onOpenRelatedHit: nothing,
}

const Panel = (deep: Partial<DeepSearchState>) => (
  <View className="-mx-page">
    <DictionaryDeepSearchPanel
      {...ACTIONS}
      query="食べた"
      suggest={SUGGEST}
      recommended
      deep={{ ...emptyDeepSearchState('食べた'), ...deep }}
    />
  </View>
)

export const dictionaryDeepSearchPanelStates: ComponentStates = {
  name: 'DictionaryDeepSearchPanel',
  ground: 'sheet',
  states: {
    'offered, with a caption too long for a small phone': () => <Panel />,
    running: () => <Panel status="running" relatedHits={RELATED} />,
    answered: () => <Panel status="complete" aiResult={ANSWER} relatedHits={RELATED} />,
    'without consent': () => <Panel status="complete" aiGated={{ reason: 'consent_required' }} />,
    failed: () => <Panel status="failed" aiError={t('AI 深度解析暂时不可用，请重试。')} />,
  },
}
