/*
 * Draws the notice body in each of its looks for the component gallery: the three kinds with an
 * icon, a short text and a text that wraps. The body is drawn directly, so no toast host, duration
 * or motion takes part.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { statusBody } from './StatusBody'

const notice = (label: string, kind?: string) => (
  <View className="-mx-page items-center py-4">{statusBody(label, kind)}</View>
)

export const statusToastStates: ComponentStates = {
  name: 'StatusToast',
  states: {
    'the network is back': () => notice(t('已连接网络'), 'connection'),
    'changes wait for the cloud': () =>
      notice(t('数据已保存在本机，尚未同步到云端。请检查网络。'), 'pending'),
    'something went wrong': () => notice(t('网络连接超时，请重试。'), 'warning'),
    'a short text': () => notice(t('已复制')),
    'a text of several lines': () =>
      notice(t('数据已保存在本机，尚未同步到云端。请检查网络。').repeat(2)),
  },
}
