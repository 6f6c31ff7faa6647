import { View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { t, useTranslation } from '@/i18n/translator'
import { StatusNotice } from '@/ui/notices/notices'

/** A finished lesson hasn't reached the server. */
export function CourseSaveNotice({ busy, onRetry }: { busy: boolean; onRetry(): void }) {
  useTranslation()
  const { bottom } = useSafeAreaInsets()
  return (
    <View className="absolute inset-x-0" style={{ bottom }}>
      <StatusNotice
        icon="status.sync-pending"
        label={busy ? t('正在保存…') : t('完课记录待保存')}
        action={{ label: t('重试保存'), disabled: busy, onPress: onRetry }}
      />
    </View>
  )
}
