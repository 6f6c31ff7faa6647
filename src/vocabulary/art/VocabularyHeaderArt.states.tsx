import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { VocabularyHeaderArt, type VocabularyHeaderArtProps } from './VocabularyHeaderArt'

const Header = (props: Omit<VocabularyHeaderArtProps, 'topInset'>) => (
  <View className="-mx-page h-[198px]">
    <VocabularyHeaderArt topInset={0} {...props} />
  </View>
)

export const vocabularyHeaderArtStates: ComponentStates = {
  name: 'VocabularyHeaderArt',
  ground: 'sheet',
  states: {
    'at rest, without words': () => <Header active={false} words={[]} />,
    studying: () => <Header active words={['猫', '食べる', 'お茶']} />,
  },
}
