import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { entryWith, richEntry, sense } from './sampleEntry.fixture'
import { WordDetailBody } from './WordDetailBody'
import { WordDetailHeader } from './WordDetailHeader'
import type { WordDetailState } from './WordDetailState'
import { WordPlayButton } from './WordPlayButton'

const nothing = () => {}
const word = { word: '食べる', reading: 'たべる' }

const sheet = (state: WordDetailState, error?: string) => (
  <View className="-mx-page bg-sheet pt-4">
    <WordDetailHeader
      {...{ word, state }}
      romanization="taberu"
      onSpeak={nothing}
      onAskAssistant={nothing}
      onSave={state.status === 'ready' && state.entry ? nothing : undefined}
      onBack={nothing}
    />
    <WordDetailBody
      {...{ word, state, error }}
      meaningsExpanded={false}
      extensionTab={null}
      playAction={<WordPlayButton word={word.word} onPress={nothing} />}
      onExpandMeanings={nothing}
      onExtensionTab={nothing}
      onRelatedWord={nothing}
      onRetry={nothing}
    />
  </View>
)

export const wordDetailStates: ComponentStates = {
  name: 'WordDetail',
  states: {
    'all sections, saved': () => sheet({ status: 'ready', entry: richEntry, saved: true }),
    'a long word, and no sound': () =>
      sheet(
        {
          status: 'ready',
          entry: { ...entryWith(sense('to go on eating')), headword: '食べ続けていらっしゃる' },
        },
        t('发音暂不可用，请重试'),
      ),
    loading: () => sheet({ status: 'loading' }),
    failed: () => sheet({ status: 'failed', error: t('无法读取释义，请重试。') }),
    'no entry': () => sheet({ status: 'ready', entry: null }),
  },
}
