import { View } from 'react-native'
import { FeedControls } from '@/feed/pager/FeedLayout'
import { t, useTranslation } from '@/i18n/translator'
import { COURSE_FEEDBACK } from '@/ui/courseFeedback'
import { StatusNotice } from '@/ui/notices/notices'
import { DOCK_INSETS } from './page/dockInsets'

type RecallSaveNoticeProps = { error?: string; busy: boolean; onRetry: () => void }

const ABOVE_BUTTONS = { marginBottom: COURSE_FEEDBACK.buttonHeight + COURSE_FEEDBACK.headingGap }

/** Lies over the pager for as long as an answer isn't saved. */
export function RecallSaveNotice({ error, busy, onRetry }: RecallSaveNoticeProps) {
  useTranslation()
  if (!error) return null
  return (
    <View className="pointer-events-box-none absolute inset-0">
      <FeedControls>
        <View
          className="pointer-events-box-none flex-1 justify-end"
          style={[DOCK_INSETS, ABOVE_BUTTONS]}
        >
          <StatusNotice
            icon="status.sync-pending"
            label={error}
            action={{ label: t('重试保存'), onPress: onRetry, disabled: busy }}
            className="rounded-notice"
          />
        </View>
      </FeedControls>
    </View>
  )
}
