import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { FailureDialogBody, type FailureDialogBodyProps } from './FailureDialogBody'

const nothing = () => {}
const dialog = (props: Partial<FailureDialogBodyProps>) => (
  <View className="items-center bg-overlay-backdrop/45 px-4 py-6">
    <View className="w-full max-w-notice-modal">
      <FailureDialogBody
        title={t('退出登录失败')}
        primaryLabel={t('知道了')}
        onPrimary={nothing}
        onClose={nothing}
        {...props}
      />
    </View>
  </View>
)

export const failureDialogStates: ComponentStates = {
  name: 'FailureDialog',
  states: {
    'to acknowledge': () => dialog({}),
    'to try again': () =>
      dialog({
        description: t('网络连接超时，请重试。'),
        primaryLabel: t('重试'),
        secondaryLabel: t('稍后再试'),
      }),
    'trying again': () =>
      dialog({
        description: t('网络连接超时，请重试。'),
        primaryLabel: t('正在重试…'),
        secondaryLabel: t('稍后再试'),
        busy: true,
      }),
  },
}
