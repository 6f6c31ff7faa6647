import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { PlaybackWindowEditor } from './PlaybackWindowEditor'
import type { PlaybackWindowEditorProps } from './PlaybackWindowEditor'

const nothing = () => {}

const editor = (props: Partial<PlaybackWindowEditorProps>) => () => (
  <View className="-mx-page">
    <PlaybackWindowEditor
      startMs={2000}
      endMs={5000}
      durationMs={7000}
      onPreview={nothing}
      onPause={nothing}
      onCommit={nothing}
      onClose={nothing}
      {...props}
    />
  </View>
)

export const playbackWindowEditorStates: ComponentStates = {
  name: 'PlaybackWindowEditor',
  states: {
    'with its subtitle': editor({ subtitle: { text: '猫がいます。', startMs: 2300, endMs: 4600 } }),
    'saving will fail': editor({ onCommit: () => Promise.reject(new Error('Refused')) }),
  },
}
