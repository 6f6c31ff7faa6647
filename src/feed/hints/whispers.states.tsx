/*
 * Lists the hints as gallery states, each drawn once on a light clip backdrop and once on the
 * media colour, with callbacks that do nothing.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { AssistantClipEntry } from '@/feed/controls/AssistantClipEntry'
import { ClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import {
  AiExplainHintRing,
  AiExplainWhisper,
  HorizontalSwipeWhisper,
  SubtitleTapWhisper,
  VerticalSwipeWhisper,
} from './whispers'

const nothing = () => {}

/**
 * The same element is placed twice, but each place mounts its own instance with its own animation.
 * Only the first lies within ClipLightBackdrop, which is what the hints read to choose their tone
 * or place.
 */
const onBothBackdrops = (whisper: ReactNode) => (
  <>
    <ClipLightBackdrop value>
      <View className="items-center p-4">{whisper}</View>
    </ClipLightBackdrop>
    <View className="items-center bg-media p-4">{whisper}</View>
  </>
)

/**
 * The assistant's hint is shown on its entry because its ring and bubble are positioned against
 * it.
 */
export const whisperStates: ComponentStates = {
  name: 'Whispers',
  states: {
    'swipe up': () => onBothBackdrops(<VerticalSwipeWhisper />),
    'swipe left': () => onBothBackdrops(<HorizontalSwipeWhisper onPress={nothing} />),
    'tap a word': () => onBothBackdrops(<SubtitleTapWhisper onDismiss={nothing} />),
    'ask the assistant': () =>
      onBothBackdrops(
        <View className="mt-8 self-end">
          <AssistantClipEntry
            iconOverlay={<AiExplainHintRing />}
            accessory={<AiExplainWhisper onOpen={nothing} onDismiss={nothing} />}
          />
        </View>,
      ),
  },
}
