/*
 * Puts the page into the gallery at a fixed height and with callbacks that do nothing, since it
 * has a single state.
 */
import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { ResourceOverview } from './ResourceOverview'

const nothing = () => {}

export const resourceOverviewStates: ComponentStates = {
  name: 'ResourceOverview',
  ground: 'sheet',
  states: {
    'all there is': () => (
      <View className="-mx-page h-[240px]">
        <ResourceOverview onVocabulary={nothing} onClips={nothing} onBack={nothing} />
      </View>
    ),
  },
}
