import type { ComponentStates } from '@/ui/gallery/componentStates'
import { View } from 'react-native'
import { AssistantScreen } from './AssistantScreen'
import type { AssistantContext } from './AssistantContext'
import { AiExpressionCard, AiTermCard } from './search/aiCards'
import { Markdown } from './search/Markdown'
import { TypingIndicator } from './search/TypingIndicator'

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

const actions = { onSpeakText: nothing, onOpenToken: nothing }
const coreTerms = [
  { surface: '猫', primaryGloss: 'cat', isContentWord: true },
  { surface: '借り', headword: '借りる', primaryGloss: 'to borrow', isContentWord: true },
]
const ANSWER = `### は and が
**は** marks the *topic*, \`が\` the subject.

1. 私**は**学生です。
2. 誰**が**来ましたか。

> See [a longer note](https://example.com).

| particle | marks |
| --- | --- |
| は | the topic |`

export const aiAnswerStates: ComponentStates = {
  name: 'AiAnswer',
  ground: 'sheet',
  states: {
    waiting: () => <TypingIndicator />,
    'a term, being said': () => (
      <AiTermCard
        card={{ headword: '猫舌', reading: 'ねこじた', coreTerms: [] }}
        speakingText="猫舌"
        {...actions}
      />
    ),
    'an expression': () => (
      <AiExpressionCard
        card={{ expression: '猫の手も借りたい', reading: 'ねこのてもかりたい', coreTerms }}
        {...actions}
      />
    ),
    text: () => <Markdown text={ANSWER} typography="detail" />,
  },
}
