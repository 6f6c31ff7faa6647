/*
 * Tells the learner to copy the link when the download page didn't open, announced politely to
 * screen readers.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { Text } from '@/ui/Text'

export function UpdateLinkNotice() {
  return (
    <View className="mt-1 rounded-notice bg-fill px-3 py-2">
      <Text typography="caption" className="text-center text-notice-danger" aria-live="polite">
        {t('未自动打开下载页，可复制链接后在浏览器打开。')}
      </Text>
    </View>
  )
}
