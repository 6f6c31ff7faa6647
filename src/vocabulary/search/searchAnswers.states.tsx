import type { ComponentStates } from '@/ui/gallery/componentStates'
import { AiExpressionCard, AiTermCard } from './aiCards'
import { Markdown } from './Markdown'
import { TypingIndicator } from './TypingIndicator'

const nothing = () => {}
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
