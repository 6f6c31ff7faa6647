import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { PlaybackWindowEditor } from './PlaybackWindowEditor'
import type { PlaybackWindowEditorProps } from './PlaybackWindowEditor'

const nothing = () => {}

const editor = (props: Partial<PlaybackWindowEditorProps>) => () => (
  <View className="-mx-page">
    <PlaybackWindowEditor
      startMs={1500}
      endMs={4500}
      durationMs={6000}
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
    'with its subtitle': editor({ subtitle: { text: '猫がいます。', startMs: 1800, endMs: 4100 } }),
    'a clip too long for the view': editor({ startMs: 9000, endMs: 12_000, durationMs: 30_000 }),
    'saving will fail': editor({ onCommit: () => Promise.reject(new Error('Refused')) }),
  },
}
