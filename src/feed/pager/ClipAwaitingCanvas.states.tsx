import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { ClipAwaitingCanvas } from './ClipAwaitingCanvas'

export const clipAwaitingStates: ComponentStates = {
  name: 'ClipAwaitingCanvas',
  states: {
    waiting: () => (
      <View className="-mx-page h-[560px]">
        <ClipAwaitingCanvas />
      </View>
    ),
    'with something to say': () => (
      <View className="-mx-page h-[560px]">
        <ClipAwaitingCanvas statusLabel={t('正在检查内容…')} active={false} />
      </View>
    ),
  },
}
