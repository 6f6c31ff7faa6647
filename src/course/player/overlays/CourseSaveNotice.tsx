import { View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { t, useTranslation } from '@/i18n/translator'
import { StatusNotice } from '@/ui/notices/notices'

/** The height of a lesson's lowest button with its margins. The tab bar is a little lower. */
const BUTTONS_HEIGHT = 80

type CourseSaveNoticeProps = {
  busy: boolean
  /** Leaves the tab bar, or the lesson's button, within reach. */
  raised?: boolean
  onRetry(): void
}

/** A finished lesson hasn't reached the server. */
export function CourseSaveNotice({ busy, raised = false, onRetry }: CourseSaveNoticeProps) {
  useTranslation()
  const { bottom } = useSafeAreaInsets()
  return (
    <View
      className="absolute inset-x-0"
      style={{ bottom: raised ? bottom + BUTTONS_HEIGHT : bottom }}
    >
      <StatusNotice
        icon="status.sync-pending"
        label={busy ? t('正在保存…') : t('完课记录待保存')}
        action={{ label: t('重试保存'), disabled: busy, onPress: onRetry }}
      />
    </View>
  )
}
