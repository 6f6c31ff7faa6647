/*
 * Gallery entries for the waiting canvas, each drawn by `page` in a box of fixed height, since the
 * scene fills its parent.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { ClipAwaitingCanvas } from './ClipAwaitingCanvas'
import type { ClipAwaitingCanvasProps } from './ClipAwaitingCanvas'

const page = (props: ClipAwaitingCanvasProps) => (
  <View className="-mx-page h-[720px]">
    <ClipAwaitingCanvas {...props} />
  </View>
)

export const clipAwaitingStates: ComponentStates = {
  name: 'ClipAwaitingCanvas',
  states: {
    // No props means the defaults: landscape, pulsing and with all details.
    waiting: () => page({}),
    'with something to say': () => page({ statusLabel: t('正在检查内容…'), active: false }),
    'for a portrait clip': () => page({ landscape: false }),
  },
}
