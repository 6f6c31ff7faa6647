/*
 * Draws the dialog that tells the learner about the lost connection and offers a recheck. It holds
 * no state: the caller passes in whether a check is running, which changes the button's label and
 * marks it busy, and a press goes back through the callback.
 */
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { GateDialog, GateDialogAction } from '@/ui/startup/GateDialog'
import { Text } from '@/ui/Text'

export type ServiceConnectivityScreenProps = {
  checking: boolean
  onRecheck: () => void
}

/** Takes the application's place while its services can't be reached. */
export function ServiceConnectivityScreen({ checking, onRecheck }: ServiceConnectivityScreenProps) {
  // Called only for its subscription: t reads the language while rendering, so without this a
  // change of language would leave the old text standing.
  useTranslation()
  return (
    <GateDialog testID="service-connectivity-screen" label={t('无法连接 mivelo 服务')}>
      <View className="gap-2 px-5 py-5">
        <Text typography="title" weight="semibold" className="text-center" role="heading">
          {t('无法连接 mivelo 服务')}
        </Text>
        <Text typography="footnote" className="text-center text-ink-secondary">
          {t('当前网络无法正常访问 mivelo，请检查或切换网络后重试。')}
        </Text>
        <Text typography="caption" className="text-center text-ink-tertiary">
          {t('学习记录与账号已安全保留')}
        </Text>
      </View>
      <GateDialogAction
        label={checking ? t('正在检测…') : t('重新检测')}
        onPress={onRecheck}
        busy={checking}
      />
    </GateDialog>
  )
}
