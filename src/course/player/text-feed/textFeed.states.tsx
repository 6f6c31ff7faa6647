import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { textFeedCard, type TextFeedCard } from './textFeedCard'
import { TextFeedPage } from './TextFeedController'

const nothing = () => {}

function page(entry: Partial<TextFeedCard>) {
  const word = { identityId: 'idn_1', writtenForm: '経験', reading: 'けいけん' }
  const card = { ...textFeedCard(word, null, { position: 1, total: 5, canSpeak: true }), ...entry }
  return (
    <View className="-mx-page h-[560px]">
      <TextFeedPage card={card} visible onRecord={nothing} onVisualReady={nothing} />
    </View>
  )
}

export const textFeedStates: ComponentStates = {
  name: 'TextFeed',
  states: {
    'a word': () =>
      page({ meaning: 'experience', explanation: 'What one has lived through and learned from.' }),
    'before the dictionary has answered': () => page({}),
  },
}
