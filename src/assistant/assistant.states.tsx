import type { ComponentStates } from '@/ui/gallery/componentStates'
import { View } from 'react-native'
import { AssistantScreen } from './AssistantScreen'
import type { AssistantContext } from './AssistantContext'

const nothing = () => {}
const asking = (context?: AssistantContext) => () => (
  <View style={{ height: 600 }}>
    <AssistantScreen context={context} onBack={nothing} />
  </View>
)

export const assistantScreenStates: ComponentStates = {
  name: 'AssistantScreen',
  states: {
    'a word': asking({ kind: 'word', headword: '食べる', reading: 'たべる', gloss: 'to eat' }),
    'a clip': asking({
      kind: 'clip',
      clipId: 'clip',
      previousSentence: '雨が降ってきました。',
      sentence: '傘を持っていますか。',
      translation: 'It has started to rain. Do you have an umbrella?',
      sourceTitle: 'A rainy day',
      episode: 3,
    }),
    'opened by its address': asking(),
  },
}
